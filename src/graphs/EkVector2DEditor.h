#pragma once

#include "gui/EkControl.h"

// A direction that the user points with the mouse: x and y of a vector whose length is 1. One of length 0
// points nowhere.
class EkVector2DEditor : public EkControl {
  public:
    explicit EkVector2DEditor(EkControl* parent, EkString id = {});

    EkPointF GetVector() const { return *vector; }
    void SetVector(EkPointF direction);
    // Of the owner; null: its own.
    void BindVector(EkPointF* direction);
    bool growsUpwards = false; // y on the screen

    void LoadFromXML(const EkXMLItem& element) override;
    EkPoint GetContentSize() override { return {ScaleX(64), ScaleY(64)}; }
    void Paint(EkDrawer& drawer) override;
    bool OnSystemEvent(const EkSystemEvent& event) override;
    void StoreHelp(EkXMLItem& element) const override;
    bool HasTypeHelp() const override { return true; }
    bool StoreState(EkXMLItem& element) override;
    void LoadState(const EkXMLItem& element) override;

  private:
    EkPoint GetCenter() const {
        return {(clientRect.x1 + clientRect.x2) / 2, (clientRect.y1 + clientRect.y2) / 2};
    }

    EkPointF own;
    EkPointF* vector = &own;
};
