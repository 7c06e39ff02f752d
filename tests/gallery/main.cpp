/*
 * Runs gallery pages in one of three ways: shows their windows on a real display, writes them as
 * PNG files plus one sheet, or prints where a control lies. main points the settings folders at a
 * temporary one, reads the options and saves the scaling factor before it creates the module, then
 * picks the way. The two ways that need no display install a stub window system before they make a
 * window. Rows hands out places both for windows on the screen and for pictures on the sheet.
 */
#include "GalleryPage.h"
#include "foundation/EkException.h"
#include "gui/EkWindows.h"
#include "host/EkModule.h"
#include "host/ModuleHandle.h"
#include "io/EkFile.h"
#include "io/EkXMLItem.h"
#include "support/Folders.h"
#include "support/StubWindowSystem.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <sstream>

namespace {

constexpr const char* usage =
    "gallery [-f factor] [page...]             shows all kinds of controls and the plug-in's windows, or "
    "some pages\n"
    "gallery -o folder [-f factor] [page...]   writes them there as pictures, and all in sheet.png; needs no "
    "display\n"
    "gallery -w id/id page                     says where a control lies: left, top, width, height\n";

struct Options {
    std::string folder, wanted;
    double factor = 1;
    std::vector<const GalleryPage*> pages;
};

// An option counts only when a word follows it, and ++i consumes that word. The others are
// compared with the page names, and those that match none are passed over. Pages keep the order of
// the words, and one that is named twice is listed twice.
Options Read(int count, char** words) {
    Options options;
    for (int i = 1; i < count; ++i) {
        const bool hasNext = i + 1 < count;
        if (!std::strcmp(words[i], "-o") && hasNext)
            options.folder = words[++i];
        else if (!std::strcmp(words[i], "-w") && hasNext)
            options.wanted = words[++i];
        else if (!std::strcmp(words[i], "-f") && hasNext)
            options.factor = std::atof(words[++i]);
        else
            for (const GalleryPage* const page : GalleryPage::GetAll())
                if (page->name == words[i]) options.pages.push_back(page);
    }
    if (options.pages.empty()) options.pages = GalleryPage::GetAll();
    return options;
}

// As the user's own choice of a size is kept.
void WriteStyle(double factor) {
    const EkString folder = ModuleHandle::GetModule().GetModuleDataPath();
    EkFile::CreatePath(folder);
    EkXMLItem style(u"StyleConfiguration");
    style.SetAttributeReal(u"ResizeX", factor);
    style.SetAttributeReal(u"ResizeY", factor);
    style.SaveToFile(folder + u"/Style.cfg");
}

// Side by side, in rows.
class Rows {
  public:
    explicit Rows(int width) : width(width) {}
    // With a width of 1500, sizes of 800 x 600, 600 x 400 and 300 x 200 land at (0, 0), (808, 0)
    // and (0, 608), because 1416 + 300 no longer fits. A new row starts below the lowest edge so
    // far, so it clears the tallest item of the row before. An item wider than a row keeps its
    // size and sticks out.
    EkPoint Place(EkPoint size) {
        constexpr int gap = 8;
        if (next.x + size.x > width) next = {0, bottom + gap};
        const EkPoint place = next;
        next.x += size.x + gap;
        bottom = std::max(bottom, place.y + size.y);
        return place;
    }
    int GetHeight() const { return bottom; }

