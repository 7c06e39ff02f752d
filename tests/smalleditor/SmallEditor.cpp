// The plug-in with an editor of three fields, each for one thing that the tests of embedding look at:
//
//     keyboard  shows the last character as a colour
//     bar       the first parameter, blue up to where it stands; a press sets it
//     taller    a press asks for 50 more pixels of height

#include "editor/PluginPresets.h"
#include "foundation/EkException.h"
#include "graphics/EkDrawer.h"
#include "gui/EkLayoutSide.h"
#include "gui/PlainStyle.h"
#include "host/CreateProductPlugin.h"

extern "C" [[gnu::visibility("default")]] int CountCaughtExceptions() { return TakeCaughtExceptionCount(); }

namespace {

class Field : public EkControl {
  public:
    Field(EkControl& parent, EkString id, EkAudioPlugin& plugin)
        : EkControl(&parent, std::move(id)), plugin(plugin) {
        minimalClientSize = {298, 38};
    }

  protected:
    void Fill(EkDrawer& drawer, int width, EkColor color) {
        drawer.FillRectangle({0, 0, width - 1, size.y - 1}, color, EkColorOp::Copy);
    }
    EkAudioPlugin& plugin;
};

struct Bar : Field {
    using Field::Field;
    bool OnSystemEvent(const EkSystemEvent& event) override {
        if (event.type != EkSystemEvent::LeftButtonDown) return Field::OnSystemEvent(event);
        const double position = double(event.position.x - windowPosition.x) / size.x;
        plugin.SetParameter(0, position);
        plugin.SendAutomation(0, position);
        return true;
    }
    void Paint(EkDrawer& drawer) override {
        Fill(drawer, size.x, 0xFF102030);
        Fill(drawer, int(plugin.GetParameter(0) * size.x), 0xFF3060C0);
    }
};

struct Taller : Field {
    Taller(EkControl& parent, EkAudioPlugin& plugin) : Field(parent, u"taller", plugin) {
        OnClick.AddHandler(*this, [this] {
            const EkPoint now = GetRoot().GetShownSize();
            this->plugin.ChangeEditorSize({now.x, now.y + 50});
        });
    }
    void Paint(EkDrawer& drawer) override { Fill(drawer, size.x, 0xFFC06030); }
};

struct Keyboard : Field {
    using Field::Field;
    bool OnSystemEvent(const EkSystemEvent& event) override {
        if (event.type != EkSystemEvent::Character || event.character == ' ') return false;
        last = event.character;
        Invalidate();
        return true;
    }
    void Paint(EkDrawer& drawer) override { Fill(drawer, size.x, 0xFF000000 | last); }
    char16_t last = 0;
};

class SmallEditor final : public EkEditor {
  public:
    explicit SmallEditor(EkAudioPlugin& plugin) : EkEditor(plugin, u"SmallEditor"), plugin(plugin) {
        static PlainStyle plain; // the tests know where its controls lie
        SetStyle(&plain);
        SetCaptionType(EkCaptionType::None);
    }
    void CreateContents() override {
        EkLayout* const column = new EkLayoutVertical(this);
        column->AddControl(*new Keyboard(*this, u"keyboard", plugin)); // the first one has the keys
        column->AddControl(*(bar = new Bar(*this, u"bar", plugin)));
        column->AddControl(*new Taller(*this, plugin));
    }
    void Changed(EditorChange, int) override { bar->Invalidate(); }

  private:
    EkAudioPlugin& plugin;
    EkControl* bar = nullptr;
};

} // namespace

std::unique_ptr<EditorHolder> CreateProductEditor(EkAudioPlugin& plugin) {
    auto presets = std::make_shared<PluginPresets>(dynamic_cast<EkHarvonelAudioEffectPlugin&>(plugin));
    return std::make_unique<EditorHolder>(
        [&plugin, presets] { return std::make_unique<SmallEditor>(plugin); });
}
