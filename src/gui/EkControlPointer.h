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

// For going through controls whose handlers may destroy some of them.
inline std::vector<EkControlPointer> HoldAll(const std::vector<EkControl*>& controls) {
    return {controls.begin(), controls.end()};
}
