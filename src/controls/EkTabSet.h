#pragma once

#include "gui/EkControlContent.h"
#include "values/EkValueBinding.h"

class EkRepeaterButton;

// A row of tabs, each with a page that is visible only while the tab is selected. Tabs that don't fit scroll,
// unless all share the width. Posts OnChange when the user selects one.
//
//     auto* const tabs = new EkTabSet(&panel, u"tabs");
//     tabs->AddTab(EkContentDataRef::ConstructText(u"Attack", EkDrawer::SingleLine), attackPanel);
class EkTabSet : public EkControl {
  public:
    explicit EkTabSet(EkControl* parent, EkString id = {}, bool fitAll = false);

    struct Tab {
        EkControlPointer page;
        EkContentDataRef content;
        int width = 0;         // of the content, in pixels
        bool* check = nullptr; // a mark in the tab, which the user switches by a click
        EkRect checkRect;      // where it was last drawn
    };
    // Without a width the content says how wide the tab is. The tab lives as long as this control.
    Tab& AddTab(EkContentDataRef content, EkControl* page = nullptr, int width = 0);
    const EkList<std::unique_ptr<Tab>>& GetTabs() const { return tabs; }

    // 0 without tabs. An index beyond the tabs means the nearest one.
    int GetSelected() const;
    void SetSelected(int index, bool notify = false);
    // Shows and changes the owner's number, which outlives this control, or a number of its own.
    void BindSelected(EkValueBinding<int> binding);

    void SetFitAllButtons(bool fits);
    bool equalWidths = true; // when all fit

    EkEvent<EkOnItemParams<int>> OnCheck; // of a tab, when the user has switched its mark

    EkRect GetTabRect(int index);
    EkRect GetTabContentRect(const EkRect& tab);
    int GetTabAt(EkPoint point); // -1: none
    void ScrollToTab(int index);
    void ScrollLeft();
    void ScrollRight();

    void LoadFromXML(const EkXMLItem& element) override;
    EkPoint GetContentSize() override;
    int GetPlasticFlags() override { return fitAll ? 0 : StretchesX | StretchesY; }
    void Arrange() override;
    void Actualise() override;
    void Paint(EkDrawer& drawer) override;
    bool PreviewSystemEvent(EkControl* child, const EkSystemEvent& event) override;
    bool OnSystemEvent(const EkSystemEvent& event) override;
    EkStdCursor GetCursorAt(EkPoint point, const EkCursor*& custom) override;
    bool StoreState(EkXMLItem& element) override;
    void LoadState(const EkXMLItem& element) override;
    void StoreHelp(EkXMLItem& element) const override;
    bool HasTypeHelp() const override { return true; }

  protected:
    virtual void DrawTab(EkDrawer& drawer, int index, const EkRect& content, uint8_t state);

  private:
    struct Edges {
        int left, right, step; // `step`: from one tab to the next, beyond the width of its content
    };
    Edges GetEdges();
    void PaintTab(EkDrawer& drawer, int index);
    void UpdateScrollButtons();
    void ShowScrollButtons();
    void OnPress(EkPoint point);
    void OpenContextMenu();
    void SetHovered(int index);

    EkList<std::unique_ptr<Tab>> tabs;
    EkValueBinding<int> selected = 0;
    bool fitAll = false, isActualising = false;
    int hovered = -1, scrolled = 0; // in pixels
    EkRepeaterButton *leftButton, *rightButton;
};
