#pragma once

#include "gui/EkControlContent.h"
#include "values/EkValue.h"

// A value that a control edits: somebody else's, which outlives the control, or one that it keeps.
class EkEditedValue : public std::shared_ptr<EkValue> {
  public:
    EkEditedValue() = default;
    EkEditedValue(EkValue& borrowed) : shared_ptr(&borrowed, [](EkValue*) {}) {}
    template <class Value> EkEditedValue(std::unique_ptr<Value> owned) : shared_ptr(std::move(owned)) {}
};

// Shows a value and lets the user change it by mouse, wheel, keys and text. With a second one it edits an
// interval, whose ends never cross.
//
//     new EkTracker(&panel, u"gain", std::make_unique<EkValueVolume>(&gain, 0, 4));     // edits `gain`
//     itself control.OnChange.AddHandler(*this, &Editor::OnGain);                              // after each
//     change control.OnEdit.AddHandler(*this, [](EkOnItemParams<bool>& edit) {...});           // a drag
//     begins, ends
//
// Whoever changes the variable elsewhere calls Actualise.
class EkControlValue : public EkControlContent {
  public:
    EkControlValue(EkControl* parent, EkString id, EkEditedValue value, EkEditedValue maximum = {});
    ~EkControlValue() override;

    EkValue* GetValue() const { return value.get(); }
    EkValue* GetMaximumValue() const { return maximum.get(); }
    void SetValue(EkEditedValue newValue, EkEditedValue newMaximum = {});

    bool menuAllowed = true, textEntryAllowed = true;
    uint8_t valueBarAlpha = 0; // of a bar behind the text

    // True when the user takes hold of the control, false when he lets go. Posted, as changes are, so that
    // the last value comes before the end. Single steps by wheel and keys come without.
    EkEvent<EkOnItemParams<bool>> OnEdit;

    // These tell the owner when the value has changed. `ofMaximum`: the upper end of an interval.
    void StepValue(int steps, bool ofMaximum = false);
    void SetNormalizedValue(double position, bool ofMaximum = false);
    void ResetToDefault();
    // From the last step to the first and back.
    void CycleStep(int direction);
    void ChooseStep(int step);
    void EnterText(std::u16string_view text, bool ofMaximum = false);
    // Shows all steps to choose from. With many steps that come in groups, each group is a column.
    void ShowValueMenu();
    // Lets the user type the value.
    void EnterValue(bool ofMaximum = false);
    bool HasSteps() const { return value && !maximum && value->GetStepCount() > 0; }

    PaintedValues GetPaintedValues() const override;
    void Actualise() override;
    void Arrange() override;
    void Paint(EkDrawer& drawer) override;
    void LoadFromXML(const EkXMLItem& element) override;
    bool StoreState(EkXMLItem& element) override;
    void LoadState(const EkXMLItem& element) override;
    bool OnSystemEvent(const EkSystemEvent& event) override;
    bool HasTypeHelp() const override { return true; }

  protected:
    // Relative drags count the way of the mouse, which stays where it is; absolute ones follow it.
    enum class DragKind { None, Relative, Absolute };
    // `event` is the press of the button that it ends with.
    void StartDrag(DragKind kind, const EkSystemEvent& event, bool ofMaximum = false);
    void EndDrag();
    bool IsDragging() const { return drag.kind != DragKind::None; }
    DragKind GetDragKind() const { return drag.kind; }
    bool EndsDrag(const EkSystemEvent& event) const;

    // Steps for each pixel of a relative drag.
    virtual int GetDragFactor(const EkSystemEvent& event) const;
    virtual void FollowMouse(const EkSystemEvent& /*event*/, bool /*ofMaximum*/) {}
    // Where a click opens the text entry without Shift.
    virtual bool IsInTextArea(EkPoint) { return false; }
    bool IsTextEntry(EkPoint point, uint8_t modifiers) {
        return textEntryAllowed && (modifiers & EkSystemEvent::Shift || IsInTextArea(point));
    }
    // Home, End, arrows, and Escape while a drag runs.
    bool OnValueKey(const EkSystemEvent& event, bool ofMaximum = false);
    void OnChanged();
    // What knobs, sliders and value buttons have in common, for help. `typing` says how its text is entered.
    void
    StoreValueUses(EkXMLItem& element,
                   const EkString& typing = u"<control>Shift + left mouse button</control> lets you edit "
                                            u"the value as text.",
                   bool withEscape = true) const;

  private:
    // The one drag of the control.
    struct Drag {
        DragKind kind = DragKind::None;
        uint8_t button = 0; // of EkSystemEvent::Modifiers
        bool ofMaximum = false;
        EkPoint start;
        double startPosition = 0;
    };

    EkValue* Choose(bool ofMaximum) const { return (ofMaximum ? maximum : value).get(); }
    void ContinueDrag(const EkSystemEvent& event);
    void PostEdit(bool begins);
    void SettleEdits();

    EkEditedValue value, maximum;
    EkWindowPointer entry; // the last one in which the value was typed
    Drag drag;
    int postedEdits = 0;      // that the owner has still to hear
    bool isEditHeard = false; // the last that he heard was a begin
};
