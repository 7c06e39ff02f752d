/*
 * Puts buttons into the caption of a control: the standard ones, such as Close and Help, and those
 * the control brings itself. Update is the way in: it makes the row when a caption first needs
 * one, fits the panel into the caption texture and has UpdateButtons rebuild the layouts. Layouts
 * are made anew each time, but buttons are kept and only refreshed or hidden. The row hangs on its
 * control as an attachment, and a button of the control's own carries a second attachment that
 * deletes its RowButton. ComputeWidth needs no row and only measures.
 */
#include "styles/CaptionRow.h"

#include "foundation/EkFormatter.h"
#include "foundation/Ownership.h"
#include "gui/ControlLook.h"
#include "gui/EkCaptionButton.h"
#include "gui/EkControlContent.h"
#include "gui/EkLayoutSide.h"
#include "gui/EkPanel.h"
#include "gui/EkWindow.h"
#include "gui/EkWindows.h"
#include "styles/Texture.h"

using Event = EkSystemEvent;

namespace {

// Comes on top of the normal space between buttons. ShowOwnButton and ComputeWidth both add it, so
// the measured width matches the row.
constexpr int gapBetweenGroups = 8;
// Keys of the attachments: the first on the control for its row, the second on a caption button
// for its ShownButton.
constexpr uint32_t rowTag = 0x43434445, shownTag = 0x43534243;

// One button of the row, used for standard and own buttons alike. Its type, CaptionButton, also
// selects the textures and the offset when pressed.
class RowButton final : public EkControlContent {
  public:
    RowButton(EkControl& panel, EkString id) : EkControlContent(&panel, std::move(id), {}) {
        SetControlType(EkControlType::CaptionButton);
        hoverHighlight = true;
        tabStop = enableSaveState = false;
        layoutRatio.x = 0;
    }

    // With its size, or that of its content.
    void Show(EkContentDataRef content, EkPoint clientSize = {}) {
        // The content may be shared with its owner, so it is made unique before its alignment
        // changes.
        content.MakeUnique().alignment = EkAlignment::Center;
        ReplaceContent(std::move(content));
        minimalClientSize = clientSize;
        // Sizes left from the previous content are cleared first, so that the new minimal size
        // doesn't start from them.
        size = minimalSize = {};
        UpdateMinimalSize();
        SetVisible(true);
    }

    uint8_t GetDrawState() const override {
        // A switched-on button looks pressed even while no mouse button is down.
        return uint8_t(EkControlContent::GetDrawState() | (isOn ? DrawerStyle::Pressed : 0));
    }
    // Two quick clicks are two clicks, and none of them is one on the caption.
    bool OnSystemEvent(const Event& event) override {
        if (event.type != Event::LeftButtonDown && event.type != Event::LeftDoubleClick &&
            event.type != Event::LeftButtonUp)
            return EkControlContent::OnSystemEvent(event);
        Invalidate();
        return true;
    }

    bool isOn = false;
};

// Lies with a caption button and takes the control along that shows it.
class ShownButton final : public EkObject {
  public:
    explicit ShownButton(const EkControlPointer& control) : control(control) {}
    ~ShownButton() override { delete control.Get(); }

  private:
    const EkControlPointer control;
};

EkLayoutRight& AddToRow(EkControl& panel, EkControl& button) {
    auto* const layout = new EkLayoutRight(&panel);
    layout->AddControl(button);
    return *layout;
}

// Makes the button on the first call and refreshes it on later ones. The index only serves to form
// its id, such as Button0.
void ShowOwnButton(EkControl& control, EkControl& panel, EkCaptionButton& own, int index) {
    auto* button = static_cast<RowButton*>(own.shownBy.Get());
    if (!button) {
        button = new RowButton(panel, FormatText(u"Button{0}", index));
        own.shownBy = button;
        // The button's handlers hold a reference to own, so it must not outlive it. As an
        // attachment of own, the ShownButton is deleted with it and deletes the button.
        own.attachments.Insert(shownTag,
                               EkTypedReference(EkTypedReference::Owned, new ShownButton(own.shownBy)));
        // Serves left and right clicks alike. The state is read back after the change, so the
        // button shows what own has accepted, and OnClick fires last, when both already agree.
        const auto click = [&own, button](EkOnClickParams&) {
            own.SetSwitched(!own.IsSwitched());
            button->isOn = own.IsSwitched();
            button->Invalidate();
            own.OnClick.Fire({button, &own});
        };
        button->OnClick.AddHandler(control, click);
        button->OnRightClick.AddHandler(control, click);
    }
    // The gap goes to the layout added before this one. The first button in the row has no such
    // neighbour and gets no gap.
    if (own.gapBefore && !panel.layouts.empty())
        static_cast<EkLayout&>(*panel.layouts.back()).space += gapBetweenGroups;
    button->isOn = own.IsSwitched();
    button->SetHelp(own.description);
    // The switched content counts only while the button is on and there is one; otherwise the
    // normal content stays.
    button->Show(button->isOn && own.switchedContent ? *own.switchedContent : own.content, own.minimalSize);
    // Has to follow Show, which makes the button visible in any case.
    button->SetVisible(own.shown);
    button->SetEnabled(own.enabled);
    AddToRow(panel, *button);
}

} // namespace

