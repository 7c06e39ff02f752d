/*
 * Feeds damaged files to the textured style and then uses it, to show that they are either refused
 * or leave a style that still paints. Damaged definitions may be refused, but a damaged
 * configuration must not keep a style from being made. Each round damages the good text afresh, so
 * the damage doesn't pile up.
 */
#include "gui/ControlLook.h"
#include "gui/EkPanel.h"
#include "gui/EkWindow.h"
#include "io/EkFile.h"
#include "io/EkMemoryStream.h"
#include "io/EkResourceSet.h"
#include "styles/EkTexturedStyle.h"
#include "support/Folders.h"
#include "support/HostileTrial.h"
#include "support/Mutations.h"
#include "support/StubWindowSystem.h"

namespace {

struct Sample : EkControl {
    explicit Sample(EkControl& parent) : EkControl(&parent) { size = {150, 44}; }
    PaintedValues GetPaintedValues() const override {
        return {.from = 0.2, .to = 0.7, .hasValueButton = true, .thumbStart = 8, .thumbEnd = 39};
    }
};

struct HostileStyles : testing::Test {
    HostileStyles() {
        bundle.LoadFromFile(EkFile::FromNative(BUILD_FOLDER "/resources.ekrf"));
        definition.Load(bundle.GetResource(u"ekstyle").GetStream());
    }
    static void TearDownTestSuite() { EkWindows::Get().Close(); }

    // All kinds of controls, and a window that is laid out.
    static void Use(EkTexturedStyle& style) {
        // Lives only in here, so this window no longer uses the style when the next round loads
        // into it.
        EkWindow window(nullptr, {}, u"Title");
        window.SetStyle(&style);
        window.SetCaption(u"Title", EkCaptionType::Normal);
        auto* const panel = new EkPanel(&window, u"panel");
        window.SetClientControl(panel);
        panel->SetCaption(u"Panel", EkCaptionType::Small);
        window.Show();
        EkWindows::Get().Pump();
        Sample sample(window);
        EkBitmap picture(150, 44);
        for (int type = 0; type <= int(EkControlType::MenuBar); ++type) {
            sample.SetControlType(EkControlType(type));
            ControlLook look(sample);
            EkDrawer drawer(picture, &look);
            style.PaintControl(sample, drawer);
        }
    }

    StubWindowSystem& user = StubWindowSystem::Open();
    EkResourceSet bundle, definition;
    Mutations mutations{1};
};

} // namespace

TEST_F(HostileStyles, Definitions) {
    // One style for all rounds, so each file also meets what the ones before it have left.
    EkTexturedStyle style({&bundle, {}, {}});
    const std::string manifest = definition.GetManifest().WriteToText();
    EkMemoryStream whole;
    definition.Save(whole);
    const std::span<const uint8_t> bytes = whole.GetBytes();
    const std::string file(bytes.begin(), bytes.end());
    HostileTrial trial;
    for (int i = 0; i < GetMutationCount(20); ++i)
        trial.Try([&] {
            EkMemoryStream stream;
            // Of four rounds, the first damages the bytes of the whole file. The others damage
            // only the manifest, round 1 its bytes, rounds 2 and 3 its document, and save it into
            // a well-formed file, so the damage gets past the reading of the container.
            if (i % 4 == 0) {
                const std::string damaged = mutations.DamageBytes(file);
                stream.Write(damaged.data(), int64_t(damaged.size()));
            } else {
                definition.GetManifest().LoadFromText(i % 4 == 1 ? mutations.DamageBytes(manifest)
                                                                 : mutations.DamageDocument(manifest));
                definition.Save(stream);
            }
            stream.Seek(0);
            style.LoadResources(stream);
            Use(style);
        });
    // If all were taken or all refused, the damage would be too slight or too coarse to test much.
    EXPECT_GT(trial.taken, 0);
    EXPECT_GT(trial.refused, 0);
}

TEST_F(HostileStyles, Configurations) {
    const TemporaryFolder folder;
    const std::string path = (folder.path() / "Style.cfg").string();
    EkXMLItem configuration(u"StyleConfiguration");
    EkTexturedStyle({&bundle, {}, {}}).StoreConfiguration(configuration);
    const std::string good = configuration.WriteToText();
    HostileTrial trial;
    for (int i = 0; i < GetMutationCount(10); ++i) {
        WriteFile(path, i % 2 ? mutations.DamageBytes(good) : mutations.DamageDocument(good));
        // A new style each time, because the configuration is read when it is made. None may be
        // refused here.
        EXPECT_TRUE(trial.Try([&] {
            EkTexturedStyle style({&bundle, {}, {EkFile::FromNative(folder.path().string())}},
                                  EkFile::FromNative(path));
            Use(style);
        })) << "number "
            << i;
    }
}
