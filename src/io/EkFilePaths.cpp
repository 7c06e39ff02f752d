/*
 * Takes paths apart, joins them and turns them into native bytes and back. LastSeparator decides
 * where a name begins, and the methods for folder, name and extension all rest on it.
 * MakeRelativePath builds its result with CombinePath, which also resolves the ".." parts of such
 * a result against a base. NormalizePath puts the current directory before a relative path, so
 * there its result depends on the state of the process.
 */
#include "io/EkFile.h"
#include "io/Hexadecimal.h"

#include <algorithm>
#include <cctype>

// Everything here works on the text of paths alone and never fails.

namespace {

constexpr size_t none = std::u16string_view::npos;

bool IsAbsolute(std::u16string_view path) { return path.starts_with(u'/'); }

size_t LastSeparator(std::u16string_view path) {
    // Only a path that does not begin with '/' may have '\' as its separator: "C:\a\b.txt" is
    // split after "a".
    const size_t backslash = IsAbsolute(path) ? none : path.rfind(u'\\');
    return backslash != none ? backslash : path.rfind(u'/');
}

std::u16string_view FileName(std::u16string_view path) {
    const size_t separator = LastSeparator(path);
    return separator == none ? path : path.substr(separator + 1);
}

bool StartsWithParent(std::u16string_view path) { return path == u".." || path.starts_with(u"../"); }

EkStringList Parts(std::u16string_view path) {
    EkStringList parts;
    EkString(path).Split(u'/', parts);
    return parts;
}

} // namespace

EkString EkFile::FromNative(std::string_view path) {
    EkString text = EkString::FromUTF8(path);
    if (text.ToUTF8() == path) return text;
    // A name in some other encoding: its high bytes stand as U+DC80 to U+DCFF, which no text has.
    std::u16string units;
    for (char byte : path) units += byte < 0 ? char16_t(0xDC00 + uint8_t(byte)) : char16_t(byte);
    return EkString(units);
}

std::string EkFile::ToNative(std::u16string_view path) {
    std::string bytes;
    size_t start = 0;
    for (size_t i = 0; i < path.size(); ++i) {
        // After a high surrogate a unit in this range belongs to an ordinary character, as in D83D
        // DC80, and must not be cut out as a single byte. Standing alone, U+DCE9 gives back the
        // byte 0xE9.
        const bool afterHigh = i > start && (path[i - 1] & 0xFC00) == 0xD800;
        if (path[i] < 0xDC80 || path[i] > 0xDCFF || afterHigh) continue;
        bytes += EkString(path.substr(start, i - start)).ToUTF8();
        bytes += char(path[i] & 0xFF);
        start = i + 1;
    }
    return bytes += EkString(path.substr(start)).ToUTF8();
}

EkString EkFile::NormalizePath(std::u16string_view path) {
    if (path.empty()) return {};
    EkString result(path);
    if (!IsAbsolute(path)) {
        result.ReplaceChar(u'\\', u"/");
        // A ':' in second place marks a drive letter, and such a path gets no folder in front.
        // Others do: in "/home", "a\b/" becomes "/home/a/b" once the last '/' has gone.
        if (path.size() < 2 || path[1] != u':') {
            const EkString folder = GetCurrentDirectory();
            result = folder + (folder == u"/" ? u"" : u"/") + result;
        }
    }
    if (result.GetLength() > 1 && result.View().ends_with(u'/')) result.Delete(result.GetLength() - 1, 1);
    return result;
}

EkString EkFile::GetDirectoryPart(std::u16string_view path) {
    const size_t separator = LastSeparator(path);
    if (separator == none) return {};
    // "/a" lies in "/", and "/" itself in the empty path, so going up step by step comes to an
    // end.
    if (separator == 0 && IsAbsolute(path)) return path.size() > 1 ? EkString(u"/") : EkString();
    return EkString(path.substr(0, separator));
}

EkString EkFile::GetFileNamePart(std::u16string_view path) { return EkString(FileName(path)); }

EkString EkFile::GetExtensionPart(std::u16string_view path) {
    const std::u16string_view name = FileName(path);
    const size_t dot = name.rfind(u'.');
    return dot == none ? EkString() : EkString(name.substr(dot + 1));
}

EkString EkFile::RemoveExtensionPart(std::u16string_view path) {
    const std::u16string_view name = FileName(path);
    return EkString(name.substr(0, name.rfind(u'.')));
}

EkString EkFile::RemoveExtension(std::u16string_view path) {
    const int extension = GetExtensionPart(path).GetLength();
    // The 1 is for the dot. "b." has an empty extension and stays whole here, while
    // RemoveExtensionPart makes it "b".
    return EkString(extension > 0 ? path.substr(0, path.size() - size_t(extension) - 1) : path);
}

