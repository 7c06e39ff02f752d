/*
 * Finds an installed font face by name and style. The first search walks the font folders,
 * inspects each file that begins like a known font format and keeps the sorted descriptors; later
 * searches only look into that list. Files and folders that fail are passed over, so an exception
 * from a search for a face means that the name or the style is missing. Freeing the shared state
 * empties the list, and the next search scans again.
 */
#include "foundation/EkException.h"
#include "foundation/EkFormatter.h"
#include "foundation/EkList.h"
#include "foundation/Lasting.h"
#include "foundation/Translate.h"
#include "graphics/EkFont.h"
#include "io/EkFile.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <tuple>
#include <utility>

namespace {

// Sorted by name, then regular, italic, bold and both.
struct SystemFonts {
    // Kept apart from the list, so that a system without fonts is not scanned again at each
    // search.
    bool areKnown = false;
    EkList<EkFontDescriptor> faces;
};

// Both argument orders are there because equal_range compares either way round. The comparison
// must be the one that Scan sorts by, or the search would miss faces.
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
        // A variable that is set but empty counts as not set.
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

// TrueType, OpenType, or a collection of them. Others would be read whole, and the same families are there in
// these formats, too.
bool IsFontFile(const std::string& path) {
    // A file that cannot be opened leaves four zeros, which match none of the known beginnings.
    // The first of these needs its length given, as it starts with a zero byte.
    char start[4] = {};
    std::ifstream(path, std::ios::binary).read(start, sizeof start);
    for (const std::string_view known : {std::string_view("\0\1\0\0", 4), std::string_view("OTTO"),
                                         std::string_view("true"), std::string_view("ttcf")})
        if (std::string_view(start, sizeof start) == known) return true;
    return false;
}

// A link to a folder above would lead through the whole disk.
bool IsAbove(const std::filesystem::path& folder, const std::filesystem::path& other) {
    // Whole path components are compared: /usr is above /usr/share, but /usr/sh is not.
    return folder != other &&
           std::mismatch(folder.begin(), folder.end(), other.begin(), other.end()).first == folder.end();
}

EkList<EkFontDescriptor> Scan() {
    EkList<EkFontDescriptor> faces;
    EkFile::Listing listing;
    listing.recursive = true;
    for (const EkString& folder : GetFontFolders()) {
        std::error_code error;
        const std::filesystem::path top = std::filesystem::canonical(EkFile::ToNative(folder), error);
        // Links are resolved before the comparison: one in /usr/share/fonts that leads to /usr is
        // not entered.
        listing.enterFolder = [&](const EkString& inner) {
            const std::filesystem::path path = std::filesystem::canonical(EkFile::ToNative(inner), error);
            // Some can be opened, but not listed.
            const std::filesystem::directory_iterator first(path, error);
            return !error && !IsAbove(path, top);
        };
        EkStringList files;
        try {
            EkFile::CollectFiles(folder, listing, files);
        } catch (const EkException&) { // the rest of it is out of reach
        }
        // What was collected before an exception is still inspected.
        for (const EkString& file : files) {
            const std::string native = EkFile::ToNative(file);
            // The test for a regular file comes first, since opening a named pipe could wait
            // forever.
            if (!std::filesystem::is_regular_file(native, error) || !IsFontFile(native)) continue;
            try {
                faces.Add(EkFont::Inspect(file));
            } catch (const EkException&) { // damaged
            }
        }
    }
    faces.Sort([](const EkFontDescriptor& a, const EkFontDescriptor& b) {
        const int order = CompareTextNoCase(a.faceName, b.faceName);
        // False sorts before true, which gives the order regular, italic, bold, both.
        return order ? order < 0 : std::tie(a.bold, a.italic) < std::tie(b.bold, b.italic);
    });
    return faces;
}

} // namespace

// The result refers into the shared list and is valid only until FreeShared.
const EkFontDescriptor& EkFont::FindFace(std::u16string_view faceName, bool bold, bool italic,
                                         bool anyStyle) {
    SystemFonts& fonts = Lasting<SystemFonts>();
    if (!std::exchange(fonts.areKnown, true)) fonts.faces = Scan();

    const auto [first, last] = std::equal_range(fonts.faces.begin(), fonts.faces.end(), faceName, ByName());
    if (first == last)
        throw EkException(FormatText(Translate(u"Font {0} was not found in the system."), faceName));
    const auto exact = std::find_if(first, last, [&](const EkFontDescriptor& face) {
        return face.bold == bold && face.italic == italic;
    });
    if (exact != last) return *exact;
    // The first of the sorted faces is the plainest: a family with only bold and bold italic gives
    // bold.
    if (anyStyle) return *first;
    throw EkException(
        FormatText(Translate(u"Font {0} was not found in the system with correct styles."), faceName));
}

void EkFont::FreeShared() {
    Lasting<SystemFonts>() = {};
    Lasting<EkFont>() = {};
}
