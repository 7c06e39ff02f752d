#include "io/EkMLParser.h"

#include "foundation/EkEncoding.h"
#include "foundation/EkException.h"
#include "io/InvalidContents.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <deque>
#include <iterator>
#include <span>
#include <string>
#include <vector>

namespace {

constexpr bool IsBlank(char c) { return static_cast<unsigned char>(c) <= ' '; }

enum Class : uint8_t { Ordinary, Blank, Delimiter };
constexpr std::array<uint8_t, 256> classes = [] {
    std::array<uint8_t, 256> table{};
    for (unsigned c = 0; c < 256; ++c)
        table[c] = c <= ' ' ? Blank : IsMarkupDelimiter(c) ? Delimiter : Ordinary;
    return table;
}();
constexpr uint8_t ClassOf(char c) { return classes[static_cast<unsigned char>(c)]; }

constexpr bool IsAllowed(char32_t c) {
    return c < ' ' ? c == '\t' || c == '\n' || c == '\r'
                   : c < 0xD800 || (c > 0xDFFF && c < 0xFFFE) || (c > 0xFFFF && c < 0x110000);
}

// Characters by their numbers, "&#228;" or "&#xE4;", and by their names.
EkString Decoded(std::string_view bytes) {
    const EkString text = EkString::FromUTF8(bytes);
    if (bytes.find('&') == bytes.npos) return text;
    EkString result;
    int plain = 0; // what comes before is done
    const auto appendUntil = [&](int end) {
        result += text.Substring(plain, end - plain).DecodeEntities(EkXMLEntities, std::size(EkXMLEntities));
    };
    for (int start = 0; (start = text.FindChar(u'&', start)) >= 0; ++start) {
        if (text[start + 1] != u'#') continue;
        const bool isHexadecimal = text[start + 2] == u'x';
        const int digits = start + (isHexadecimal ? 3 : 2);
        int used = 0;
        const int64_t code = text[digits] == u'-'
                                 ? 0
                                 : TextToInteger(text.Substring(digits, 8), isHexadecimal ? 16 : 10, &used);
        if (used == 0 || text[digits + used] != u';' || code > 0x10FFFF || !IsAllowed(char32_t(code)))
            continue;
        appendUntil(start);
        if (code > 0xFFFF) result += char16_t(0xD7C0 + (code >> 10));
        result += char16_t(code > 0xFFFF ? 0xDC00 | (code & 0x3FF) : code);
        start = digits + used;
        plain = start + 1;
    }
    appendUntil(text.GetLength());
    return result;
}

// Blanks at the ends and every run of blanks become one space.
std::string Collapsed(std::string_view bytes) {
    std::string result;
    result.reserve(bytes.size());
    for (char c : bytes)
        if (!IsBlank(c))
            result += c;
        else if (result.empty() || result.back() != ' ')
            result += ' ';
    return result;
}

bool IsCollapsed(std::string_view bytes) {
    bool afterBlank = false;
    for (char c : bytes) {
        if (IsBlank(c) && (afterBlank || c != ' ')) return false;
        afterBlank = c == ' ';
    }
    return true;
}

} // namespace

// Cuts the document into tokens. All delimiters are ASCII, so it works on the UTF-8 bytes themselves.
class EkMLParser::Scanner {
  public:
    explicit Scanner(std::string_view document) { SetText(document); }

    void SkipBlanks() {
        while (at != end && IsBlank(*at)) ++at;
    }
    char ReadNonBlank() {
        SkipBlanks();
        return at != end ? *at++ : '\0';
    }
    // Consumes the delimiter that comes next; 0 when something else does.
    char ReadDelimiter() {
        SkipBlanks();
        return at != end && ClassOf(*at) == Delimiter ? *at++ : '\0';
    }
    void Expect(char delimiter, const EkString& fault) {
        if (ReadDelimiter() != delimiter) Fail(fault);
    }
    // A run of ordinary characters, or a delimiter, which stays.
    std::string_view ReadToken() {
        SkipBlanks();
        const char* const start = at;
        if (at != end && ClassOf(*at) == Delimiter) return {start, 1};
        while (at != end && ClassOf(*at) == Ordinary) ++at;
        return {start, size_t(at - start)};
    }
    // What stands before the marker, which is consumed. Without a marker `found` is false and all is read.
    std::string_view ReadUntil(std::string_view marker, bool& found) {
        const std::string_view rest(at, size_t(end - at));
        const size_t length = rest.find(marker);
        found = length != rest.npos;
        at = found ? at + length + marker.size() : end;
        return rest.substr(0, length);
    }
    std::string_view ReadUntil(std::string_view marker) {
        bool found;
        const std::string_view text = ReadUntil(marker, found);
        if (!found) Fail(u"No ending delimiter found.");
        return text;
    }
    EkString ReadValue() {
        SkipBlanks();
        if (at == end || (*at != '"' && *at != '\'')) {
            ReadDelimiter();
            return Decoded(ReadToken());
        }
        const char quote = *at++;
        const std::string_view value = ReadUntil({&quote, 1});
        if (value.find('\n') == value.npos) return Decoded(value);
        // A value that is broken over lines is joined without anything between them.
        std::string joined(value);
        std::erase(joined, '\n');
        return Decoded(joined);
    }
    // Documents repeat a few names all the time: they share one text.
    const EkString& ReadName() {
        const std::string_view token = ReadToken();
        size_t hash = token.size();
        for (char c : token) hash = hash * 31 + static_cast<unsigned char>(c);
        Name& name = names[hash % std::size(names)];
        if (name.bytes != token) name = {token, EkString::FromUTF8(token)};
        return name.text;
    }

