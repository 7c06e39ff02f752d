#pragma once

#include "foundation/EkEnumerations.h"
#include "foundation/EkEvent.h"
#include "foundation/EkExtensionTable.h"
#include "foundation/EkRect.h"
#include "gui/EkContentData.h"
#include "gui/EkControlPointer.h"
#include "gui/EkLayout.h"
#include "gui/EkSystemEvent.h"
#include "gui/PaintedValues.h"
#include "gui/WindowData.h"

#include <climits>
#include <functional>
#include <memory>

class DirtyRegion;
class EkCaptionButton;
class EkFont;
class EkStatic;
class EkStyle;

class EkXMLItem;
struct EkCursor;

// The keys that a control reacts to. Kind 1 is tried before any child sees the key, kind 0 when nobody took
// it.
class EkOnKeyboardShortcut : public EkEvent<EkOnKeyboardShortcutParams, EkKeyboardShortcut> {
  public:
    enum Phase : uint8_t { Unhandled, Preview };
    bool PostKeyDown(EkControl& control, Phase phase, const EkSystemEvent& event);
    bool MatchesKeyUp(Phase phase, const EkSystemEvent& event) const;
};

// A node of the tree that makes up a window: a panel, a button, a meter, or the window itself, its root.
//
// A control belongs to its parent, which deletes it. Sizes and positions are in pixels; rectangles are in the
// control's own coordinates unless they say otherwise. Whoever holds the gate (GuiDoor) may use a tree.
//
// Every handler and every virtual function that hears of an event may destroy any control, also its own.
//
//     class Lamp : public EkControl {                       // new Lamp(&panel, u"lamp"): the panel deletes
//     it
//       public:
//         Lamp(EkControl* parent, EkString id) : EkControl(parent, std::move(id)) {
//             SetControlType(EkControlType::NoBackground);  // what the style paints below it
//             ApplyDefaultSize();
//         }
//         EkPoint GetContentSize() override { return {ScaleX(20), ScaleY(20)}; }
//         void Paint(EkDrawer& drawer) override {           // (0, 0) is the corner of the control
//             drawer.FillRectangle(GetContentRect(), GetStateColor(isOn ? EkStdColor::Green :
//             EkStdColor::Dark));
//         }
//         bool OnSystemEvent(const EkSystemEvent& event) override {
//             if (event.type != EkSystemEvent::LeftButtonDown) return EkControl::OnSystemEvent(event);
//             isOn = areaRect.Contains(GetPoint(event));
//             Invalidate();                                 // painted at the end of the pump
//             PostChangeEvent();                            // handlers run when this event is done with
//             return true;
//         }
//     };
//     lamp.OnClick.AddHandler(*this, &Window::OnLampClick);
class EkControl : public EkEventTarget {
  public:
    // Without an id it gets a number. Only an EkWindow has no parent.
    explicit EkControl(EkControl* parent, EkString id = {});
    ~EkControl() override;

    // ---- The tree ----

    EkControl* GetParent() const { return parent; }
    EkWindow& GetRoot() const;
    bool IsRoot() const { return root == this; }
    const EkList<EkControl*>& GetChildren() const { return children; }
    WindowData& GetWindow() const { return *root->window; }
    // Null without a window on the screen: guards hold nothing then.
    EkERWLock* GetLock() const { return GetWindow().lock.get(); }
    const EkString& GetId() const { return id; }
    // "window_panel_button", each id cut to so many characters.
    EkString GetIdPath(int longest = -1) const;
    // From this index on; those that are `keptOnDeleteChildren` survive unless it is 0. True when one of them
    // had the focus.
    bool DeleteChildren(int first = 0);
    // The first visible child that contains a point of the window, or null.
    EkControl* GetChildAt(EkPoint inWindow) const;
    // The innermost one; this control when there is none.
    EkControl& GetControlAt(EkPoint inWindow);
    // What others keep with a control, each under a tag of its own.
    EkExtensionTable attachments;

    // ---- Settings ----
    // Set while the control is built; later call Refresh or Invalidate.

