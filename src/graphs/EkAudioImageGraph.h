#pragma once

#include "dsp/EkAudioSampleBuffer.h"
#include "graphs/EkGraph.h"

#include <memory>

// A recording as a waveform. It is drawn when the view changes, so that painting is only a copy.
class EkAudioImageGraph : public EkGraph {
  public:
    // How samples become heights: as they are, or by their magnitude.
    enum class Scale { Linear, Magnitude, Power, Decibels90, Decibels120 };

    void SetImage(std::shared_ptr<const EkAudioSampleBuffer> newSource);
    Scale scale = Scale::Linear;
    bool isVertical = false; // time runs upwards

    void Paint(const EkGraphEditor& editor, EkDrawer& drawer) override;
    void OnViewChanged(EkGraphEditor& editor) override;

  private:
    std::shared_ptr<const EkAudioSampleBuffer> source;
    EkBitmap picture;
};

// What of a recording is drawn, into the whole of a bitmap. Throws for an empty one.
struct AudioImage {
    int64_t firstFrame = 0, lastFrame = 0; // both included
    double low = -1, high = 1;             // values at the edges
    EkColor evenColor, oddColor;           // of the channels
    EkColor singleColor;                   // of the only one
    EkAudioImageGraph::Scale scale = EkAudioImageGraph::Scale::Linear;
    bool isVertical = false;
};
void RenderAudioImage(const EkAudioSampleBuffer& source, EkBitmap& bitmap, const AudioImage& image);
