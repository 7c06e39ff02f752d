/*
 * Builds one HTML page about a control and its visible children, and saves PNG pictures for it.
 * The constructor of Writer does all the work: it clears the old pictures, takes one bitmap of the
 * root window, then walks the controls and appends to `page`. Pictures of controls are cut out of
 * that bitmap, so the window must already look as it should appear. Kinds of controls are
 * collected during the walk and written after it, only where the root has no owner. The file
 * itself is replaced last. SaveWindowScreenshot stands apart and needs none of this.
 */
#include "controls/help/WriteDocumentation.h"

#include "controls/help/HelpToHTML.h"
#include "controls/help/ShowHelp.h"
#include "foundation/EkFormatter.h"
#include "gui/ControlLook.h"
#include "gui/EkCaptionButton.h"
#include "gui/EkWindow.h"
#include "io/EkFile.h"
#include "io/EkMLParser.h"
#include "io/EkStdFileStream.h"
#include "io/EkXMLItem.h"

#include <map>

namespace {

constexpr EkString imagesName = u"images", controlsName = u"controls";

// Of a file name in a page: whatever isn't plain stands as its bytes.
EkString EncodeFileName(const EkString& name) {
    // Works on UTF-8 bytes, so a character beyond ASCII becomes several escapes. "a b" gives
    // "a%20b".
    EkString encoded;
    for (const char byte : name.ToUTF8()) {
        // A plain char can be negative, which std::isalnum doesn't allow and which would spoil the
        // hex digits.
        const auto code = static_cast<unsigned char>(byte);
        if (std::isalnum(code) || byte == '.' || byte == '_' || byte == '-')
            encoded += char16_t(code);
        else
            encoded += FormatText(u"%{0x;02}", unsigned(code));
    }
    return encoded;
}

EkString ReadPage(const EkString& path) {
    // On the first run there is no page, and an empty text then mentions no picture.
    if (!EkFile::Exists(path)) return {};
    EkStdFileStream file(path, EkFileMode::Read);
    std::string text(size_t(file.GetSize()), ' ');
    file.ReadRequired(text.data(), int64_t(text.size()));
    return EkString::FromUTF8(text);
}

// The pictures of an earlier run go: those that the old page shows, and only if there is nothing else.
void RemoveOldImages(const EkString& images, const EkString& page) {
    if (!EkFile::IsDirectory(images)) return;
    EkStringList files;
    EkFile::CollectFiles(images, {.recursive = true}, files);
    const EkString old = ReadPage(page);
    for (const EkString& file : files) {
        const EkString folder = EkFile::GetDirectoryPart(file);
        // Must agree with the src attributes that WriteSection, WriteHeading and AddType write;
        // otherwise old pictures go unrecognised, stay, and push the new ones to numbered names.
        const EkString prefix = folder == images ? EkString(u"images/") : EkString(u"images/controls/");
        // The first file that the old page doesn't show ends the function before anything is
        // deleted, so a folder with foreign files stays whole.
        if (old.View().find(u"\"" + prefix + EncodeFileName(EkFile::GetFileNamePart(file)) + u"\"") ==
            std::u16string_view::npos)
            return;
    }
    EkFile::DeleteDirectoryTree(images);
}

// The control writes its help into the element once, at construction; Get then reads that
// snapshot.
struct HelpElement : EkXMLItem {
    explicit HelpElement(const EkControl& control) { control.StoreHelp(*this); }
    EkString Get(std::u16string_view name) const { return GetAttributeOrDefault(name); }
};

// What stands between "<name>" and "</name>".
EkString FindTitle(const EkString& text) {
    // `length` is that of the opening tag. In "A <name>Gain</name>", start is 2 and end is 12, so
    // 4 characters from position 8 are taken: "Gain". If either tag is missing, the title is
    // empty.
    const int start = text.FindNoCase(u"<name>"), length = 6;
    const int end = start < 0 ? -1 : text.FindNoCase(u"</name>", start);
    return end < 0 ? EkString() : text.Substring(start + length, end - start - length);
}

class Writer {
  public:
    Writer(EkControl& subject, const EkString& path, const HelpSurroundings& surroundings)
        : surroundings(surroundings),
          images(CombinePath(EkFile::GetDirectoryPart(path), imagesName)),
          isWholeProgram(!subject.GetRoot().GetOwner()) {
        // Has to come before any picture is saved and before the page is replaced, because the old
        // page at `path` tells which files belong to it.
        RemoveOldImages(images, path);
        EkFile::CreatePath(images);
        // Taken once, before the walk; SaveScreenshot looks up each control in it by its position
        // in the window.
        EkWindows::Get().CopyWindowBitmap(subject.GetRoot(), screenshot);

        AddLine(u"<!DOCTYPE HTML PUBLIC \"-//W3C//DTD HTML 4.01 Transitional//EN\">");
        AddLine(u"<?xml version=\"1.0\" encoding=\"iso-8859-1\"?>"
                u"<html xmlns=\"http://www.w3.org/1999/xhtml\">");
        AddLine(u"<head>");
        AddLine(u"<title>" + EscapeHTML(surroundings.productName) + u"</title>");
        AddDocumentation(u"DTAGS");
        AddLine(u"<link rel=\"stylesheet\" href=\"styles.css\" type=\"text/css\" />");
        AddLine(u"</head>");
        AddLine(u"<body>");
        AddDocumentation(u"GENDOC_INTRO");
        AddDocumentation(u"DBEGIN");
        if (IsMainEditor(subject)) AddDocumentation(u"DBEGINMAIN");
        WriteSection(subject);
        AddDocumentation(u"GENDOC_MULTIPARAM");
        AddDocumentation(u"GENDOC_MIDI");
        for (int i = 1; i <= 9; ++i) AddDocumentation(FormatText(u"GENDOC_{0}", i));
        // Only after WriteSection, which fills `types` on its way through the controls.
        if (isWholeProgram) WriteTypes();
        AddDocumentation(u"DEND");
        AddDocumentation(u"GENDOC_OUTRO");
        AddLine(u"</body>");
    }