    bool tabStop = true;
    bool focusable = true;       // takes the focus, and mouse events from its parent
    bool passive = false;        // looks the same whatever the mouse does
    bool hoverHighlight = false; // looks different under the mouse
    bool showPressed = true;     // and while the left button is down
    bool pressable = false;      // posts OnPress and shows the pointer of links
    bool noCaptureOnLeftDown = false;
    bool postsOwnClicks = false; // it decides itself when OnClick comes, as buttons do
    bool staysEnabled = false;   // while the parent's children are not; lets presses through to the window
    bool childrenEnabled = true;
    bool acceptsDroppedFiles = false;
    bool hasOpenPopupMenu = false; // hears of the mouse while its window has no focus
    bool keptOnDeleteChildren = false;
    bool framed = false; // has borders like a window
    bool textShadow = true;
    bool collapsable = false;
    bool overlayControl = false;   // placed in the whole parent, not its client area
    bool plastic = false;          // trades width for height, as wrapped text does
    bool plasticAdaptSize = false; // chooses a size like a plastic control
    bool adaptSize = true;         // computes its minimal size once more when the window is prepared
    bool autoDetectMinimalSize = true;
    bool fixedMinimalSize = false;
    bool exactMinimalSize = false; // takes no more than that
    bool defaultSizeInLayout = true;
    bool layoutsInMinimalSize = true;
    bool freeChildrenExtendMinimalSize = true; // those that no layout places
    bool ratioFollowsMinimalSize = false;
    bool enableSaveState = true, saveSubcontrolState = true;
    bool useParentHelp = false, helpGroup = false, inHelpDocumentation = true, described = true;

    // Reads all that is set here and below from a definition, and makes the children that it describes.
    virtual void LoadFromXML(const EkXMLItem& element);

    // ---- State ----

    bool IsVisible() const { return visible; }
    void SetVisible(bool newVisible);
    // With all ancestors, and it has a size.
    bool IsShown() const;
    bool IsWindowVisible() const { return GetWindow().visible; }
    bool IsEnabled() const { return enabled; }
    void SetEnabled(bool newEnabled);
    bool IsEnabledInTree() const;
    bool IsCollapsed() const { return collapsed; }
    void SetCollapsed(bool newCollapsed);
    virtual void OnCollapse() {}

    EkControlType GetControlType() const { return controlType; }
    void SetControlType(EkControlType type);
    void SetButtonBackground(bool button);
    EkStdFont GetFont() const { return font; }
    void SetFont(EkStdFont newFont);
    const EkString& GetCaption() const { return caption; }
    EkCaptionType GetCaptionType() const { return captionType; }
    void SetCaption(const EkString& text, EkCaptionType type);
    void SetCaptionType(EkCaptionType type);
    // Shown in place of the text, until that is set again.
    void SetCaptionContent(EkContentDataRef content);
    EkContentDataRef GetCaptionContent() const;
    enum CaptionFlags : uint8_t { CloseButton = 1, MaximizeButton = 2, MinimizeButton = 4, HelpButton = 8 };
    uint8_t GetCaptionFlags() const { return captionFlags; }
    void SetCaptionFlags(uint8_t flags);
    const EkString& GetHelp() const { return help; }
    void SetHelp(EkString text) { help = std::move(text); }

    EkControlPointer clientControl; // the child that fills the client area
    void SetClientControl(EkControl* child);
    EkControlPointer collapsePartner; // of a ring that collapses together
    EkControlPointer statePartner;    // follows this control's enabled and visible state
    void ClearPassiveFlag() { passive = false; }
    // Puts a text in front of a child, and both into the last layout or a new grid of two columns. The text
    // follows the child's state.
    EkStatic& AddLabel(EkContentDataRef content, EkControl& child);
    EkList<std::unique_ptr<EkCaptionButton>> captionButtons; // which the style shows in the caption
    void AddCaptionButton(std::unique_ptr<EkCaptionButton> button);
    void ClearCaptionButtons();

    // What the style decides at each arrangement.
    bool invertedColours = false;
    bool inverseBackground = false; // painted as the selected item
    bool stylePrepared = false;
    bool arranged = false; // at least once

    // ---- Size and place ----

    EkPoint position; // see GetPositionInParent; of a window on the screen
    EkPoint size;
    EkPoint minimalSize, maximalSize{INT_MAX, INT_MAX};
    EkPoint minimalClientSize; // as asked for, not yet scaled by the style
    EkPoint collapsedSize;     // 0: the size
    EkPoint scrollOffset;
    EkPoint windowPosition; // of the origin in the window
    EkRect areaRect;        // what the mouse hits
    EkRect clientRect;      // where children lie
    EkRect layoutRect;      // the same before layouts took from it
    EkRect visibleRect;     // what the parents leave to be seen
    float aspectFactor = 1; // width to height of an adapted size, times that of the screen

    EkPoint layoutRatio{100, 100}; // 0 keeps the size
    EkPoint layoutBorder;
    int spaceAfter = 0;              // in a row or column
    int columnSpan = 1, rowSpan = 1; // in a grid
    uint8_t layoutPlacement = uint8_t(EkAlignment::Left);
    bool placedByLayout = false;
    EkLayout* owningLayout = nullptr;
    EkList<std::unique_ptr<EkLayout>> layouts;
    void ClearLayouts() { layouts.clear(); }

