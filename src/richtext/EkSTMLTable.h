/*
 * Describes a table as separate rows of cells. A row is an item that measures, distributes and
 * draws its cells, and a cell is a container for whatever stands in it. Both answer the same
 * questions about height, extent and least size, while the widths of the cells are a matter for
 * their row. It keeps them in the cells between layout and drawing.
 */
#pragma once

#include "richtext/EkSTMLObject.h"

class EkSTMLTableCell final : public EkSTMLContainer {
  public:
    void ReadAttributes(const EkAttributeList& attributes);

    int GetHeight(const EkSTMLDrawContext& context, int width, int limit) override;
    int GetExtent(const EkSTMLDrawContext& context, int width, int& used) override;
    int GetMinimalWidth(const EkSTMLDrawContext& context) override;
    int GetMinimalHeight(const EkSTMLDrawContext& context) override;
    void Draw(EkSTMLDrawContext& context, const EkRect& area, bool inverted) override;

    EkSTMLSize width{EkSTMLSize::Percent, 0}; // 0 %: shares what the others leave
    EkVerticalObjectLayout vertical = EkVerticalObjectLayout::Top;
    bool autosize = false; // as wide as its contents

  private:
    // The computed widths have no accessors; the row reaches them directly.
    friend class EkSTMLTableRow;

    // Taken up on each side, so it counts twice in a width or height.
    int GetMargin() const { return padding + border; }
    // A cell with neither autosize nor a width in another unit qualifies, so one without
    // attributes does, at 0 %.
    bool IsShare() const { return !autosize && width.kind == EkSTMLSize::Percent; }

    int padding = 2, border = 0, borderAlpha = 255;
    int computedWidth = 0, percent = 0, contentHeight = 0; // in the last layout
};

// A table is rows one below the other: columns line up when their cells ask for the same widths.
class EkSTMLTableRow final : public EkSTMLItem {
  public:
    void ReadAttributes(const EkAttributeList& attributes);

    int GetHeight(const EkSTMLDrawContext& context, int width, int limit) override;
    int GetExtent(const EkSTMLDrawContext& context, int width, int& used) override;
    int GetMinimalWidth(const EkSTMLDrawContext& context) override;
    int GetMinimalHeight(const EkSTMLDrawContext& context) override;
    void Draw(EkSTMLDrawContext& context, const EkRect& area, bool inverted) override;
    bool CanWrap() const override;

    EkList<std::shared_ptr<EkSTMLTableCell>> cells;

  private:
    int GetMargin() const { return padding + border; }
    // What the cells can't use: 3 cells with space 4, padding 2 and border 1 leave out 2 * 4 + 2 *
    // 3 = 14. The product is taken in 64 bits, so a large space doesn't overflow.
    int64_t GetRoomBetween() const { return int64_t(space) * (cells.GetCount() - 1) + 2 * GetMargin(); }
    // A percentage depends on the surroundings and so doesn't count as fixed.
    bool HasFixedHeight() const { return height.IsGiven() && height.kind != EkSTMLSize::Percent; }
    int64_t ComputeFixedWidths(const EkSTMLDrawContext& context);
    void DistributeFreePercent();
    void ComputeCellWidths(const EkSTMLDrawContext& context, int64_t width);

    EkSTMLSize height;
    int padding = 0, border = 0, borderAlpha = 255, space = 0;
};
