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

namespace {

constexpr const char* usage =
    "gallery [-f factor] [page...]             shows all kinds of controls, or some pages\n"
    "gallery -o folder [-f factor] [page...]   writes them there as pictures, and all in sheet.png; needs no "
    "display\n";

struct Options {
    std::string folder;
    double factor = 1;
    std::vector<const GalleryPage*> pages;
};

Options Read(int count, char** words) {
    Options options;
    for (int i = 1; i < count; ++i) {
        const bool hasNext = i + 1 < count;
        if (!std::strcmp(words[i], "-o") && hasNext)
            options.folder = words[++i];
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

void Show(const Options& options) {
    if (!EkWindows::Get().Open()) throw EkException(u"There is no display.");
    std::vector<std::unique_ptr<EkWindow>> windows;
    for (const GalleryPage* const page : options.pages) {
        windows.push_back(page->MakeWindow());
        windows.back()->ShowModeless(nullptr);
    }
    EkWindows::Get().PumpUntil([&] {
        return std::ranges::none_of(windows, [](const auto& window) { return window->IsWindowVisible(); });
    });
}

// All pictures side by side, in rows.
class Sheet {
  public:
    void Add(const EkBitmap& picture) {
        const EkPoint size = picture.GetArea().GetSize();
        if (next.x + size.x > sheet.GetArea().GetWidth()) next = {0, bottom + gap};
        sheet.BitBlt(EkRect::FromSize(next.x, next.y, size.x, size.y), picture, {}, 255, EkColorOp::Copy);
        next.x += size.x + gap;
        bottom = std::max(bottom, next.y + size.y);
    }
    void Save(const EkString& path) const {
        EkBitmap used(sheet.GetArea().GetWidth(), std::max(bottom, 1));
        used.BitBlt(used.GetArea(), sheet, {}, 255, EkColorOp::Copy);
        used.SavePNGFile(path);
    }

  private:
    static constexpr int gap = 8;
    EkBitmap sheet{1500, 6000};
    EkPoint next;
    int bottom = 0;
};

void WritePictures(const Options& options) {
    Sheet sheet;
    auto system = std::make_unique<StubWindowSystem>();
    system->monitors = {{0, 0, 3839, 2159}};
    EkWindows::Get().Open(std::move(system));
    std::filesystem::create_directories(options.folder);
    for (const GalleryPage* const page : options.pages) {
        const std::unique_ptr<EkWindow> window = page->MakeWindow();
        window->Show();
        EkWindows::Get().Pump();
        EkBitmap picture;
        EkWindows::Get().CopyWindowBitmap(*window, picture);
        const std::string path = options.folder + "/" + std::string(page->name) + ".png";
        picture.SavePNGFile(EkString::FromUTF8(path));
        sheet.Add(picture);
        std::puts(path.c_str());
    }
    sheet.Save(EkString::FromUTF8(options.folder + "/sheet.png"));
}

} // namespace

int main(int count, char** words) {
    // Never the user's own settings.
    const TemporaryFolder home;
    for (const char* const variable : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME"})
        setenv(variable, home.path().c_str(), 1);
    try {
        const Options options = Read(count, words);
        if (count > 1 && words[1][0] == '-' && std::strchr("of", words[1][1]) == nullptr)
            return std::fputs(usage, stderr), 1;
        WriteStyle(options.factor);
        const ModuleHandle module;
        const GuiDoor door(GuiDoor::Wait);
        options.folder.empty() ? Show(options) : WritePictures(options);
        return 0;
    } catch (const EkException& failure) {
        std::fprintf(stderr, "%s\n", failure.GetMessage().ToUTF8().c_str());
        return 1;
    }
}
