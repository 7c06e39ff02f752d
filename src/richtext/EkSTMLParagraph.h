#pragma once

#include "richtext/EkSTMLObject.h"

// Text in runs of one look each, with images in between. It breaks its lines as EkTextLayout does, whose
// characters they match to the pixel.
class EkSTMLParagraph final : public EkSTMLItem {
  public:
    enum Alignment : uint8_t { Left, Center, Right, Justify };

    struct Run {
        std::shared_ptr<EkSTMLObject> object; // in place of a text; counts as one character
        EkString text;
        int style = -1, color = -1; // EkStdFont and EkStdColor; -1 is what the document is drawn in
        uint8_t alpha = 255;
        bool inverted = false;

        bool IsEmpty() const { return !object && text.IsEmpty(); }
    };

    EkSTMLParagraph(uint8_t alignment, bool singleLine) : alignment(alignment), singleLine(singleLine) {}
    void ReadAttributes(const EkAttributeList& attributes);

    int GetHeight(const EkSTMLDrawContext& context, int width, int limit) override;
    int GetExtent(const EkSTMLDrawContext& context, int width, int& used) override;
    int GetMinimalWidth(const EkSTMLDrawContext& context) override;
    int GetMinimalHeight(const EkSTMLDrawContext& context) override;
    void Draw(EkSTMLDrawContext& context, const EkRect& area, bool inverted) override;
    bool CanWrap() const override { return !singleLine; }

    EkList<Run> runs{1};

  private:
    struct Position {
        size_t run = 0;
        int offset = 0;
    };
    struct Line : EkTextLine {
        int height = 0, ascent = 0; // of the highest font
    };

    Line MeasureLine(const EkSTMLDrawContext& context, Position start, int width) const;
    void Advance(Position& position, int count) const;
    int ComputeWidestWord(const EkSTMLDrawContext& context) const;

    const uint8_t alignment;
    bool singleLine;
};