EkString EkFile::ChangeExtension(std::u16string_view path, std::u16string_view extension) {
    const std::u16string_view name = FileName(path);
    const size_t dot = name.rfind(u'.');
    // The dot is looked for in the name alone: of "a/b.txt" 7 - 5 + 1 = 3 units are kept, of
    // "a.b/c" all.
    const size_t kept = dot == none ? path.size() : path.size() - name.size() + dot;
    return EkString(path.substr(0, kept)) + u"." + extension;
}

EkString EkFile::MakeFileName(std::u16string_view text) {
    // Room is left for an extension in the 255 bytes that file systems allow.
    constexpr size_t longest = 200;
    const std::string bytes = EkString(text).ToUTF8();
    std::string name;
    const auto escape = [&](char c) {
        const auto byte = uint8_t(c);
        char digits[2];
        WriteHexDigits(&byte, 1, digits);
        name.append("%").append(digits, 2);
    };
    for (size_t i = 0; i < bytes.size(); ++i) {
        const char c = bytes[i];
        // A '%' stays unless it looks like what this writes.
        const bool looksEscaped = c == '%' && i + 2 < bytes.size() && isxdigit(uint8_t(bytes[i + 1])) &&
                                  isxdigit(uint8_t(bytes[i + 2]));
        // The text "%41" becomes "%2541", so that it differs from an escape written here. "." and
        // ".." already mean folders, so their dots are escaped.
        if (c == '/' || uint8_t(c) < ' ' || looksEscaped || bytes == "." || bytes == "..")
            escape(c);
        else
            name += c;
    }
    if (name.empty()) escape('\0');
    if (name.size() > longest) {
        // Long texts that begin alike still get names of their own.
        uint64_t hash = 14695981039346656037u;
        for (char c : name) hash = (hash ^ uint8_t(c)) * 1099511628211u;
        // 183 bytes, a '%' and 16 digits make 200 at most. The cut moves back while it would split
        // a UTF-8 character.
        size_t end = longest - 17;
        while ((name[end] & 0xC0) == 0x80) --end;
        name = name.substr(0, end) + "%" + UnsignedToText(hash, 16, 16, u'0').ToUTF8();
    }
    return EkString::FromUTF8(name);
}

EkString CombinePath(std::u16string_view base, std::u16string_view relative) {
    if (base.empty()) return EkString(relative);
    if (relative.empty()) return EkString(base);
    const bool absolute = IsAbsolute(base);
    std::u16string folder(base);
    if (!folder.ends_with(u'/')) folder += u'/';
    if (relative.starts_with(u'/')) relative.remove_prefix(1);
    // "/a/b" with "../../c" shrinks the folder from "/a/b/" to "/a/" and then "/", which gives
    // "/c". "a" with "../../b" has no folder left after one step, so the second ".." stays:
    // "../b".
    while ((folder.size() > 1 || folder == u"/") && StartsWithParent(relative)) {
        if (folder == u"../" || folder.ends_with(u"/../")) break; // a leading ".." is never undone
        relative.remove_prefix(std::min<size_t>(relative.size(), 3));
        if (folder == u"/") continue; // nothing is above the root
        const size_t separator = folder.rfind(u'/', folder.size() - 2);
        folder.resize(separator == none ? 0 : separator + 1);
    }
    folder += relative;
    if (absolute && folder.size() > 1 && folder.ends_with(u'/')) folder.pop_back();
    return EkString(folder);
}

EkString MakeRelativePath(std::u16string_view path, std::u16string_view base) {
    const bool absolute = IsAbsolute(path);
    if (base.empty() || absolute != IsAbsolute(base)) return EkString(path);
    const auto same = [&](std::u16string_view a, std::u16string_view b) {
        return absolute ? a == b : CompareTextNoCase(a, b) == 0;
    };
    if (same(path, base)) return {};
    const EkStringList parts = Parts(path), baseParts = Parts(base);
    const auto [own, other] =
        std::mismatch(parts.begin(), parts.end(), baseParts.begin(), baseParts.end(), same);
    // Not even the first part is shared, as with two drive letters, and no row of ".." leads from
    // one to the other.
    if (!absolute && own == parts.begin()) return EkString(path);
    EkString result;
    // For "/a/b/c" and the base "/a/d" the lists differ from "b" and "d" on. The one part left of
    // the base gives "..", then "b" and "c" follow: "../b/c".
    for (auto i = other; i != baseParts.end(); ++i) result = CombinePath(result, u"..");
    for (auto i = own; i != parts.end(); ++i) result = CombinePath(result, *i);
    return result;
}

// The folder of the file is the base: "../x.wav" with the file "/a/b/c.txt" gives "/a/x.wav".
EkString ResolveRelativeToFile(std::u16string_view path, std::u16string_view file) {
    return CombinePath(EkFile::GetDirectoryPart(file), path);
}
