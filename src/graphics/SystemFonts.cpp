#include "foundation/EkException.h"
#include "foundation/EkFormatter.h"
#include "foundation/EkList.h"
#include "foundation/Lasting.h"
#include "foundation/Translate.h"
#include "graphics/EkFont.h"
#include "io/EkFile.h"

#include <cstdlib>
#include <filesystem>
#include <tuple>

namespace {

// Sorted by name, then regular, italic, bold and both.
struct SystemFonts {
    bool areKnown = false;
    EkList<EkFontDescriptor> faces;
};

struct ByName {
    bool operator()(const EkFontDescriptor& face, std::u16string_view name) const {
        return CompareTextNoCase(face.faceName, name) < 0;
    }
    bool operator()(std::u16string_view name, const EkFontDescriptor& face) const {
        return CompareTextNoCase(name, face.faceName) < 0;
    }
};

// The user's folders come first: their fonts win over others of the same name.
EkStringList GetFontFolders() {
    const auto fromEnvironment = [](const char* variable, const EkString& otherwise) {
        const char* const value = std::getenv(variable);
        return value && *value ? EkFile::FromNative(value) : otherwise;
    };
    const EkString home = EkFile::GetSystemPath(EkFile::User);
    EkStringList folders = {fromEnvironment("XDG_DATA_HOME", home + u"/.local/share") + u"/fonts",
                            home + u"/.fonts"},
                 shared;
    fromEnvironment("XDG_DATA_DIRS", u"/usr/local/share:/usr/share").Split(u':', shared);
    for (const EkString& folder : shared) folders.Add(folder + u"/fonts");
    return folders;
}

EkList<EkFontDescriptor> Scan() {
    EkList<EkFontDescriptor> faces;
    EkFile::Listing listing;
    listing.recursive = true;
    listing.enterFolder = [](const EkString& folder) { return EkFile::IsAccessibleDirectory(folder); };
    for (const EkString& folder : GetFontFolders()) {
        EkStringList files;
        EkFile::CollectFiles(folder, listing, files);
        for (const EkString& file : files) {
            std::error_code error;
            if (!std::filesystem::is_regular_file(EkFile::ToNative(file), error)) continue;
            try {
                EkFontDescriptor unknown;
                unknown.path = file;
                EkFont font;
                font.LoadFromDescriptor(unknown);
                faces.Add(font.GetDescriptor());
            } catch (const EkException&) { // lists of fonts, pictures and whatever else lies there
            }
        }
    }
    faces.Sort([](const EkFontDescriptor& a, const EkFontDescriptor& b) {
        const int order = CompareTextNoCase(a.faceName, b.faceName);
        return order ? order < 0 : std::tie(a.bold, a.italic) < std::tie(b.bold, b.italic);
    });
    return faces;
}

} // namespace

const EkFontDescriptor& EkFont::FindFace(std::u16string_view faceName, bool bold, bool italic,
                                         bool anyStyle) {
    SystemFonts& fonts = Lasting<SystemFonts>();
    if (!fonts.areKnown) fonts.faces = Scan();
    fonts.areKnown = true;

    const auto [first, last] = std::equal_range(fonts.faces.begin(), fonts.faces.end(), faceName, ByName());
    if (first == last)
        throw EkException(FormatText(Translate(u"Font {0} was not found in the system."), faceName));
    const auto exact = std::find_if(first, last, [&](const EkFontDescriptor& face) {
        return face.bold == bold && face.italic == italic;
    });
    if (exact != last) return *exact;
    if (anyStyle) return *first;
    throw EkException(
        FormatText(Translate(u"Font {0} was not found in the system with correct styles."), faceName));
}

void EkFont::FreeShared() {
    Lasting<SystemFonts>() = {};
    Lasting<EkFont>() = {};
}
