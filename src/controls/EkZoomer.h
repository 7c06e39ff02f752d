#pragma once

#include "gui/EkControl.h"

class EkButton;
class EkScrollBar;

// Selects the visible part of a range: a scroll bar moves it, buttons make it smaller and larger. Posts
// OnChange when the user changes it.
//
//     auto* const zoomer = new EkZoomer(&panel, u"ZoomerX", EkZoomer::Horizontal, 0, 1);
//     zoomer->boundStart = &graph.left;               // always up to date
//     zoomer->boundEnd = &graph.right;
//     zoomer->attachedControl = &graph;               // repainted after changes
class EkZoomer : public EkControl {
  public:
    enum Orientation { Horizontal, Vertical };
    enum Buttons { ZoomInButton = 1, ZoomOutButton = 2, ZoomDefaultButton = 4, AllButtons = 7 };

    // Its definition says the rest.
    explicit EkZoomer(EkControl* parent, EkString id = {});
    EkZoomer(EkControl* parent, EkString id, Orientation orientation, double minimum, double maximum,
             int buttons = AllButtons, double minimalPage = 0.1);

    double GetMinimum() const { return minimum; }
    double GetMaximum() const { return maximum; }
    double GetPosition() const { return position; } // where the visible part starts
    double GetPage() const { return page; }         // and how long it is
    double GetMinimalPage() const { return minimalPage; }
    EkScrollBar* GetScrollBar() const { return scrollBar; }

    // All are limited to what there is. `notify` posts OnChange and repaints the attached control.
    void SetRange(double newMinimum, double newMaximum, double newPosition, double newPage,
                  bool notify = false);
    void SetPosition(double newPosition, bool notify = false);
    void SetPageSize(double newPage, bool notify = false);
    void SetMinimalPage(double newPage);
    void ZoomIn(bool notify = false);
    void ZoomOut(bool notify = false);
    // The value stays where it is.
    void ZoomInAt(double value, bool notify = false);
    void ZoomOutAt(double value, bool notify = false);
    void ZoomDefault(bool notify = false); // all of it
    // A part of the range, around the same centre.
    void SetZoom(double fraction, bool notify = false);

    double *boundStart = nullptr, *boundEnd = nullptr; // receive the ends of the visible part
    EkControlPointer attachedControl;
    double zoomFactor = 0.8;    // of one step
    double stepFraction = 0.15; // of the page, for a step of the scroll bar

    void LoadFromXML(const EkXMLItem& element) override;
    bool StoreState(EkXMLItem& element) override;
    void LoadState(const EkXMLItem& element) override;
    void StoreHelp(EkXMLItem& element) const override;
    bool HasTypeHelp() const override { return true; }

  private:
    void AddChildren(Orientation orientation, int buttons);
    void UpdateRange(bool notify);
    void OnScroll();

    double minimum = 0, maximum = 1, minimalPage = 0.1, position = 0, page = 1;
    EkScrollBar* scrollBar = nullptr;
    EkButton *zoomInButton = nullptr, *zoomOutButton = nullptr, *zoomDefaultButton = nullptr;
};
