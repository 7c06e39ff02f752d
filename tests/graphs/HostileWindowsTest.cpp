/*
 * Builds windows from damaged texts and shows them with the pointer over their controls.
 * Definitions spoils the XML a window is made of, while States keeps that XML good and spoils the
 * file in which the window's state is kept. Both damage the good text afresh in each round, so
 * damage does not pile up. Two environment variables help with a failure: DEF names a file that
 * replaces the built-in definition, and LAST names one that receives the text about to be tried.
 */
#include "controls/RegisterControls.h"
#include "graphs/RegisterGraphs.h"
#include "gui/EkWindow.h"
#include "gui/EkXmlLoaderRegistry.h"
#include "io/EkFile.h"
#include "io/EkXMLItem.h"
#include "support/Folders.h"
#include "support/HostileTrial.h"
#include "support/Mutations.h"
#include "support/StubWindowSystem.h"

namespace {

// One of each kind, with all that can be said about it.
const std::string definition = std::getenv("DEF") ? ReadFile(std::getenv("DEF")) : R"(<window sizex="300" sizey="200"><grid columns="4" space="3">
<panel caption="Panel" collapsed="0" posx="1" posy="2" sizex="100" sizey="50" minclientsizex="40" minclientsizey="30" layoutratiox="1" layoutratioy="1" layoutborderx="2" layoutbordery="2"><vertical layoutspace="2" deflayoutborderx="1" deflayoutbordery="1"><static text="Text" borderx="2" bordery="2" spacebetweentextandbitmap="3"/><button text="Button" switched="1"/></vertical></panel>
<control hspan="2" vspan="1" posx="5" posy="6"/><multilinestatic text="Several words in several lines"/>
<checkbox text="Check" check="1"/><comboedit text="Combo"/><edit text="Edit" maxlength="20" cursorpos="2"/>
<multilineedit text="Lines"/><repeaterbutton text="+"/>
<tabset selected="1"><items><item text="One" size="40"/><item text="Two" size="50"/></items></tabset>
<splitter columns="2" rows="2" background="1"><panel/><panel/></splitter>
<zoomer vertical="0" mmin="0" mmax="10" minpagesize="1" pagesize="5" position="2"/>
<progressbar mmin="0" mmax="10" value="3"/><scrollbar vertical="0" mmin="0" mmax="100" pagesize="10" increase="1" position="5"/>
<tracker/><rotator/><knob/><switcher/>
<listbox itemheight="20" columncount="2" columnwidth="50" minvisiblerows="3" selected="1"><items><item text="a" check="1"/><item text="b"/></items></listbox>
<treecontrol itemheight="20" minvisiblerows="3" showroot="1"><items><item text="a" open="1"><item text="b"/></item></items></treecontrol>
<grapheditor/><coloreditor/><colorselectbutton/><vector2deditor/><signalgeneratoreditor/>
</grid><overlay><panel/><panel/></overlay><occupyborder x1="2" y1="2" x2="2"/><corner><button text="c" target="corner0"/></corner><left><button text="l"/></left><menubar/></window>)";

struct HostileWindows : testing::Test {
    static void SetUpTestSuite() {
        // The registrations are made once for the suite, before a test loads a definition, and are
        // cleared after the last one.
        RegisterGuiControls();
        RegisterControls();
        RegisterGraphs();
    }
    static void TearDownTestSuite() {
        EkWindows::Get().Close();
        EkXmlLoaderRegistry::Clear();
    }
    // The pointer goes 100 pixels into the window, so that handling of the mouse meets the damaged
    // layout too, not only painting.
    void Show(EkWindow& window) {
        window.Show();
        user.Pass(20);
        user.MoveTo(window.position + EkPoint{100, 100});
        user.Pass(20);
    }
    StubWindowSystem& user = StubWindowSystem::Open();
    Mutations mutations{1};
};

} // namespace

TEST_F(HostileWindows, Definitions) {
    HostileTrial trial;
    for (int i = 0; i < GetMutationCount(50); ++i) {
        // Number 0 is the intact definition, which gives one round with nothing spoiled. After it
        // 1, 2 and 3 are damaged as documents, 4 as bytes, and so on.
        const std::string damaged = i == 0 ? definition : i % 4 ? mutations.DamageDocument(definition) : mutations.DamageBytes(definition);
        EkXMLItem element;
        try {
            element.LoadFromText(damaged);
        } catch (const EkException&) {
            continue;
        }
        const char* last = std::getenv("LAST");
        // Written before the trial: if the process dies in it, the file still holds the text that
        // did it.
        if (last) WriteFile(last, damaged);
        const clock_t start = clock();
        trial.Try([&] {
            EkWindow window(nullptr, {}, u"Window");
            window.LoadFromXML(element);
            Show(window);
        });
        // With LAST set, a round that took more than a quarter of a second by clock() is kept in a
        // file of its own; with LAST=slow, round 7 goes to slow7.
        if (last && clock() - start > CLOCKS_PER_SEC / 4) { WriteFile(std::string(last) + std::to_string(i), damaged); printf("%d: %.2f s\n", i, double(clock() - start) / CLOCKS_PER_SEC); }
    }
    EXPECT_GT(trial.taken, 0);
}

TEST_F(HostileWindows, States) {
    EkXMLItem element;
    element.LoadFromText(definition);
    const TemporaryFolder folder;
    EkWindows::Get().stateFolder = EkString::FromUTF8(folder.path().string());
    // The file is named after the id that open gives its window, "Window"; the two have to agree.
    const std::string path = (folder.path() / "Window.winstate").string();
    const auto open = [&] {
        EkWindow window(nullptr, u"Window", u"Window");
        window.LoadFromXML(element);
        Show(window);
        window.Hide();
    };
    // The first run finds an empty folder and leaves the state file behind, which is then read as
    // the good text.
    open();
    const std::string good = ReadFile(path);
    HostileTrial trial;
    for (int i = 0; i < GetMutationCount(50); ++i) {
        const std::string damaged = i % 4 ? mutations.DamageDocument(good) : mutations.DamageBytes(good);
        // Replaces what the previous round's window left there.
        WriteFile(path, damaged);
        const char* last = std::getenv("LAST");
        if (last) WriteFile(last, damaged);
        const clock_t start = clock();
        // Stricter than Definitions, which ignores the result: here Try has to return true in each
        // round.
        EXPECT_TRUE(trial.Try(open)) << "number " << i;
        if (last && clock() - start > CLOCKS_PER_SEC / 4) { WriteFile(std::string(last) + std::to_string(i), damaged); printf("%d: %.2f s\n", i, double(clock() - start) / CLOCKS_PER_SEC); }
    }
    // EkWindows::Get() outlives this test but the folder is local to it, so the path must not stay
    // behind.
    EkWindows::Get().stateFolder.Clear();
}
