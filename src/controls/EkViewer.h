#pragma once

#include "controls/EkScroller.h"
#include "gui/EkControlContent.h"
#include "gui/EkWindow.h"

// Shows a text of any length, broken to its width and scrolled.
class EkViewer : public EkScroller {
  public:
    // `autosize`: about as large as the text, with the proportions of the screen and at most half of it.
    EkViewer(EkControl* parent, EkString id, EkContentDataRef content, bool autosize = false);

    void SetContent(EkContentDataRef content);

  protected:
    EkPoint GetNeededSize(int width) override;

  private:
    void FitToText();

    EkStaticMultiLine* text;
};

// A window with a text and a button that closes it.
class EkViewerWindow : public EkWindow {
  public:
    // Without a caption it is called "Information".
    EkViewerWindow(EkControl* owner, EkContentDataRef content, const EkString& caption = {},
                   EkString id = {});

    EkViewer* GetViewer() const { return viewer; }

  private:
    EkViewer* viewer;
};
