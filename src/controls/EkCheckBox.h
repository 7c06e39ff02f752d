#pragma once

#include "gui/EkControlContent.h"
#include "values/EkValueBinding.h"

class EkCheckBoxGroup;

// On, off, or with `threeState` grayed. Shows and changes a variable of the owner, which outlives it, or a
// state of its own.
//
//     new EkCheckBox(&panel, u"soft", Translate(u"Soft clipping"), &settings.softClipping);
class EkCheckBox : public EkControlContent {
  public:
    using State = EkCheckBoxState;
    explicit EkCheckBox(EkControl* parent, EkString id = {}, EkContentDataRef content = {},
                        EkValueBinding<uint8_t> state = 0);
    EkCheckBox(EkControl* parent, EkString id, const EkString& text, EkValueBinding<uint8_t> state = 0);
    EkCheckBox(EkControl* parent, EkString id, const EkString& text, bool* state);
    ~EkCheckBox() override;

    bool threeState = false;
    State GetState() const { return State(std::min<int>(state.Get(), 2)); }
    bool IsChecked() const { return GetState() == State::On; }
    // Posts nothing.
    void SetCheck(State newState);
    void SetCheck(bool isOn) { SetCheck(isOn ? State::On : State::Off); }
    void Bind(EkValueBinding<uint8_t> binding);
    void Bind(bool* binding);
    // As a click does: OnChange follows.
    void Toggle();

    // Shown in place of the style's mark; null: that. The bitmap is borrowed.
    void SetStateImage(State shownState, const EkBitmap* image, uint8_t alpha = 255);

    PaintedValues GetPaintedValues() const override;
    EkPoint GetContentSize() override;
    void AddDecorationSize(EkRect& area, EkRect& client) override;
    void LoadFromXML(const EkXMLItem& element) override;
    bool OnSystemEvent(const EkSystemEvent& event) override;
    EkStdCursor GetCursorAt(EkPoint, const EkCursor*&) override { return EkStdCursor::Link; }
    bool StoreState(EkXMLItem& element) override;
    void LoadState(const EkXMLItem& element) override;

  private:
    friend class EkCheckBoxGroup;
    struct Mark {
        const EkBitmap* image = nullptr;
        uint8_t alpha = 255;
    };

    void Store(int newState);

    EkValueBinding<uint8_t> state;
    bool holdsBool = false; // what it is bound to takes 0 and 1 only
    bool isEnterHeld = false;
    uint8_t defaultState;
    Mark marks[3];
    EkCheckBoxGroup* group = nullptr;
};

// With a title in bold above an explanation. Both may be markup.
class EkCheckBoxWithInfo : public EkCheckBox {
  public:
    EkCheckBoxWithInfo(EkControl* parent, EkString id, const EkString& title, const EkString& information,
                       EkValueBinding<uint8_t> state = 0);
};

// Check boxes of which one is on. They show themselves as radio buttons.
class EkCheckBoxGroup {
  public:
    EkCheckBoxGroup() = default;
    ~EkCheckBoxGroup();
    EkCheckBoxGroup(const EkCheckBoxGroup&) = delete;
    EkCheckBoxGroup& operator=(const EkCheckBoxGroup&) = delete;

    EkCheckBox& Add(EkCheckBox& box);
    void Select(EkCheckBox& box);
    EkCheckBox* GetChecked() const { return checked; }
    // -1 for none.
    int GetCheckedIndex() const;

  private:
    std::vector<EkControlPointerTo<EkCheckBox>> boxes;
    EkControlPointerTo<EkCheckBox> checked;
};
