#pragma once

#include "gui/EkPanel.h"

// Controls in a grid whose columns and rows the user resizes by the bars between them. They keep their
// proportions.
//
//     auto* const splitter = new EkSplitter(&panel, u"splitter");
//     splitter->SetCellCount({2, 1});
//     splitter->SetCellControl({0, 0}, tree);
//     splitter->SetCellControl({1, 0}, list);
class EkSplitter : public EkPanel {
  public:
    explicit EkSplitter(EkControl* parent, EkString id = {}, bool bordered = false);

    // x: columns, y: rows.
    void SetCellCount(EkPoint count);
    EkPoint GetCellCount() const { return {columns.GetCount(), rows.GetCount()}; }
    // The control is a child of the splitter; null leaves the cell empty. Its layout ratio says how large its
    // column and row are beside the others.
    void SetCellControl(EkPoint cell, EkControl* control);

    void LoadFromXML(const EkXMLItem& element) override;
    EkPoint GetContentSize() override;
    int GetPlasticFlags() override;
    void Arrange() override;
    void Paint(EkDrawer& drawer) override;
    bool OnSystemEvent(const EkSystemEvent& event) override;
    EkStdCursor GetCursorAt(EkPoint point, const EkCursor*& custom) override;
    bool StoreState(EkXMLItem& element) override;
    void LoadState(const EkXMLItem& element) override;
    void StoreHelp(EkXMLItem& element) const override;
    bool HasTypeHelp() const override { return true; }

  private:
    // A column or a row.
    struct Part {
        double size = 100; // a weight until the first arrangement, then pixels
        int minimum = 1;
    };
    using Parts = EkList<Part>;
    // Between a part and the next one.
    struct Bar {
        int index = -1; // of the part before it; -1: none
        int offset = 0; // from its start to the point
    };
    EkControlPointer& GetCell(int column, int row) {
        return cells[size_t(row * columns.GetCount() + column)];
    }
    int GetBarSize(bool betweenColumns) const;
    void UpdateMinima();
    static void Distribute(int length, Parts& parts);
    static Bar FindBar(const Parts& parts, int barSize, int position);
    static void MoveBar(Parts& parts, int barSize, const Bar& bar, int position);
    void HitTest(EkPoint point, Bar& column, Bar& row) const;
    void StopDragging();

    EkList<EkControlPointer> cells; // row by row
    Parts columns, rows;
    Bar draggedColumn, draggedRow;
};
