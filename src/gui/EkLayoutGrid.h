#pragma once

#include "gui/EkLayout.h"

#include <array>

// A table that is filled row by row. Columns are as wide as their widest control, those with a layout ratio
// share what is left, and controls may span several cells. Rows come from the top of the area.
class EkLayoutGrid : public EkLayout {
  public:
    static constexpr int largestColumnCount = 32;

    EkLayoutGrid(EkControl* owner, int columnCount = 1, int rowCount = 0);

    int GetRowCount() const { return int(rows.size()); }
    // Controls in columns that go away leave the layout.
    void SetColumnCount(int count);
    // Controls in rows that go away stay where they are, but in no cell.
    void SetRowCount(int count);
    // Puts the next control at the start of a new row.
    void AddRow();
    // Leaves cells empty.
    void SkipCells(int count);
    void SetColumnSpan(EkControl& item, int span, bool skipCells);
    // In place of the control that is there.
    void SetCell(int column, int row, EkControl& item);

    void LoadFromXML(const EkXMLItem& element) override;
    void LoadControlXML(EkControl& item, const EkXMLItem& element) override;
    void AddControl(EkControl& item) override;
    void RemoveControl(EkControl& item) override;
    EkRect Arrange(EkControl& owner, const EkRect& area) override;
    void Measure(EkControl& owner, Needs& needs, SizeComputer sizeOf) override;
    int GetPlasticFlags() override;

    // Rows share the height of the area by the largest layout ratio of their controls.
    bool verticalFill = false;
    // Every so many columns belong together: a fixed one among them makes the others as wide as the widest.
    // 0 for none.
    int columnGroupPeriod = 0;

  private:
    struct Row {
        std::array<EkControl*, largestColumnCount> cells{};
        int height = 0, ratio = 0;
        bool isPlastic = false; // nothing in it has a height of its own
    };
    struct Column {
        int width = 0, ratio = 0;
    };
    using Columns = std::array<Column, largestColumnCount>; // those beyond the count are empty

    void MeasureRows(SizeComputer sizeOf);
    void FillHeight(int height);
    Columns ComputeColumns(int available);
    void WidenForSpans(Columns& columns, bool isArranging, SizeComputer sizeOf);
    void EqualizeGroups(Columns& columns) const;
    void MeasurePlasticRows(const Columns& columns);
    int GetColumnSpan(const EkControl& item, int column) const;
    int GetRowSpan(const EkControl& item, size_t row) const;
    int GetSpannedWidth(const Columns& columns, const EkControl& item, int first) const;
    static int GetCellWidth(EkControl& item, const Row& row, SizeComputer sizeOf);

    std::vector<Row> rows;
    int columnCount;
    int fillRow = 0, fillColumn = 0; // where the next control goes
};