    EkString page;

  private:
    void AddLine(std::u16string_view text) {
        page += text;
        page += u'\n';
    }
    void AddDocumentation(std::u16string_view id) { AddLine(surroundings.loadDocumentation(id)); }

    bool IsMainEditor(const EkControl& control) const {
        return control.IsRoot() && control.GetId() == surroundings.productName;
    }

    void WriteSection(EkControl& control) {
        // Leaves out the children as well, since the walk goes on from here.
        if (!control.inHelpDocumentation) return;
        const HelpElement help(control);
        const EkControlType type = control.GetControlType();
        const bool isGroup =
            type == EkControlType::Window || type == EkControlType::Panel || type == EkControlType::Control;
        const EkString info = help.Get(u"info");
        // Titles are markup: the product name and the id are plain and need escaping, while
        // FindTitle returns markup as it is.
        EkString title = IsMainEditor(control) ? EscapeMarkup(surroundings.productName) : FindTitle(info);
        if (title.IsEmpty() && type == EkControlType::Window) title = EscapeMarkup(control.GetId());
        // A control with neither help nor a group title gets no section, but its children are
        // still visited below.
        if (!info.IsEmpty() || (isGroup && !title.IsEmpty())) {
            constexpr int leastPicture = 8;
            const EkPoint size = control.GetShownSize();
            // Each call writes another file, so it is made only where the page shows the picture.
            const auto save = [&] { return SaveScreenshot(control, images); };
            // The longer side decides: a panel of 30 x 4 gets the large heading with its picture
            // below, one of 6 x 6 goes to WriteHeading.
            if ((isGroup || control.helpGroup) && std::max(size.x, size.y) >= leastPicture) {
                const EkString heading = type == EkControlType::Window ? EkString(u"h1") : EkString(u"h2");
                page += u"\n\n<" + heading + u">" + HelpToHTML(title, MakePictureOnce(title, save)) + u"</" +
                        heading + u">\n<img src=\"images/" + save() + u"\" align=\"center\" />\n";
            } else {
                WriteHeading(title, save);
            }
            WriteInfo(info);
        }
        if (control.GetCaptionType() != EkCaptionType::None)
            for (const auto& button : control.captionButtons) WriteCaptionButton(control, *button);
        // Comes before the children, so a parent supplies the picture of its kind if it is the
        // first one met.
        if (isWholeProgram) AddType(control, help);
        for (EkControl* const child : control.GetChildren())
            if (child->IsVisible()) WriteSection(*child);
    }