    EkPoint GetShownSize() const;
    EkPoint GetMaximalSize() const; // a window's: the minimal one where it can't be resized
    EkPoint GetPositionInParent() const;
    EkRect GetWindowRect() const; // in the parent
    void UpdateWindowPosition();
    int ScaleX(int value) const;
    int ScaleY(int value) const;

    // At least the minimal size; a collapsed control keeps its own.
    virtual void SetSize(EkPoint newSize);
    // Any size, which the window system hears of too.
    void SetSizeAndNotify(EkPoint newSize);
    virtual void OnSizeChanged(EkPoint /*old*/, EkPoint /*now*/) {}

    // After changes to what is inside: arranges this control anew, or prepares the whole window.
    void Refresh();
    void RecomputeMinimalSize();
    virtual void Arrange();
    void ArrangeTree();
    void ArrangeLayouts();
    void UpdateAreaRects();
    void PlaceInCell(const EkRect& cell);
    EkRect GetContentRect();

    virtual EkPoint GetContentSize() { return {}; }
    virtual EkPoint GetMinimalContentSize() { return GetContentSize(); }
    enum PlasticFlags { StretchesX = 1, StretchesY = 2 };
    virtual int GetPlasticFlags();
    void ApplyDefaultSize(); // of the style; for constructors
    void ComputeMinimalSize();
    virtual void UpdateMinimalSize();
    // The height for a width, or the width for a height.
    virtual int ComputePlasticSize(bool vertical, int extent);
    int GetPlasticExtent(bool vertical, int extent);
    // For controls that keep room of their own around their contents.
    virtual void AddDecorationSize(EkRect& /*area*/, EkRect& /*client*/) {}

    // ---- Look ----

    EkStyle& GetStyle() const;
    void SetStyle(EkStyle* style);
    void SetStyleFrom(const EkControl* other);
    void ReleaseStyleData();
    // Bits of DrawerStyle::DrawState.
    virtual uint8_t GetDrawState() const;
    virtual PaintedValues GetPaintedValues() const { return {}; }
    virtual EkColor GetStateColor(EkStdColor color);
    EkFont& GetStyleFont();

    // Each asks for a repaint of what it names, as soon as the window is pumped.
    void Invalidate();
    void InvalidateRect(const EkRect& area);
    // Other threads use an EkControlInvalidator.
    void UpdateWindow(); // paints what is asked for now
    void RepaintNow();
    virtual void PaintBackground(EkDrawer& drawer);
    virtual void Paint(EkDrawer& /*drawer*/) {}
    // For whoever paints a window: decides what each control paints, adds it to `painted`, then paints it.
    void CollectDirtyRects(DirtyRegion& painted);
    void PaintTree();
    // Shows new data. Controls that keep a copy of it read it again first.
    virtual void Actualise() { Invalidate(); }
    void ActualiseAndRefresh();

    // ---- Events ----
    // Clicks and changes are posted: their handlers run when the event that caused them is done with.

    EkEvent<EkOnClickParams> OnPress, OnClick, OnRightClick, OnMiddleClick, OnDoubleClick, OnRightDoubleClick,
        OnMiddleDoubleClick;
    EkEvent<EkOnNotifyParams> OnChange;
    EkEvent<EkOnNotifyParams> OnClose;
    EkCallback<EkOnNotifyParams> OnNotify; // for derived classes
    EkCallback<EkOnNotifyParams> OnPainted;
    EkOnKeyboardShortcut OnKeyboardShortcut;

    virtual void PostChangeEvent();
    virtual void SendChangeEvent(); // now
    virtual void SendCloseEvent();  // now

    void SetTimer(int milliseconds); // 0 stops it
    void KillTimer() { SetTimer(0); }
    virtual void OnTimer();

    // Passes an event through this control and what is below it; true when somebody handled it.
    bool DispatchSystemEvent(const EkSystemEvent& event);
    // The same for a control in another window.
    bool ForwardEvent(EkControl& target, EkSystemEvent event);
    // On the way down, before the child (null: there is none) gets the event. True keeps it from all of them,
    // but for a turn of the wheel, which the parent still hears of.
    virtual bool PreviewSystemEvent(EkControl* child, const EkSystemEvent& event);
    virtual bool OnSystemEvent(const EkSystemEvent& event);
    // What nobody in the window handled, for its hooks.
    virtual bool OnWindowEvent(const EkSystemEvent& /*event*/) { return false; }
    void AddToHookList();
    void SetDefaultControl();
    bool IsDefaultControl() const { return defaultControl; }
    virtual bool OnDropFiles(const EkStringList& paths);
    bool DispatchDroppedFiles(const EkStringList& paths);

    // ---- Focus ----

    void SetFocus();
    void FocusNext() { FocusFrom(true); }
    void FocusPrevious() { FocusFrom(false); }
    bool CanTakeFocus() const;
    bool HasFocus() const { return GetWindow().focused == this; }
    bool ContainsFocus() const;

