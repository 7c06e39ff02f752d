#pragma once

#include "gui/EkContentData.h"
#include "gui/EkControl.h"

// A control that shows a content and is as large as that needs: texts, buttons, check boxes, values.
class EkControlContent : public EkControl {
  public:
    EkControlContent(EkControl* parent, EkString id, EkContentDataRef content);

    // What is shown now; buttons have two.
    virtual EkContentDataRef GetContent() { return content; }
    // To change it in place: make it unique first, and invalidate the control.
    virtual EkContentDataRef& GetContentPointer() { return content; }
    void SetContent(EkContentDataRef newContent);
    // Without a repaint, for controls that paint themselves anew anyway.
    void ReplaceContent(EkContentDataRef newContent);

    void LoadFromXML(const EkXMLItem& element) override;
    EkPoint GetContentSize() override;
    int ComputePlasticSize(bool vertical, int extent) override;
    void PaintBackground(EkDrawer& drawer) override;
    void Paint(EkDrawer& drawer) override;

  protected:
    // Hears of each new content before it is shown.
    virtual void PrepareContent(EkContentDataRef& /*newContent*/) {}

  private:
    EkContentDataRef content;
};

// A text, an icon or a bitmap. It stretches sideways only with `keepRatio`.
class EkStatic : public EkControlContent {
  public:
    EkStatic(EkControl* parent, EkString id, EkContentDataRef content, bool keepRatio = false);
};

// A text that breaks its lines and takes all the room it gets.
class EkStaticMultiLine : public EkStatic {
  public:
    EkStaticMultiLine(EkControl* parent, EkString id, EkString text, int textLayout = EkDrawer::TextMiddle);
};