CaptionRow::CaptionRow(EkControl& control) {
    auto* const created = new EkPanel(&control, u"CaptionPanel", false);
    created->overlayControl = created->keptOnDeleteChildren = true;
    // Presses on the caption move the window.
    created->staysEnabled = created->noCaptureOnLeftDown = true;
    created->enableSaveState = created->adaptSize = created->inHelpDocumentation = false;
    // Collapsing comes first: a collapsable window with a Maximize button collapses on a double
    // click and isn't maximized.
    created->OnDoubleClick.AddHandler(control, [&control](EkOnClickParams&) {
        if (control.collapsable)
            control.SetCollapsed(!control.IsCollapsed());
        else if (control.IsRoot() && control.GetCaptionFlags() & EkControl::MaximizeButton)
            control.GetRoot().ToggleMaximize();
    });
    panel = created;
}

CaptionRow* CaptionRow::Find(EkControl& control) {
    const EkTypedReference* const found = control.attachments.Find(rowTag);
    return found ? static_cast<CaptionRow*>(found->GetObject()) : nullptr;
}

// The order matters. Own buttons go first, then the panel, and the row last, because removing its
// attachment deletes the object that still holds the pointer to the panel. A control without a row
// is left alone.
void CaptionRow::Release(EkControl& control) {
    CaptionRow* const row = Find(control);
    if (!row) return;
    for (const auto& own : control.captionButtons) own->attachments.Remove(shownTag);
    delete row->panel.Get();
    control.attachments.Remove(rowTag);
}

void CaptionRow::Update(EkControl& control, const CaptionTexture* caption) {
    CaptionRow* row = Find(control);
    // A control that never had a caption gets no row at all; one that has lost its caption keeps a
    // hidden one.
    if (!caption && !row) return;
    const EkLayoutStateGuard guard(control); // which is being arranged
    // The panel may have been deleted apart from the row. A new row then takes the place of the
    // old one under the same tag.
    if (!row || !row->panel) {
        control.attachments.Insert(rowTag,
                                   EkTypedReference(EkTypedReference::Owned, new CaptionRow(control)));
        row = Find(control);
    }
    EkControl& panel = *row->panel;
    panel.SetVisible(caption != nullptr);
    if (!caption) return;
    const EkRect inset = caption->contentInset;
    panel.position = {inset.x1, inset.y1};
    // With insets of 4 and 6 at the sides, a control 300 wide gets a panel of 290.
    panel.size = {control.GetShownSize().x - inset.x1 - inset.x2, caption->imageHeight - inset.y1 - inset.y2};
    row->UpdateButtons(control);
}