    // ---- Mouse ----

    bool HitTest(EkPoint inWindow);
    bool IsMouseOver() const { return mouseOver; }
    bool IsLeftDown() const { return heldButtons & 1; }
    bool IsRightDown() const { return heldButtons & 2; }
    bool IsMiddleDown() const { return heldButtons & 4; }
    // Where the mouse is in this control.
    EkPoint GetPoint(const EkSystemEvent& event) const { return event.position - windowPosition; }
    // All mouse events come to this control until it is released.
    void CaptureMouse();
    void ReleaseMouse();
    bool HoldsCapture() const { return GetWindow().captured == this; }
    virtual void CancelMouseTracking();
    virtual void OnMouseEnter();
    virtual void OnMouseLeave();
    virtual EkStdCursor GetCursorAt(EkPoint point, const EkCursor*& custom);
    void UpdateCursor(EkPoint point);
    void UpdateHover();
    static EkPoint GetCursorScreenPosition();
    EkPoint GetCursorPositionInWindow() const;
    EkPoint GetCursorPosition() const;
    bool SetCursorPosition(EkPoint point);
    EkPoint GetWindowOrigin() const; // on the screen
    EkPoint GetScreenPosition() const;

    virtual void ShowHelp(EkControl& control, HelpRequest how = HelpRequest::Key);
    // Describes the control: its help text, and how its kind is used.
    virtual void StoreHelp(EkXMLItem& element) const;
    virtual bool HasTypeHelp() const { return false; }

    // What the user left: of a window, its place and size, and below it what each control adds. True when
    // there is something to keep.
    virtual bool StoreState(EkXMLItem& element);
    // What is missing stays as it is.
    virtual void LoadState(const EkXMLItem& element);

  private:
    friend class EkControlPointer;
    friend class EkLayoutStateGuard;
    friend class EkRenderer;
    friend class EkWindow;

    EkPoint MeasureNeeds(bool minimal);
    void UpdateHelpButton();
    EkPoint ComputeAspectSize();
    void ApplyDefaultSizes();
    void UpdateAdaptedSizes();
    template <class Field, class Value> void Change(Field& field, const Value& value) {
        const EkSynchronizationGuard guard(GetLock(), EkERWLock::Write);
        field = value;
    }
    void DestroyTree();
    void Unlink();
    void NotifyHidden();

    bool DispatchByPlace(const EkSystemEvent& event);
    bool DispatchByFocus(const EkSystemEvent& event);
    void PreHandleSystemEvent(const EkSystemEvent& event);
    void PostHandleSystemEvent(const EkSystemEvent& event);
    bool HandleHere(const EkSystemEvent& event);
    bool EndDispatch(const EkSystemEvent& event);
    bool IsLeft(const EkSystemEvent& event) const;
    void TrackMouseOver(EkPoint inWindow, EkControl* child);
    void SetHoveredChild(EkControl* child);
    EkControl* GetChildTowards(const EkControl* descendant) const;
    void FocusFrom(bool forwards);
    EkControl* GetNeighbour(bool forwards) const;

    EkControl* const parent;
    EkControl* const root;
    EkString id;
    EkList<EkControl*> children;
    EkControlPointer* pointers = nullptr; // all that point here
    std::unique_ptr<WindowData> window;   // of a root

    EkString caption, help;
    std::optional<EkContentDataRef> captionContent;
    EkCaptionType captionType = EkCaptionType::None;
    EkControlType controlType = EkControlType::Control;
    EkStdFont font = EkStdFont::Normal;
    uint8_t captionFlags = 15;

    bool visible = true, enabled = true, collapsed = false;
    bool defaultControl = false, hasTimer = false;
    bool mouseOver = false;
    uint8_t heldButtons = 0; // that went down here: 1 left, 2 right, 4 middle
    EkControlPointer hoveredChild;

    EkRect pendingRect, paintRect;              // what has become dirty, and what is painted in this round
    bool hasPending = false, isPainted = false; // the same of this control and all below it
    std::unique_ptr<EkBitmap> picture;          // the control without its children, which are painted onto it
};

// Keeps a window from being arranged and painted while much of it changes.
class EkLayoutStateGuard {
  public:
    explicit EkLayoutStateGuard(EkControl& control) : root(control.root), saved(root->GetWindow().laidOut) {
        root->GetWindow().laidOut = false;
    }
    ~EkLayoutStateGuard() { Restore(); }
    EkLayoutStateGuard(const EkLayoutStateGuard&) = delete;
    EkLayoutStateGuard& operator=(const EkLayoutStateGuard&) = delete;
    void Restore() {
        if (root) root->GetWindow().laidOut = saved;
    }

  private:
    const EkControlPointer root;
    const bool saved;
};
