/*
 * Gives the plug-in two shipped sounds and tests the simple face the editor then shows: the way to
 * the full editor and back, and the controls that come with each sound's macros.
 */
#include "LimiterEditor.h"

namespace {

// The maker has shipped two sounds: one with a macro that is a switch, one without macros.
struct SimpleFaceTest : LimiterEditor {
    SimpleFaceTest() {
        MacroSettings kick;
        kick.name = u"Kick";
        kick.mode = EkMultiParameterMode::Switch;
        kick.value = 0;
        kick.links[0].enabled = true;
        host.plugin.macros[0].Load(kick);
        AddSound(u"a<b");
        // The plug-in's present settings become the sound, so the macro is emptied before the
        // second one is added.
        host.plugin.macros[0].Load({});
        AddSound(u"Second");
        // The plug-in still holds the second sound's settings here. The editor is rebuilt after
        // this, because it was made before there were sounds.
        host.plugin.LoadActivePreset();
        holder.Rebuild();
        holder.Prepare({});
        user.Pass(100);
    }
    void AddSound(std::u16string_view name) {
        EkXMLItem settings(u"settings"), digits;
        host.plugin.SaveSettings(settings);
        digits.SetXMLValue(settings, false);
        host.plugin.activePresets.entries.Add({EkString(name), digits.GetText()});
    }
    EkControl& GetFace(std::u16string_view id) { return Get(*editor, id); }
};

} // namespace

TEST_F(SimpleFaceTest, EditLeadsToTheFullEditorAndBack) {
    EXPECT_TRUE(GetFace(u"ActivePresets").IsShown());
    Click(Get(GetFace(u"ActivePresets"), u"Edit"));
    EXPECT_FALSE(GetFace(u"ActivePresets").IsShown());
    EXPECT_TRUE(GetFace(u"ActivePresetsEditor").IsShown());
    ClickCaption(*editor, u"EditButton");
    EXPECT_TRUE(GetFace(u"ActivePresets").IsShown());
}

TEST_F(SimpleFaceTest, SwitchesFollowTheHostAndSoundsBringTheirOwn) {
    auto& kick = Get<EkButton>(GetFace(u"Editors"), u"Kick");
    EkMultiParameter& macro = host.plugin.macros[0];
    Click(kick);
    EXPECT_TRUE(kick.IsSwitched());
    EXPECT_EQ(macro.value.GetValue(), 1);
    // The host turns the macro off, and the button has to follow without a click.
    host.plugin.SetParameter(host.plugin.FindParameter(macro.value), 0);
    user.Pass(50);
    EXPECT_FALSE(kick.IsSwitched());

    host.plugin.activePreset = 1;
    host.plugin.LoadActivePreset();
    user.Pass(50);
    user.Pass(50);
    const EkControl& none = Get(GetFace(u"Editors"), u"NoEditor");
    EXPECT_TRUE(none.IsShown());
    // The notice must also have room, since a control can count as shown with hardly any size.
    EXPECT_GT(none.size.x, 100);
    EXPECT_GT(none.size.y, 50);
}