  private:
    const int width;
    EkPoint next;
    int bottom = 0;
};

void Show(const Options& options) {
    if (!EkWindows::Get().Open()) throw EkException(u"There is no display.");
    Rows rows(EkWindows::Get().GetWorkArea(nullptr).GetWidth());
    std::vector<std::shared_ptr<EkWindow>> windows;
    for (const GalleryPage* const page : options.pages) {
        // OpenByClicks needs the stub to click with, and a real display has none.
        if (page->IsOpenedByClicks()) continue;
        EkWindow& window = *windows.emplace_back(page->MakeWindow());
        window.GetWindow().moveToScreenCenter = false;
        window.ShowModeless(nullptr);
        window.SetPositionOnScreen(rows.Place(window.GetShownSize()));
    }
    // The vector keeps the windows alive until the last one is closed.
    EkWindows::Get().PumpUntil([&] {
        return std::ranges::none_of(windows, [](const auto& window) { return window->IsWindowVisible(); });
    });
}

StubWindowSystem& OpenStub(EkPoint screen) {
    auto system = std::make_unique<StubWindowSystem>();
    // Taken before the move, which empties the pointer but leaves the object where it is.
    StubWindowSystem& user = *system;
    user.monitors = {EkRect::FromSize(0, 0, screen.x, screen.y)};
    EkWindows::Get().Open(std::move(system));
    return user;
}

void PrintPlace(const Options& options) {
    OpenStub({1366, 768}); // the editor is lower there
    const std::shared_ptr<EkWindow> window = options.pages.at(0)->MakeWindow();
    window->Show();
    EkWindows::Get().Pump();
    EkControl* control = window.get();
    std::istringstream ids(options.wanted);
    // Each id is searched inside the control found before it: a/b finds a in the window, then b in
    // a.
    for (std::string id; std::getline(ids, id, '/');)
        control = &FindControl(*control, EkString::FromUTF8(id));
    const EkPoint place = control->windowPosition, size = control->GetShownSize();
    std::printf("%d %d %d %d\n", place.x, place.y, size.x, size.y);
}

void WritePictures(const Options& options) {
    // Who enlarges everything has a screen with more pixels.
    const double factor = std::max(options.factor, 1.0);
    StubWindowSystem& user = OpenStub({int(1920 * factor), int(1080 * factor)});
    std::filesystem::create_directories(options.folder);
    constexpr int sheetWidth = 1500;
    Rows rows(sheetWidth);
    std::vector<std::pair<EkPoint, EkBitmap>> pictures;
    for (const GalleryPage* const page : options.pages) {
        const std::shared_ptr<EkWindow> first = page->MakeWindow();
        first->Show();
        EkWindows::Get().Pump();
        // The first window stays alive in either case, as the other one is opened by clicks on it.
        EkWindow* const window = page->IsOpenedByClicks() ? &page->OpenByClicks(*first, user) : first.get();
        EkBitmap picture;
        EkWindows::Get().CopyWindowBitmap(*window, picture);
        const std::string path = options.folder + "/" + std::string(page->name) + ".png";
        picture.SavePNGFile(EkString::FromUTF8(path));
        std::puts(path.c_str());
        // The size must be read before the next line moves the picture away.
        const EkPoint place = rows.Place(picture.GetArea().GetSize());
        pictures.emplace_back(place, std::move(picture));
    }
    // The height is known only after the last picture has its place, so all of them are kept until
    // now.
    EkBitmap sheet(sheetWidth, std::max(rows.GetHeight(), 1));
    for (const auto& [place, picture] : pictures)
        sheet.BitBlt(picture.GetArea().Moved(place), picture, {}, 255, EkColorOp::Copy);
    sheet.SavePNGFile(EkString::FromUTF8(options.folder + "/sheet.png"));
}

} // namespace

int main(int count, char** words) {
    // Never the user's own settings.
    const TemporaryFolder home;
    // The folder is declared outside the try block, so it is destroyed after the module and the
    // door that may still use it.
    for (const char* const variable : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME"})
        setenv(variable, home.path().c_str(), 1);
    try {
        const Options options = Read(count, words);
        if (count > 1 && words[1][0] == '-' && std::strchr("ofw", words[1][1]) == nullptr)
            return std::fputs(usage, stderr), 1;
        // Must follow the change of the variables and precede the module, so that the file is
        // there before any window is made.
        WriteStyle(options.factor);
        const ModuleHandle module;
        const GuiDoor door(GuiDoor::Wait);
        // A wanted control goes before a folder when both are given.
        if (!options.wanted.empty())
            PrintPlace(options);
        else if (!options.folder.empty())
            WritePictures(options);
        else
            Show(options);
        return 0;
    } catch (const EkException& failure) {
        std::fprintf(stderr, "%s\n", failure.GetMessage().ToUTF8().c_str());
        return 1;
    }
}
