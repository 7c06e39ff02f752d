#pragma once

#include "gui/EkControlContent.h"
#include "values/EkValueBinding.h"

// Clicks when the mouse or Enter is released on it: OnClick is posted once for each. May be a switch, alone
// or as one of several that share a number, and may close its window.
//
//     auto* const save = new EkButton(&panel, u"save", EkContentDataRef::ConstructImage(EkStdIcon::Save));
//     save->OnClick.AddHandler(*this, &Window::OnSave);
class EkButton : public EkControlContent {
  public:
    explicit EkButton(EkControl* parent, EkString id = {}, EkContentDataRef content = {});
    EkButton(EkControl* parent, EkString id, const EkString& text);
    // With its text and icon; the first five close the window with their result.
    enum Kind { Ok, Cancel, Close, Yes, No, Process };
    EkButton(EkControl* parent, EkString id, Kind kind);

    // ---- Switches ----

    bool switchable = false;   // a click changes the state, and posts OnChange as well
    bool unswitchable = false; // in a group: a click on the one that is on leaves none on
    bool IsSwitched() const { return group ? LoadShared(*group) == switchedValue : switched.Get(); }
    // Posts nothing.
    void SetSwitched(bool isOn);
    // Shows and changes the owner's variable, which outlives the button, or a state of its own.
    void SetSwitchedBinding(EkValueBinding<bool> binding);
    // Shown while it is on.
    void SetSwitchedContent(EkContentDataRef content);
    void ClearSwitchedContent();

    // Buttons of a window with the same number exclude each other: on is the one whose value it has.
    void SetSwitchGroup(int32_t* number);
    void SetSwitchedValue(int value);
    void SetUnswitchedValue(int value);

    // ---- Clicks ----

    EkModalValue modalValue = EkModalValue::None; // closes the window with it
    // In coordinates of the window.
    virtual void Click(EkPoint point);

    // ---- Buttons without a background ----

    EkStdColor highlightColor = EkStdColor::Shape;
    bool faintAtRest = false, withoutHighlight = false;

    void LoadFromXML(const EkXMLItem& element) override;
    EkContentDataRef GetContent() override;
    uint8_t GetDrawState() const override;
    void PaintBackground(EkDrawer& drawer) override;
    bool OnSystemEvent(const EkSystemEvent& event) override;
    bool OnWindowEvent(const EkSystemEvent& event) override;
    EkStdCursor GetCursorAt(EkPoint, const EkCursor*&) override { return EkStdCursor::Link; }
    bool StoreState(EkXMLItem& element) override;
    void LoadState(const EkXMLItem& element) override;

  protected:
    void PrepareContent(EkContentDataRef& newContent) override;
    bool IsHeld() const { return pressedByMouse || pressedByKey; }
    virtual void OnHeld(EkPoint) {}
    // `clicks`: not when it was left, hidden or lost the focus meanwhile.
    virtual void OnReleased(EkPoint point, bool clicks);

  private:
    bool OnEnterKey(const EkSystemEvent& event);
    void Press(bool& pressed, EkPoint point);
    void Release(bool& pressed, EkPoint point, bool clicks);
    void InvalidateGroup();

    EkValueBinding<bool> switched = false;
    int32_t* group = nullptr;
    int switchedValue = 0, unswitchedValue = -1;
    bool hasSwitchedContent = false;
    EkContentDataRef switchedContent;
    bool pressedByMouse = false, pressedByKey = false;
};

// A large one: an icon beside a title in bold and an explanation. Both texts may be markup.
class EkButtonWithInfo : public EkButton {
  public:
    EkButtonWithInfo(EkControl* parent, EkString id, const EkString& title, const EkString& information,
                     std::optional<EkStdIcon> icon = {});
};

// Clicks while it is held, faster and faster.
class EkRepeaterButton : public EkButton {
  public:
    using EkButton::EkButton;
    void OnTimer() override;

  protected:
    void OnHeld(EkPoint point) override;
    void OnReleased(EkPoint point, bool clicks) override;

  private:
    static constexpr int firstDelay = 200, leastDelay = 40; // milliseconds
    int delay = firstDelay;
};
