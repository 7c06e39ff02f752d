/*
 * Shows the controls that edit a single value: sliders, knobs, rotators, switchers, value buttons,
 * selectors and rows with a caption. Where the definition suffices there is no fill function;
 * otherwise the controls are created in code and take over a value made for them. Most kinds
 * appear enabled and disabled, or with different units, for comparison.
 */
#include "GalleryPage.h"
#include "controls/EkSelector.h"
#include "controls/EkValueButton.h"
#include "controls/ValueRows.h"
#include "gui/EkLayoutSide.h"
#include "values/EkUnitValues.h"
#include "values/EkValueList.h"

// The third slider has a second value and so shows the interval from 0.2 to 0.7. The last one has
// no value at all, to show what an empty slider looks like.
static const GalleryPage sliders("sliders", R"(
<window>
 <grid columns="2">
  <static text="Slider"/><tracker><value type="percents" default="0.4"/></tracker>
  <static text="Disabled"/><tracker enabled="0"><value type="percents" default="0.4"/></tracker>
  <static text="Interval"/>
  <tracker><value type="percents" default="0.2"/><maxvalue type="percents" default="0.7"/></tracker>
  <static text="Nothing"/><tracker/>
 </grid>
</window>)");

static const GalleryPage knobs("knobs", R"(
<window>
 <grid columns="3">
  <knob id="knob"><value type="volume" default="0.5"/></knob>
  <knob id="disabled" enabled="0"><value type="percents" default="1"/></knob>
  <knob id="small" font="small"><value type="frequency" default="8000"/></knob>
  <rotator><value type="percents" default="0"/></rotator>
  <rotator><value type="percents" default="0.5"/></rotator>
  <rotator enabled="0"><value type="percents" default="1"/></rotator>
 </grid>
</window>)");

static const GalleryPage switchers("switchers", R"(
<window>
 <grid columns="3">
  <switcher><value type="int" min="0" max="8" default="3"/></switcher>
  <switcher enabled="0"><value type="int" min="0" max="8" default="3"/></switcher>
  <switcher><value type="percents" default="0.3"/></switcher>
 </grid>
</window>)",
                                   [](EkWindow& window) {
                                       // The last layout of the window is the grid of the
                                       // definition. Its three switchers fill the first row of
                                       // three columns, so the buttons added here form the second
                                       // row.
                                       EkLayout& grid = *window.layouts.back();
                                       // Takes over the value and returns the button, so a caller
                                       // can go on to change what differs from the plain case.
                                       const auto add = [&](EkEditedValue value) -> EkValueButton& {
                                           auto* const button =
                                               new EkValueButton(&window, {}, std::move(value));
                                           grid.AddControl(*button);
                                           return *button;
                                       };
                                       add(std::make_unique<EkValuePercents>(0.3));
                                       add(std::make_unique<EkValuePercents>(0.3)).SetEnabled(false);
                                       // Has a narrow range, 60 to 65, in which single steps by
                                       // clicks can be seen.
                                       add(std::make_unique<EkValueMIDINote>(62, 60, 65)).clicksStep = true;
                                   });

static const GalleryPage selectors("selectors", "<window/>", [](EkWindow& window) {
    auto* const column = new EkLayoutTop(&window);
    // Shared by both selectors and static, so the names are still there when this function has
    // returned.
    static const EkString names[] = {u"Low", u"Middle", u"High"};
    for (const bool gradient : {false, true}) {
        auto* const selector = new EkSelector(&window, {}, std::make_unique<EkValueList>(1, names));
        // One assignment sets both flags: the first selector has neither and the second one has
        // both.
        selector->gradientSelection = selector->alwaysTinted = gradient;
        column->AddControl(*selector);
    }
});

static const GalleryPage valueRows("valuerows", "<window/>", [](EkWindow& window) {
    // Each kind gets the same caption and a value of its own at 0.5, so the rows differ in nothing
    // but their control.
    for (const ValueRow kind : {ValueRow::Tracker, ValueRow::Knob, ValueRow::Button})
        AddValueControl(window, kind, EkContentDataRef::ConstructText(u"Ceiling", 24), u"ceiling",
                        std::make_unique<EkValueVolume>(0.5));
});
