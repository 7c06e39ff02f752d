#pragma once

#include "graphics/EkBitmap.h"
#include "gui/DirtyRegion.h"
#include "gui/x11/Display.h"

// The way of a window's pixels to the screen. The server reads them out of memory that both share; from
// elsewhere they are sent.
class PixelTransfer {
  public:
    // While the server reads, the pixels may not change.
    bool IsBusy() const { return lastRequest != 0; }
    void Show(Display& display, xcb_window_t window, EkBitmap& bitmap, const DirtyRegion& region);
    // The server has finished a request, or refused it because the window is gone.
    void OnFinished(uint32_t request) {
        if (request == lastRequest) lastRequest = 0;
    }
    // When the window goes.
    void Release(Display& display);

  private:
    void Send(Display& display, xcb_window_t window, const EkBitmap& bitmap, const EkRect& area);

    xcb_gcontext_t context = 0;
    xcb_shm_seg_t segment = 0;
    uint32_t lastRequest = 0;
};
