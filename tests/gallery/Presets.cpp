/*
 * Shows one number whose presets are offered in the captions of three panels. A Level connects the
 * slider with a preset manager and is attached to the window, which owns it.
 */
#include "GalleryPage.h"
#include "controls/EkTracker.h"
#include "presets/EkPresetManager.h"
#include "values/EkUnitValues.h"

namespace {

// A number with presets, in the three ways that captions offer them.
struct Level : EkObject, PresetOwner {
    // Slider and manager are initialised before this body runs, so the buttons can be added at
    // once. All three panels share one manager.
    explicit Level(EkWindow& window) : slider(Find<EkTracker>(window, u"level")) {
        manager.AddPresetButtons(Find<EkControl>(window, u"full"));
        manager.AddRandomButton(Find<EkControl>(window, u"full"));
        manager.AddPresetButtons(Find<EkControl>(window, u"menu"), true, true);
        manager.AddPresetButtons(Find<EkControl>(window, u"icon"), false);
    }
    void SavePreset(EkXMLItem& preset) override {
        // Stores the normalized value. LoadPreset reads the same attribute on the same scale, so
        // both have to change together.
        preset.SetAttributeReal(u"level", slider.GetValue()->GetNormalized());
    }
    void LoadPreset(EkXMLItem& preset) override {
        slider.GetValue()->SetNormalized(TextToReal(preset.GetRequiredAttribute(u"level")));
        // The value was set behind the back of the slider, which therefore has to be brought up to
        // date.
        slider.Actualise();
    }

    EkTracker& slider;
    EkPresetManager manager{*this, u"Level"};
};

} // namespace

static const GalleryPage
    presets("presets", R"(
<window><vertical>
 <panel id="full" caption="With a window" captiontype="normal" minclientsizex="400"><vertical>
  <tracker id="level"><value type="percents"/></tracker>
 </vertical></panel>
 <panel id="menu" caption="With a menu" captiontype="normal" minclientsizey="20"/>
 <panel id="icon" caption="Without a text" captiontype="normal" minclientsizey="20"/>
</vertical></window>)",
            [](EkWindow& window) {
                constexpr uint32_t tag = 1;
                // Level is needed for as long as the buttons are, beyond this function, so the
                // window takes ownership of it.
                window.attachments.Insert(tag, {EkTypedReference::Owned, new Level(window)});
            });
