#pragma once

#include "gui/EkControl.h"

// Shows a dialog that belongs to the owner's window from now on, and answers later:
//
//     OpenDialog(std::make_unique<NameDialog>(this, name), *this, *this, [this](NameDialog* dialog, int
//     result) {
//         if (result == 1) Rename(dialog->GetName());
//     });
//
// The dialog is deleted after `done`, which isn't called when the target has died. When the owner's window
// goes first, the dialog goes along, and `done` gets null and 2.
template <class Window, class Done> Window& OpenDialog(std::unique_ptr<Window> dialog, EkControl& owner,
                                                       EkEventTarget& target, Done done, bool blocks = true);

// A window of its own, the root of a tree of controls. It is sized and laid out when it is first shown.
//
// What asks the user for something opens by OpenDialog. Nobody waits in a loop for an answer: that
// would stop the host's windows.
class EkWindow : public EkControl {
  public:
    // Without an id it remembers nothing of how the user left it.
    EkWindow(EkControl* owner, EkString id, const EkString& caption, bool application = false,
             EkPoint at = {}, EkPoint firstSize = {1, 1});
    ~EkWindow() override;

    void SetOwner(EkControl* owner);
    EkWindow* GetOwner() const { return GetWindow().owner; }
    // The number of the host's window that this one shall lie in; 0 makes it free again. Before Show.
    void EmbedInSystemWindow(uintptr_t host);
    bool IsEmbedded() const;
    bool IsHostShown() const;

    // ---- Showing and closing ----

    void Show();
    void Hide();
    // Returns what CloseWindow was given: 1 OK, 2 cancelled or closed by the window system. The window is
    // only hidden. Called from posted events, with no lock held. Without an argument it keeps its owner.
    virtual int ShowModal(EkControl* owner);
    int ShowModal() { return ShowModal(GetOwner()); }
    // The same without waiting: the result is posted, unless the target has died. Also when the window is
    // deleted.
    using Done = std::function<void(int result)>;
    void ShowBlocking(EkControl* owner, EkEventTarget& target, Done done);
    virtual void ShowModeless(EkControl* owner);
    void ShowModeless() { ShowModeless(GetOwner()); }
    void ShowModeless(EkControl* owner, EkEventTarget& target, Done done);
    bool IsShownModal() const;
    void CloseWindow(int result);
    void CloseAndNotify();
    void Close();
    void RequestClose(); // asks QueryClose, later
    virtual bool QueryClose() { return true; }
    // Brings the window to the front, or the modal one that blocks it.
    void Activate();
    EkWindow* GetBlockingModalWindow() const;
    bool IsNotBlocked() const { return !GetBlockingModalWindow(); }
    EkWindow* FindModalOwned() const;
    EkWindow* FindTopModal() const;

    // ---- Place on the screen ----

    void PrepareWindowLayout();
    void SetWindowPosition(EkPoint at);
    void SetWindowRect(const EkRect& rect);
    void SetPositionOnScreen(EkPoint at); // as near as the screen allows
    void CenterOnScreen();
    void ReadWindowRect(bool withSize);
    bool IsMaximized() const;
    bool CanMoveWindow() const;
    bool CanMinimize() const;
    void Maximize();
    void Minimize();
    void Restore();

    // What the buttons of the caption do.
    void OnCloseButton();
    void ToggleMaximize();
    void OnMinimizeButton() { Minimize(); }
    void OnCollapseButton() { SetCollapsed(!IsCollapsed()); }

    // ---- Moving and resizing by the mouse ----

    enum Edges : uint8_t { LeftEdge = 1, RightEdge = 2, TopEdge = 4, BottomEdge = 8 };
    virtual uint8_t HitTestBorder(EkPoint point);
    virtual void StartResize(EkPoint point, uint8_t edges);
    virtual void StartMove(EkPoint point);
    bool OnWindowEvent(const EkSystemEvent& event) override;

    // ---- How the user left it ----
    // In a file for each window id. False when there is none, or it fails.

    bool SaveWindowState();
    bool LoadWindowState();

  private:
    friend class EkControl;
    template <class Window, class Done> friend Window& OpenDialog(std::unique_ptr<Window> dialog,
                                                                  EkControl& owner, EkEventTarget& target,
                                                                  Done done, bool blocks);

    void MeasureWindow();
    void LoadWindowPlace(const EkXMLItem& element);
    EkString GetStateFilePath() const;
    void ShowWithResult(EkControl* owner, bool modeless);
    void AwaitResult(EkEventTarget& target, Done done, bool isKept);
    void PostResult(int result);
    void CloseWithResult(int result);
    void EndModal(int result);
    void HideAndReturn();
    void StopDragging();
    bool DragMove(EkPoint point);
    bool EndDrag(EkPoint point);
    void UpdateResizeRect(EkPoint point);
};

template <class Window, class Done> Window& OpenDialog(std::unique_ptr<Window> dialog, EkControl& owner,
                                                       EkEventTarget& target, Done done, bool blocks) {
    Window& shown = *dialog;
    owner.GetWindow().dialogs.Add(std::move(dialog));
    shown.AwaitResult(
        target,
        [pointer = EkControlPointerTo<Window>(shown), done = std::move(done)](int result) {
            done(pointer.Get(), pointer ? result : 2);
        },
        true);
    shown.ShowWithResult(&owner, !blocks);
    return shown;
}

// For going through windows whose handlers may destroy some of them.
inline std::vector<EkWindowPointer> HoldAll(const std::vector<EkWindow*>& windows) {
    return {windows.begin(), windows.end()};
}

// Room between others.
class EkSpacer : public EkControl {
  public:
    EkSpacer(EkControl* parent, EkString id, EkPoint size) : EkControl(parent, std::move(id)) {
        SetControlType(EkControlType::Empty);
        minimalClientSize = size;
        layoutRatio = {};
    }
};