    void WriteCaptionButton(EkControl& control, EkCaptionButton& button) {
        const EkString title = FindTitle(button.description);
        // Without a name in its description there would be nothing to put into the heading.
        if (!button.shown || title.IsEmpty()) return;
        WriteHeading(title, [&] { return SaveCaptionButtonImage(control, button); });
        WriteInfo(button.description);
    }

    // An icon in a title stands for the control itself.
    template <class Save> static EkString MakePictureOnce(const EkString& title, Save&& save) {
        // `save` runs only if the title has an icon to replace; otherwise no file is written here.
        return title.FindNoCase(u"<img icon") < 0 ? EkString() : u"<img src=\"images/" + save() + u"\" />";
    }

    template <class Save> void WriteHeading(const EkString& title, Save&& save) {
        // The picture appears once: in place of the icon if the title has one, else in front of
        // the title. Either way `save` runs exactly once.
        const EkString picture = MakePictureOnce(title, save);
        page +=
            picture.IsEmpty() ? u"\n\n<h3><img src=\"images/" + save() + u"\" />\n" : EkString(u"\n\n<h3>");
        page += HelpToHTML(title, picture) + u"</h3>";
    }

    void WriteInfo(const EkString& info) {
        if (!info.IsEmpty()) page += u"\n<p>\n" + HelpToHTML(info, u"the") + u"\n</p>";
    }

    // Each kind of control once, with a picture of the first one.
    void AddType(EkControl& control, const HelpElement& help) {
        const EkString name = help.Get(u"controlname");
        // Checked before the picture is taken, so later controls of the same kind leave no files
        // behind.
        if (name.IsEmpty() || types.contains(name)) return;
        const EkString folder = CombinePath(images, controlsName);
        EkFile::CreatePath(folder);
        EkString text = u"<h2>" + EscapeHTML(name) + u"</h2>\n\n<img src=\"images/controls/" +
                        SaveScreenshot(control, folder) +
                        u"\" align=\"center\" />\n\n<div class=\"controltypeinfo\">" +
                        HelpToHTML(help.Get(u"control")) + u"</div>\n\n<ul>";
        for (const auto& item : help.GetItems())
            if (CompareTextNoCase(item->GetName(), u"controlitem") == 0)
                text += u"<li>" + HelpToHTML(item->GetText()) + u"</li>\n";
        // The map sorts by name, so WriteTypes lists the kinds in that order and not in the order
        // of the walk.
        types[name] = text + u"</ul>";
    }

    void WriteTypes() {
        page += u"\n\n\n\n";
        AddLine(u"<br /><h1>Control specification</h1><br />\n");
        AddLine(Translate(u"<p>Here we will discuss the general properties of all application controls. As a "
                          u"most important "
                          u"rule you should note, that you can always use any question mark button or F1 key "
                          u"with mouse cursor at "
                          u"a specified control to get detailed information about what it does and how to "
                          u"use it. If the F1 key "
                          u"does not work, it is possible that some other application is using it, so please "
                          u"try holding Ctrl, "
                          u"Alt, Shift or any combination.</p>"));
        for (const auto& [name, text] : types) page += text + u"\n\n\n";
    }

    // ---- Pictures; each returns the file's name as it stands in the page ----