// Insets, title and buttons, each button with one space. Insets of 4 + 4, a title of 80, an own
// button of 20 with a gap before it and a Close icon of 16 make, at space 6, 88 + 26 + 8 + 22 =
// 144.
int CaptionRow::ComputeWidth(const EkControl& control, const CaptionTexture& caption) {
    ControlMeasurer measurer(const_cast<EkControl&>(control)); // which only answers
    const EkDrawer& drawer = measurer.GetDrawer();
    // A copy, so the caption's font can be set for measuring without changing the control.
    EkContentData title = *control.GetCaptionContent();
    title.font = int(caption.font);
    int width = caption.contentInset.x1 + caption.contentInset.x2 + title.ComputeSize(drawer).x;
    const int space = control.GetStyle().GetStdSize(EkStdSize::DefaultLayoutSpace);
    const auto add = [&](int button) { width += button + space; };
    for (const auto& own : control.captionButtons) {
        if (!own->shown) continue;
        add(std::max(own->content->ComputeSize(drawer).x, control.ScaleX(own->minimalSize.x)));
        if (own->gapBefore) width += gapBetweenGroups;
    }
    // Counts by flags alone, while UpdateButtons also asks for the state of the window. Room may
    // thus be kept for a button that isn't shown at the moment.
    int standard = control.collapsable + ((control.GetCaptionFlags() & EkControl::HelpButton) != 0);
    if (control.IsRoot())
        for (const int flag : {EkControl::CloseButton, EkControl::MaximizeButton, EkControl::MinimizeButton})
            standard += (control.GetCaptionFlags() & flag) != 0;
    const int icon = EkContentDataRef::ConstructImage(EkStdIcon::Close)->ComputeSize(drawer).x;
    for (; standard > 0; --standard) add(icon);
    return width;
}

void CaptionRow::UpdateButtons(EkControl& control) {
    // The layouts are dropped and filled again below in a fixed order; the buttons survive in
    // their array or with their owners.
    panel->ClearLayouts();
    EkWindow& window = control.GetRoot();
    const bool isWindow = control.IsRoot();
    const auto has = [&](EkControl::CaptionFlags flag) { return (control.GetCaptionFlags() & flag) != 0; };
    const bool isMaximized = isWindow && window.IsMaximized();
    const WindowData& data = control.GetWindow();
    // The order is that of the array of buttons: entry i always belongs to buttons[i], so a new
    // entry needs a larger array too.
    const struct {
        const char16_t* id;
        EkStdIcon icon;
        bool isShown;
        void (*onClick)(EkControl& control);
    } standard[] = {
        {u"Close", EkStdIcon::Close, isWindow && has(EkControl::CloseButton),
         [](EkControl& clicked) { clicked.GetRoot().OnCloseButton(); }},
        {u"Maximize", isMaximized ? EkStdIcon::Unmaximize : EkStdIcon::Maximize,
         isWindow && has(EkControl::MaximizeButton) && !control.IsCollapsed() && !window.IsEmbedded() &&
             data.resizableX && data.resizableY,
         [](EkControl& clicked) { clicked.GetRoot().ToggleMaximize(); }},
        {u"Minimize", EkStdIcon::Minimize, isWindow && has(EkControl::MinimizeButton) && window.CanMinimize(),
         [](EkControl& clicked) { clicked.GetRoot().OnMinimizeButton(); }},
        {u"Collapse", EkStdIcon::Collapse, control.collapsable,
         [](EkControl& clicked) { clicked.SetCollapsed(!clicked.IsCollapsed()); }},
        {u"Help", EkStdIcon::Help, has(EkControl::HelpButton) && !control.useParentHelp,
         [](EkControl& clicked) { clicked.ShowHelp(clicked, HelpRequest::Button); }},
    };
    for (size_t i = 0; i < buttons.size(); ++i) {
        const auto& [id, icon, isShown, onClick] = standard[i];
        auto* button = static_cast<RowButton*>(buttons[i].Get());
        if (!isShown) {
            // Hidden rather than deleted, so it keeps its handlers for when it returns.
            if (button) button->SetVisible(false);
            continue;
        }
        if (!button) {
            buttons[i] = button = new RowButton(*panel, EkString(id));
            // Added once, when the button is made. The function pointer is captured by value
            // because the table ends with this call.
            button->OnClick.AddHandler(control, [&control, onClick](EkOnClickParams&) { onClick(control); });
            if (onClick == standard[4].onClick)
                button->OnRightClick.AddHandler(control, [&control](EkOnClickParams&) {
                    control.ShowHelp(control, HelpRequest::RightButton);
                });
        }
        // Set on each update, since the icon can change: Maximize turns into Unmaximize.
        button->Show(EkContentDataRef::ConstructImage(icon));
        AddToRow(*panel, *button);
    }
    const auto& own = control.captionButtons;
    // Backwards, so the control's first button is added last and lies farthest from the standard
    // ones.
    for (size_t i = own.size(); i-- > 0;) ShowOwnButton(control, *panel, *own[i], int(i));
}
