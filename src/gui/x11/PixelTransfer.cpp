/*
 * Puts the changed parts of a bitmap into a window. Show cuts the dirty rectangles to the bitmap,
 * then either asks the server to copy them out of a shared segment or hands them to Send, which
 * packs rows into requests. The graphics context and the segment are made when first needed and
 * kept until Release. The last shared request leaves its number in lastRequest, which keeps the
 * transfer busy until OnFinished gets that number.
 */
#include "gui/x11/PixelTransfer.h"

#include <algorithm>
#include <vector>

void PixelTransfer::Show(Display& display, xcb_window_t window, EkBitmap& bitmap, const DirtyRegion& region) {
    xcb_connection_t* const connection = display.connection;
    if (!context) {
        context = xcb_generate_id(connection);
        xcb_create_gc(connection, context, window, 0, nullptr);
    }
    SharedPixels* const shared = display.hasSharedMemory ? bitmap.GetSharedPixels() : nullptr;
    // A bitmap that still has its descriptor is new to the server. XCB closes the descriptor.
    if (shared && shared->GetDescriptor() >= 0) {
        if (segment) xcb_shm_detach(connection, segment);
        segment = xcb_generate_id(connection);
        xcb_shm_attach_fd(connection, segment, shared->TakeDescriptor(), true);
    }
    // Collected first, because only the last area that isn't empty may ask for the completion
    // event.
    std::vector<EkRect> areas;
    for (const EkRect& part : region.GetRectangles())
        if (const EkRect area = part.Intersection(bitmap.GetArea()); !area.IsEmpty()) areas.push_back(area);
    for (const EkRect& area : areas) {
        if (!shared) {
            Send(display, window, bitmap, area);
            continue;
        }
        const bool isLast = &area == &areas.back();
        const auto cookie = xcb_shm_put_image(connection, window, context, uint16_t(bitmap.GetWidth()),
                                              uint16_t(bitmap.GetHeight()), uint16_t(area.x1),
                                              uint16_t(area.y1), uint16_t(area.GetWidth()),
                                              uint16_t(area.GetHeight()), int16_t(area.x1), int16_t(area.y1),
                                              Display::depth, XCB_IMAGE_FORMAT_Z_PIXMAP, isLast, segment, 0);
        if (isLast) lastRequest = cookie.sequence;
    }
}

// In strips that fit a request.
void PixelTransfer::Send(Display& display, xcb_window_t window, const EkBitmap& bitmap, const EkRect& area) {
    const size_t width = size_t(area.GetWidth()), rowSize = width * sizeof(EkColor);
    // The maximum counts units of four bytes; 64 bytes are kept back for the request's header.
    // With 65535 units, 262076 bytes are left, or 65 rows of 4000 bytes.
    const size_t largest = size_t(xcb_get_maximum_request_length(display.connection)) * 4 - 64;
    const int strip = int(std::clamp<size_t>(largest / rowSize, 1, size_t(area.GetHeight())));
    std::vector<EkColor> pixels(width * size_t(strip));
    for (int y = area.y1; y <= area.y2; y += strip) {
        // y2 belongs to the area, hence the + 1. 100 rows in strips of 65 go as 65 and 35.
        const int rows = std::min(strip, area.y2 - y + 1);
        for (int row = 0; row < rows; ++row)
            std::copy_n(bitmap.GetRow(y + row) + area.x1, width, pixels.data() + width * size_t(row));
        xcb_put_image(display.connection, XCB_IMAGE_FORMAT_Z_PIXMAP, window, context, uint16_t(width),
                      uint16_t(rows), int16_t(area.x1), int16_t(y), 0, Display::depth,
                      uint32_t(rowSize * size_t(rows)), reinterpret_cast<const uint8_t*>(pixels.data()));
    }
}

void PixelTransfer::Release(Display& display) {
    if (context) xcb_free_gc(display.connection, context);
    // Zero ids make the next Show start anew, and a pending request no longer counts as busy.
    if (segment) xcb_shm_detach(display.connection, segment);
    *this = PixelTransfer();
}
