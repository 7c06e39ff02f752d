#pragma once

#include "gui/EkPanel.h"

class EkScrollBar;

// Shows a part of something larger and scrolls it.
//
//     auto* const scroller = new EkScroller(&panel, u"Parameters", EkScroller::VerticalBar);
//     new EkLayoutVertical(scroller->GetContainer());
//     ...                                                   // add controls to the container
class EkScroller : public EkControl {
  public:
    // In a direction without a bar it is as large as its contents.
    enum Bars { NoBars, HorizontalBar = 1, VerticalBar = 2, BothBars = 3 };
    explicit EkScroller(EkControl* parent, EkString id = {}, int bars = BothBars,
                        EkControlType type = EkControlType::Panel);

    EkContainer* GetContainer() const { return container; }
    EkScrollBar* GetHorizontalBar() const { return horizontalBar; }
    EkScrollBar* GetVerticalBar() const { return verticalBar; }

    void LoadFromXML(const EkXMLItem& element) override;
    EkPoint GetContentSize() override;
    int GetPlasticFlags() override { return StretchesX | StretchesY; }
    void Arrange() override;
    void Actualise() override;
    bool OnSystemEvent(const EkSystemEvent& event) override;

  protected:
    // What the contents need when they are shown at this width.
    virtual EkPoint GetNeededSize(int /*width*/) { return container->minimalSize; }

  private:
    EkScrollBar* AddBar(bool isHorizontal, bool isShown);

    EkScrollBar *horizontalBar = nullptr, *verticalBar = nullptr;
    EkContainer* container;
};
