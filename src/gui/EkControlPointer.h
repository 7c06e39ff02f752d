#pragma once

#include <utility>
#include <vector>

class EkControl;

// Points to a control that somebody else owns; null once that is gone. Whoever calls handlers asks it
// afterwards, since they may destroy anything.
class EkControlPointer {
  public:
    EkControlPointer(EkControl* control = nullptr) { Link(control); }
    EkControlPointer(EkControl& control) { Link(&control); }
    EkControlPointer(const EkControlPointer& other) { Link(other.control); }
    ~EkControlPointer() { Unlink(); }
    EkControlPointer& operator=(const EkControlPointer& other) { return *this = other.control; }
    EkControlPointer& operator=(EkControl* other) {
        if (control != other) {
            Unlink();
            Link(other);
        }
        return *this;
    }

    EkControl* Get() const { return control; }
    operator EkControl*() const { return control; }
    EkControl* operator->() const { return control; }
    EkControl& operator*() const { return *control; }

  private:
    friend class EkControl;
    void Link(EkControl* to);
    void Unlink();

    EkControl* control = nullptr;
    EkControlPointer* next = nullptr; // to the same control
};

// The same for controls of one class.
template <class Control> class EkControlPointerTo {
  public:
    EkControlPointerTo(Control* control = nullptr) : pointer(control) {}
    EkControlPointerTo(Control& control) : pointer(control) {}

    Control* Get() const { return static_cast<Control*>(pointer.Get()); }
    operator Control*() const { return Get(); }
    Control* operator->() const { return Get(); }
    Control& operator*() const { return *Get(); }

  private:
    EkControlPointer pointer;
};

class EkWindow;
using EkWindowPointer = EkControlPointerTo<EkWindow>;

// For going through controls whose handlers may destroy some of them.
inline std::vector<EkControlPointer> HoldAll(const std::vector<EkControl*>& controls) {
    return {controls.begin(), controls.end()};
}
