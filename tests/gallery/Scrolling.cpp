/*
 * Shows tab sets, splitters, zoomers with axes, and content larger than the control that scrolls
 * it. Definitions hold what can be written there, and the fill functions add tabs with pages or
 * checks, axes with renderers and the children of the scroller. Controls made in code get their
 * parent in the constructor and are then added to a layout, which places them.
 */
#include "GalleryPage.h"
#include "controls/EkScroller.h"
#include "controls/EkStaticAxis.h"
#include "controls/EkTabSet.h"
#include "controls/EkViewer.h"
#include "controls/EkZoomer.h"
#include "gui/EkLayoutSide.h"

#include <cmath>

namespace {

// Keeps the text of a tab on a single line, in the middle.
EkContentDataRef MakeText(const EkString& text) {
    return EkContentDataRef::ConstructText(text, EkDrawer::TextMiddle | EkDrawer::SingleLine);
}

} // namespace

static const GalleryPage tabs("tabs", R"(
<window>
 <vertical>
  <tabset id="fitting" fitallbuttons="1">
   <items><item text="Dynamics"/><item text="Filters"/><item text="Routing of channels"/></items>
  </tabset>
  <tabset id="pages"/>
  <container minclientsizex="340" minclientsizey="60">
   <overlay><button id="first" text="First page"/><button id="second" text="Second page"/></overlay>
  </container>
  <tabset id="flat" controltype="control" fitallbuttons="1">
   <items><item text="Flat"/><item text="Selected"/><item text="Tabs"/></items>
  </tabset>
  <tabset id="checks" fitallbuttons="1"/>
  <tabset id="scrolling" minclientsizex="100">
   <items><item text="Band 1"/><item text="Band 2"/><item text="Band 3"/><item text="Band 4"/><item text="Band 5"/>
    <item text="Band 6"/><item text="Master"/><item text="Everything else"/></items>
  </tabset>
 </vertical>
</window>)",
                              [](EkWindow& window) {
                                  auto& pages = Find<EkTabSet>(window, u"pages");
                                  // These tabs are added in code because each of them is linked to
                                  // a control. The two buttons share the overlay in the container,
                                  // so they occupy the same place.
                                  pages.AddTab(MakeText(u"First"), &FindControl(window, u"first"));
                                  pages.AddTab(MakeText(u"Second"), &FindControl(window, u"second"));
                                  // Comes after both tabs have been added. Positions count from
                                  // zero, so 1 is the second tab.
                                  pages.SetSelected(1);
                                  Find<EkTabSet>(window, u"flat").SetSelected(1);
                                  auto& checks = Find<EkTabSet>(window, u"checks");
                                  // Static because the tabs get pointers to these flags and use
                                  // them after this function has returned. A changed flag keeps
                                  // its state for the next window.
                                  static bool isOn = true, isOff = false;
                                  checks.AddTab(MakeText(u"Enabled")).check = &isOn;
                                  checks.AddTab(MakeText(u"Disabled")).check = &isOff;
                                  // Selects "Band 4", which is not among the first tabs, in a tab
                                  // set that needs just 100 in width for eight of them.
                                  Find<EkTabSet>(window, u"scrolling").SetSelected(3);
                              });

static const GalleryPage splitters("splitters", R"(
<window>
 <vertical>
  <splitter columns="3" rows="2">
   <panel caption="A" minclientsizex="60" minclientsizey="30"/><panel caption="B" layoutratiox="200"/><panel caption="C"/>
   <panel caption="D"/><panel caption="E" layoutratiox="200"/><panel caption="F"/>
  </splitter>
 </vertical>
</window>)",
                                   [](EkWindow& window) {
                                       // Larger than the panels ask for, as only A has a minimum,
                                       // 60 by 30. The space left over shows how the middle
                                       // column, with its ratio of 200, is treated.
                                       window.minimalClientSize = {420, 240};
                                   });

static const GalleryPage zoomers("zoomers", R"(
<window>
 <vertical>
  <zoomer vertical="0" minclientsizex="400"/>
  <zoomer id="zoomed" vertical="0" position="0.25" pagesize="0.5"/>
  <zoomer vertical="0" enabled="0"/>
  <container id="axes"/>
 </vertical>
</window>)",
                                 [](EkWindow& window) {
                                     // The renderers are static since the axes get pointers to
                                     // them and don't own them.
                                     static EkAxisRendererFrequencyLog frequencies(std::log10(20),
                                                                                   std::log10(20000));
                                     static EkAxisRendererVolumedB levels;
                                     static EkAxisRendererPercents percents(-100, 100, 20);
                                     EkControl& axes = FindControl(window, u"axes");
                                     axes.layoutRatio = {100, 100};
                                     // Two layouts share the container: one for the upright scales
                                     // at the left, the other for the horizontal scales in the
                                     // remaining space.
                                     auto* const left = new EkLayoutLeft(&axes);
                                     auto* const column = new EkLayoutVertical(&axes);
                                     // The same levels twice, once for each value of isBehind, so
                                     // both variants stand side by side.
                                     for (const bool isBehind : {false, true}) {
                                         auto* const scale = new EkStaticAxis(&axes, {}, &levels);
                                         scale->isBehind = isBehind;
                                         scale->minimalClientSize = {60, 200};
                                         // No share of spare width but all of the height, so the
                                         // scale stays 60 wide. The horizontal scales below have
                                         // it the other way round.
                                         scale->layoutRatio = {0, 100};
                                         left->AddControl(*scale);
                                     }
                                     // The type of the list is written out because pointers to two
                                     // different renderer classes would not be deduced as one.
                                     for (EkAxisRenderer* const renderer :
                                          std::initializer_list<EkAxisRenderer*>{&frequencies, &percents}) {
                                         auto* const scale = new EkStaticAxis(&axes, {}, renderer);
                                         // False for the frequencies and true for the percents, so
                                         // both variants appear here too without a second loop.
                                         scale->isBehind = renderer == &percents;
                                         scale->minimalClientSize = {400, 24};
                                         scale->layoutRatio = {100, 0};
                                         column->AddControl(*scale);
                                     }
                                 });

static const GalleryPage scrollers("scrollers", "<window><vertical/></window>", [](EkWindow& window) {
    auto* const scroller = new EkScroller(&window, u"scroller");
    // Smaller than its contents in both directions: the panels are 400 wide, and seven of them at
    // 30 need at least 210 in height.
    scroller->minimalClientSize = {240, 120};
    // Layout and panels belong to the container within the scroller, not to the scroller itself,
    // as it is the container that moves.
    auto* const column = new EkLayoutVertical(scroller->GetContainer());
    for (const char16_t* const text : {u"One", u"Two", u"Three", u"Four", u"Five", u"Six", u"Seven"}) {
        auto* const panel = new EkPanel(scroller->GetContainer());
        panel->SetCaption(EkString(std::u16string_view(text)), EkCaptionType::Normal);
        panel->minimalClientSize = {400, 30};
        column->AddControl(*panel);
    }
    EkString text;
    // Fifty-nine sentences, far more than fit into 240 by 120.
    for (int i = 1; i < 60; ++i)
        text.Append(EkString(u"Sentence ") + EkString::FromInteger(i) + u" of a long text. ");
    auto* const viewer = new EkViewer(&window, u"viewer", EkContentDataRef::ConstructText(text, 0));
    viewer->minimalClientSize = {240, 120};
    // Named as EkControl pointers, since a scroller and a viewer have no common type that the list
    // could deduce.
    for (EkControl* const control : std::initializer_list<EkControl*>{scroller, viewer})
        window.layouts.back()->AddControl(*control);
});
