/*
 * Tests the editor of a signal generator together with the windows that it opens. The fixture lets
 * the editor work directly on a generator and writes a short string of the edits it reports, by
 * which number they concern and whether they begin, change or end. Controls are found by id at any
 * depth. With SHOW_WINDOWS set to a folder, pictures of the windows are saved there on the way.
 */
#include "graphs/generator/EkSignalGeneratorEditor.h"

#include "GraphTest.h"
#include "controls/EkButton.h"
#include "controls/EkTracker.h"

namespace {

// Searches depth first, each child before its own children, and returns the first match. Callers
// use the result at once, so an id that does not exist ends in a null pointer.
EkControl* Find(EkControl& parent, std::u16string_view id) {
    for (EkControl* const child : parent.GetChildren()) {
        if (child->GetId() == id) return child;
        if (EkControl* const found = Find(*child, id)) return found;
    }
    return nullptr;
}

EkWindow& GetTopWindow() { return *EkWindows::Get().GetWindows().back(); }

void SavePicture(EkWindow& window, const char* name) {
    const char* const folder = std::getenv("SHOW_WINDOWS");
    if (!folder) return;
    EkBitmap picture;
    EkWindows::Get().CopyWindowBitmap(window, picture);
    picture.SavePNGFile(EkString::FromUTF8(std::string(folder) + "/" + name + ".png"));
}

struct GeneratorTest : GraphTest {
    GeneratorTest() {
        window.SetClientControl(&shapes);
        window.autoDetectMinimalSize = true;
        shapes.OnModelEdit.AddHandler(listener, [this](EkOnItemParams<GeneratorEdit>& edit) {
            const auto& settings = generator.settings;
            // An edit names its number by address, so comparing pointers tells which setting it
            // is. The state then picks one character of the three: a drag of the shape gives "(",
            // an "s" for each change and ")".
            const char* const names = edit.item.number == &settings.shapePosition ? "(s)"
                                      : edit.item.number == &settings.slope       ? "<l>"
                                                                                  : "[*]";
            heard += names[edit.item.state == GeneratorEdit::Begins    ? 0
                           : edit.item.state == GeneratorEdit::Changes ? 1
                                                                       : 2];
        });
        Show({600, 400});
    }

    // The generator is a member and would be gone before the window of the base class deletes the
    // editor.
    ~GeneratorTest() override { window.DeleteChildren(); } // before what they show

    EkSignalGenerator generator;
    EkSignalGeneratorEditor& shapes = *new EkSignalGeneratorEditor(&window, u"generator", &generator);
    std::string heard;
};

} // namespace

TEST_F(GeneratorTest, TheHostHearsOfEachNumber) {
    auto& shape = static_cast<EkTracker&>(*Find(shapes, u"Shape"));
    const EkPoint corner = window.position + shape.windowPosition;
    SavePicture(window, "generator");
    user.MoveTo(corner + EkPoint{20, 8});
    user.Press(WindowInput::Left);
    user.MoveTo(corner + EkPoint{40, 8});
    Release();
    // Both the press and the move change the value, hence two changes within one edit.
    EXPECT_EQ(heard, "(ss)");
    EXPECT_NE(generator.settings.shapePosition, 5);

    static_cast<EkButton&>(*Find(shapes, u"Generator")).Click({});
    user.Pass(10);
    SavePicture(GetTopWindow(), "harmonics");
    heard.clear();
    const auto before = generator.settings.magnitudes;
    static_cast<EkTracker&>(*Find(GetTopWindow(), u"Slope")).SetNormalizedValue(0.9);
    user.Pass(10);
    // Set by code, not by a drag, the slope reports a change without begin or end. It alters many
    // magnitudes but is heard once.
    EXPECT_EQ(heard, "l");
    EXPECT_NE(generator.settings.magnitudes, before);
}

TEST_F(GeneratorTest, ATriangleStaysOneAsHarmonics) {
    generator.settings.shapePosition = 1;
    generator.settings.harmonicCount = 256;
    // The settings were written behind the editor's back, so it has to catch up before the wave is
    // read.
    shapes.Actualise();
    const auto before = generator.GetWave().values;
    EkButton* convert = nullptr;
    for (EkControl* const child : shapes.GetChildren())
        if (child->GetHelp().FindNoCase(u"converts") >= 0) convert = static_cast<EkButton*>(child);
    convert->Click({});
    user.Pass(10);
    EXPECT_EQ(generator.settings.mode, EkSignalGeneratorMode::Harmonics);
    EXPECT_FALSE(convert->IsEnabled());
    // The harmonics of a triangle fall with the square of their number. For one of height 1, those
    // above 256 add up to about 0.0016, which stays below the limit.
    for (size_t i = 0; i < before.size(); ++i)
        ASSERT_NEAR(generator.GetWave().values[i], before[i], 0.003) << i;
}

TEST_F(GeneratorTest, ItsWindowsEditItInPlace) {
    static_cast<EkButton&>(*Find(shapes, u"Advanced")).Click({});
    user.Pass(10);
    EkWindow& advanced = GetTopWindow();
    EXPECT_EQ(advanced.GetId(), u"AdvancedShapeEditor");
    SavePicture(advanced, "advanced");
    static_cast<EkTracker&>(*Find(advanced, u"3")).SetNormalizedValue(1);
    user.Pass(10);
    // The id of a tracker is not its index: "3" belongs to the second amount.
    EXPECT_EQ(generator.settings.harmonicAmounts[1], 1);
    EXPECT_FALSE(Find(advanced, u"Depth")->IsEnabledInTree()) << "there is no sample";

    user.MoveTo(window.position + Find(shapes, u"Viewer")->windowPosition + EkPoint{50, 50});
    // The advanced window is still open, so the main one has to come to the front before the
    // press.
    window.Activate();
    user.Press(WindowInput::Right);
    Release(WindowInput::Right);
    SavePicture(GetTopWindow(), "types");
}