    EkString SaveScreenshot(EkControl& control, const EkString& folder) {
        // Clipped to the window's bitmap: a control 50 wide at x = 180 in a bitmap 200 wide gives
        // a picture 20 wide. One that lies wholly outside gives an empty name and no file.
        const EkRect area = EkRect::FromSize(control.windowPosition.x, control.windowPosition.y,
                                             control.GetShownSize().x, control.GetShownSize().y)
                                .Intersection(screenshot.GetArea());
        if (area.IsEmpty()) return {};
        EkBitmap picture(area.GetWidth(), area.GetHeight());
        picture.CopyWithOpacity(picture.GetArea(), screenshot, area.GetPosition(), 255);
        return Save(picture, folder, control.GetIdPath(longestId));
    }

    EkString SaveCaptionButtonImage(EkControl& control, EkCaptionButton& button) {
        // A button that a control shows can be cut from the screenshot like any other control; the
        // rest are drawn afresh from their content, at the size it computes for the same look.
        if (button.shownBy) return SaveScreenshot(*button.shownBy, images);
        ControlLook look(control);
        const EkPoint size = button.content->ComputeSize(EkDrawer(&look));
        if (size.x <= 0 || size.y <= 0) return {};
        EkBitmap picture(size.x, size.y);
        EkDrawer drawer(picture, &look);
        button.content->Draw(drawer, picture.GetArea());
        return Save(picture, images, control.GetIdPath(longestId) + u"_" + button.GetId());
    }

    static EkString Save(const EkBitmap& picture, const EkString& folder, const EkString& idPath) {
        constexpr int longestPath = 250, longestName = 200, lastNumber = 999;
        EkString base = EkFile::MakeFileName(idPath);
        // Leaves room for the folder within the 250: a folder of 60 characters allows 190 for the
        // name, one of 20 allows the full 200. The ending and a number come on top.
        base = base.Substring(0, std::clamp(longestPath - folder.GetLength(), 0, longestName));
        EkString name = base + u".png";
        // Tries "x.png", "x0.png", "x1.png" and so on, since different controls can end up with
        // the same shortened name. The search ends at "x999.png", which is used whether or not it
        // exists.
        for (int i = 0; i <= lastNumber && EkFile::Exists(CombinePath(folder, name)); ++i)
            name = base + EkString::FromInteger(i) + u".png";
        picture.SavePNGFile(CombinePath(folder, name));
        return EncodeFileName(name);
    }

    static constexpr int longestId = 56;

    // Only referred to, so it has to outlive the writer.
    const HelpSurroundings& surroundings;
    const EkString images;
    const bool isWholeProgram; // and no dialog
    EkBitmap screenshot;
    std::map<EkString, EkString, EkTextLess> types; // HTML by the names of the kinds
};

} // namespace

void WriteDocumentation(EkControl& control, const EkString& path, const HelpSurroundings& surroundings) {
    // The whole page is ready before the file is touched, as the writer still reads the old page
    // from the same path.
    const std::string page = ToASCIIHTML(Writer(control, path, surroundings).page);
    EkFile::Replace(path, [&](EkStream& file) { file.Write(page.data(), int64_t(page.size())); });
}

void SaveWindowScreenshot(EkWindow& window, const HelpSurroundings& surroundings) {
    EkBitmap picture;
    EkWindows::Get().CopyWindowBitmap(window, picture);
    EkString name = surroundings.productName;
    name.ReplaceNoCase(u"Harvonel ", {});
    const EkString folder = EkFile::GetSystemPath(EkFile::UserDesktop);
    EkFile::CreatePath(folder);
    EkString path;
    constexpr int lastNumber = 99;
    // Takes the first free name from 00 to 99. If all of them exist, `path` stays at 99 and that
    // picture is written over.
    for (int i = 0; i <= lastNumber; ++i) {
        path = CombinePath(folder, FormatText(u"{0}{1;02}.png", name, i));
        if (!EkFile::Exists(path)) break;
    }
    picture.SavePNGFile(path);
}