    // For all that follows; only the first one counts. Who could read the name of a Unicode encoding has the
    // text in UTF-8 already. Other programs write characters by their numbers and call that ASCII.
    void SetEncoding(std::u16string_view encoding) {
        if (std::exchange(hasEncoding, true) || CompareTextNoCase(encoding, u"US-ASCII") == 0) return;
        const EkEncoding::Codec& codec = EkEncoding::FindCodec(encoding);
        if (codec.GetName() == u"utf8" || codec.GetName() == u"utf16") return;
        const std::span rest(reinterpret_cast<const uint8_t*>(at), size_t(end - at));
        SetText(texts.emplace_back(codec.Decode(rest).ToUTF8()));
    }

    std::vector<EkAttribute> attributes; // of the element being read

  private:
    struct Name {
        std::string_view bytes;
        EkString text;
    };

    // Carriage returns mean nothing wherever they stand, and a zero ends a line.
    void SetText(std::string_view text) {
        if (text.find('\r') != text.npos || text.find('\0') != text.npos) {
            std::string& clean = texts.emplace_back(text);
            std::erase(clean, '\r');
            std::replace(clean.begin(), clean.end(), '\0', '\n');
            text = clean;
        }
        at = text.data();
        end = at + text.size();
    }

    const char* at = nullptr;
    const char* end = nullptr;
    bool hasEncoding = false;
    std::deque<std::string> texts; // keeps what `names` refer to
    Name names[256];
};

void AppendEscapedMarkup(std::u16string& target, std::u16string_view text) {
    for (const char16_t character : text) {
        const auto* const entity = std::ranges::find(EkXMLEntities, character, &EkString::Entity::character);
        if (entity != std::end(EkXMLEntities)) {
            target += u'&';
            target += entity->name;
            target += u';';
        } else if (IsAllowed(character) || (character >= 0xD800 && character <= 0xDFFF)) {
            target += character;
        }
    }
}

EkString EscapeMarkup(std::u16string_view text) {
    std::u16string result;
    AppendEscapedMarkup(result, text);
    return EkString(result);
}

void EkMLParser::Fail(const EkString& fault) { ThrowInvalidContents(fault); }

bool EkMLParser::Parse(std::u16string_view text) { return Parse(EkString(text).ToUTF8()); }

bool EkMLParser::Parse(std::string_view document) {
    Scanner scanner(document);
    EkAttributeList none;
    for (bool markup = false;; markup = true) {
        bool found;
        const std::string_view bytes = scanner.ReadUntil("<", found);
        if (!bytes.empty()) {
            EkString text = IsCollapsed(bytes) ? Decoded(bytes) : Decoded(Collapsed(bytes));
            if (!text.IsEmpty() && OnText(std::move(text))) return true;
        }
        if (!found) return markup;

        switch (scanner.ReadDelimiter()) {
        case '\0':
            if (ParseElement(scanner)) return true;
            break;
        case '/': {
            const EkString name = scanner.ReadName();
            scanner.Expect('>', u"Invalid closing element syntax.");
            if (OnElement(name, none, true)) return true;
            break;
        }
        case '!':
            switch (scanner.ReadNonBlank()) {
            case '-':
                scanner.ReadUntil("-->");
                break;
            case '[': {
                const EkString kind = EkString::FromUTF8(scanner.ReadUntil("["));
                EkString text = EkString::FromUTF8(Collapsed(scanner.ReadUntil("]]>")));
                text.Trim();
                if (CompareTextNoCase(kind, u"CDATA") == 0 && !text.IsEmpty()) OnText(std::move(text));
                break;
            }
            default:
                scanner.ReadUntil(">");
            }
        }
    }
}

bool EkMLParser::ParseElement(Scanner& scanner) {
    const EkString name = scanner.ReadName();
    if (name.IsEmpty()) Fail(u"No element name found.");
    scanner.attributes.clear();
    bool closed = false;
    for (char delimiter; (delimiter = scanner.ReadDelimiter()) != '>';) {
        if (delimiter == '/') {
            scanner.Expect('>', u"Invalid element finishing sequence.");
            closed = true;
            break;
        }
        if (delimiter) Fail(u"Special character found where attribute expected.");
        const EkString& attribute = scanner.ReadName();
        if (attribute == u"?") {
            scanner.Expect('>', u"Invalid special element sequence.");
            closed = true;
            break;
        }
        scanner.Expect('=', u"Invalid character found where attribute expected.");
        if (--attributesLeft < 0) Fail();
        scanner.attributes.push_back({attribute, scanner.ReadValue()});
    }
    if (name[0] == u'?') {
        // An instruction: of these only a document's own encoding means something.
        const EkAttributeList list(scanner.attributes);
        if (const EkString* encoding = list.Find(u"encoding")) scanner.SetEncoding(*encoding);
        return false;
    }
    // Moved into a list of just the right size; the buffer stays for the next element.
    EkAttributeList attributes({std::make_move_iterator(scanner.attributes.begin()),
                                std::make_move_iterator(scanner.attributes.end())});
    if (OnElement(name, attributes, false)) return true;
    attributes.Clear();
    return closed && OnElement(name, attributes, true);
}
