#pragma once

#include "foundation/EkERWLock.h"
#include "foundation/EkEvent.h"
#include "foundation/EkRect.h"
#include "gui/EkControlPointer.h"

#include <atomic>
#include <memory>

class EkBitmap;
class EkStyle;
struct WindowResult;
struct SystemWindow;

// What concerns a whole window. The root of each tree of controls has it.
struct WindowData {
    WindowData();
    ~WindowData();

    // Settings.
    bool closeOnEscape = true;
    bool closeOnFocusLoss = false; // as pop-ups do
    bool helpOnF1 = true;
    bool movable = true;
    bool captionMovesWindow = true; // only the caption does
    bool moveToScreenCenter = true; // when it is first laid out
    bool askBeforeClose = false;    // Escape and the close button
    bool menuWindow = false;        // stands above all, and follows the mouse without a press
    bool keepSizeWhereNotPlastic = false;
    bool autoSaveState = true;
    bool saveStateOnResult = false; // only for the results 0 and 1
    bool saveWindowPosition = true, saveWindowSize = true;
    uint8_t resizeBorder = 6;                   // pixels that the mouse can take hold of
    const EkBitmap* backgroundBitmap = nullptr; // in place of the style's background; fixes the size
    EkStyle* style = nullptr;                   // null: that of EkWindows

    // While it isn't laid out, nothing is arranged or painted: building a window costs one arrangement.
    bool laidOut = false;
    bool minimalSizeComputed = false, adaptedSizesValid = true;
    bool stateLoaded = false, positionRestored = false;
    bool resizableX = true, resizableY = true;
    bool shown = false;         // also while its owner is hidden
    bool shownAsWindow = false; // by ShowModal, ShowBlocking or ShowModeless, and not closed since
    bool shownModeless = false;
    bool hasFocus = false;
    int modalResult = 0;
    bool isEnding = false; // the owner's own class is gone already: nobody there can hear anything

    EkControlPointer focused, captured; // the root itself is never `captured`
    EkList<EkControl*> hooks;           // are offered what nobody handled; each once
    EkWindowPointer owner;
    EkList<EkWindow*> ownedWindows;

    EkEvent<EkOnNotifyParams> closeRequest;    // by the user
    WindowResult* result = nullptr;            // what somebody waits for
    EkList<std::unique_ptr<EkWindow>> dialogs; // opened by OpenDialog; each among `ownedWindows`

    // Moving and resizing by the mouse.
    bool moving = false;
    uint8_t resizeEdges = 0;
    EkPoint grabPoint;
    EkRect dragRect;

    // Only whoever holds the gate changes a tree, and then under this lock, so other threads may read it
    // while they hold the lock. It comes after all others but the event lock: no handler runs under it. Null
    // until there is a system window.
    std::unique_ptr<EkERWLock> lock;
    std::unique_ptr<SystemWindow> system;
    std::atomic<bool> visible{false}; // on the screen

    bool IsDragged() const { return moving || resizeEdges != 0; }
};
