#pragma once

#include "gui/EkControl.h"

// Shows which part of something is seen, and moves it: `page` units from `position` on, of those from
// `minimum` to `maximum`. Posts OnChange when the user moves it.
//
//     auto* const bar = new EkScrollBar(&panel, u"bar", EkScrollBar::Vertical);
//     bar->SetRange(0, rowCount - 1, firstRow, visibleRows);
//     bar->OnChange.AddHandler(*this, &List::OnScroll);       // reads bar->GetPosition()
class EkScrollBar : public EkControl {
  public:
    enum Orientation { Horizontal, Vertical };
    explicit EkScrollBar(EkControl* parent, EkString id = {}, Orientation orientation = Vertical,
                         int minimum = 0, int maximum = 100, int position = 0, int page = 10, int step = 1);

    void SetOrientation(Orientation orientation);
    bool IsHorizontal() const { return GetControlType() == EkControlType::HorizontalScrollBar; }

    int GetPosition() const { return position; }
    int GetMinimum() const { return minimum; }
    int GetMaximum() const { return maximum; }
    int GetPage() const { return page; }
    int step; // of an arrow, a key or a notch of the wheel

    // All are limited to what there is. `notify` posts OnChange.
    void SetPosition(int64_t newPosition, bool notify = false);
    // Disabled while everything is seen.
    void SetRange(int newMinimum, int newMaximum, int newPosition, int newPage, bool notify = false);
    void StepBack(bool notify = false) { SetPosition(int64_t(position) - step, notify); }
    void StepForward(bool notify = false) { SetPosition(int64_t(position) + step, notify); }
    void PageBack(bool notify = false) { SetPosition(int64_t(position) - page, notify); }
    void PageForward(bool notify = false) { SetPosition(int64_t(position) + page, notify); }
    void GoToStart(bool notify = false) { SetPosition(minimum, notify); }
    void GoToEnd(bool notify = false) { SetPosition(maximum, notify); }

    PaintedValues GetPaintedValues() const override;
    void LoadFromXML(const EkXMLItem& element) override;
    bool OnSystemEvent(const EkSystemEvent& event) override;
    EkStdCursor GetCursorAt(EkPoint point, const EkCursor*& custom) override;
    bool StoreState(EkXMLItem& element) override;
    void LoadState(const EkXMLItem& element) override;

  private:
    // In pixels along the bar.
    struct Geometry {
        int length, arrow;
        int thumbStart, thumbLength;
        int free; // what the thumb leaves of the track: it stands for all positions
    };
    Geometry GetGeometry() const;
    int64_t GetLastPosition() const { return std::max<int64_t>(int64_t(maximum) - page + 1, minimum); }
    bool OnKey(const EkSystemEvent& event);
    void TrackMouse(const EkSystemEvent& event);

    int minimum, maximum, position, page;
    int dragOffset = -1; // from the start of the thumb to where it was grabbed; -1: it isn't
};
