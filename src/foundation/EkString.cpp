/*
 * Keeps texts as values that share a counted block of characters until one holder wants to change
 * them. Methods that edit in place call Reserve, which gives this string a block of its own, write
 * into it and finish with SetLength, which sets the length and the closing zero. Others build a
 * std::u16string and assign the result, so the old characters stay readable until then.
 * Comparisons run through CompareFolded and differ in how they fold a character.
 */
#include "foundation/EkString.h"

#include "foundation/EkCharFilter.h"
#include "foundation/EkList.h"
#include "foundation/Translate.h"
#include "foundation/UTF8.h"
#include "foundation/WordMatch.h"

#include <bit>
#include <charconv>
#include <cmath>
#include <cstring>
#include <new>

namespace {

// At this limit Reserve rounds 2^31 + 10 bytes up to 2^32, and the capacity, 2147483643, still
// fits in int32_t.
constexpr size_t largest = 1 << 30; // characters in one text

constexpr bool IsBlank(char16_t c) { return c <= u' '; }
constexpr bool IsDigit(char16_t c) { return c >= u'0' && c <= u'9'; }
constexpr char16_t Lower(char16_t c) { return c >= u'A' && c <= u'Z' ? char16_t(c + 32) : c; }
constexpr char16_t Upper(char16_t c) { return c >= u'a' && c <= u'z' ? char16_t(c - 32) : c; }

// Units that are equal skip the fold. If one text is the start of the other, the next character of
// the longer one decides: "ab" against "abc" gives -99.
template <class Fold> int CompareFolded(std::u16string_view a, std::u16string_view b, Fold&& fold) {
    const size_t common = std::min(a.size(), b.size());
    for (size_t i = 0; i < common; ++i) {
        if (a[i] == b[i]) continue;
        const int difference = int(fold(a[i])) - int(fold(b[i]));
        if (difference != 0) return difference;
    }
    return a.size() > common ? int(fold(a[common])) : b.size() > common ? -int(fold(b[common])) : 0;
}

template <class Convert> EkString Converted(std::u16string_view text, Convert&& convert) {
    std::u16string result(text);
    for (char16_t& c : result) c = convert(c);
    return EkString(result);
}

// Fills the buffer from its end, lowest digit first: 255 in base 16 gives 'F' twice. The base must
// be 2 to 16. 128 units hold 64 binary digits or a fill up to 99, plus the sign.
EkString DigitsToText(uint64_t value, bool negative, int base, int width, char16_t fill) {
    char16_t text[128];
    char16_t* const end = std::end(text);
    char16_t* start = end;
    // Runs at least once, so that 0 becomes "0" and not an empty text.
    do {
        *--start = u"0123456789ABCDEF"[value % unsigned(base)];
        value /= unsigned(base);
    } while (value != 0);
    while (end - start < std::min(width, 99)) *--start = fill;
    if (negative) *--start = u'-';
    return EkString({start, size_t(end - start)});
}

} // namespace

EkString::EkString(std::u16string_view text) { Append(text); }

EkString& EkString::operator=(const EkString& other) noexcept {
    // Sharing before releasing keeps the block alive when a string is assigned to itself.
    if (other.block) other.Share();
    if (block) Release();
    data = other.data;
    length = other.length;
    block = other.block;
    return *this;
}

EkString& EkString::operator=(EkString&& other) noexcept {
    // Without this test Forget would empty a string that is moved onto itself.
    if (this == &other) return *this;
    if (block) Release();
    data = other.data;
    length = other.length;
    block = other.block;
    other.Forget();
    return *this;
}

// The last holder destroys the block. `data` still points into it afterwards, so callers must set
// a new one at once.
void EkString::Release() noexcept {
    if (block->holders.fetch_sub(1, std::memory_order_acq_rel) == 1) {
        block->~Block();
        ::operator delete(block);
    }
}

// A block with one holder and enough room is used as it is; borrowed, shared or too small ones are
// copied to a new block. For 5 characters that takes 8 + 12 = 20 bytes, rounded up to 32, which
// gives room for 11.
char16_t* EkString::Reserve(size_t characters) {
    const bool own = block && block->holders.load(std::memory_order_acquire) == 1;
    if (own && size_t(block->capacity) >= characters) return block->Text();
    // Thrown before anything changes, so the string keeps its text.
    if (characters > largest) throw EkException(Translate(u"Out of memory."));
    // Powers of two, so that repeated appending costs constant time.
    const size_t bytes = std::bit_ceil(sizeof(Block) + (characters + 1) * sizeof(char16_t));
    Block* const fresh = new (::operator new(bytes)) Block;
    fresh->capacity = int32_t((bytes - sizeof(Block)) / sizeof(char16_t)) - 1;
    const int kept = std::min(length, int(characters));
    std::memcpy(fresh->Text(), data, size_t(kept) * sizeof(char16_t));
    fresh->Text()[kept] = 0;
    // Released after the copy, because `data` may point into the old block.
    if (block) Release();
    block = fresh;
    data = fresh->Text();
    length = kept;
    return fresh->Text();
}

// Any length but 0 needs a Reserve for at least as many characters before it, since the zero is
// written into the block. Length 0 gives the block back and returns to the borrowed empty text.
void EkString::SetLength(int characters) {
    if (characters == 0) {
        Clear();
        return;
    }
    length = characters;
    block->Text()[characters] = 0;
}

// Works in place: `kept` cannot overtake `i`, so no character is overwritten before it has been
// tested. Reserve comes first because the characters may be shared or borrowed.
template <class Keep> void EkString::KeepOnly(Keep&& keep) {
    char16_t* const text = Reserve(size_t(length));
    int kept = 0;
    for (int i = 0; i < length; ++i)
        if (keep(text[i])) text[kept++] = text[i];
    SetLength(kept);
}

EkString EkString::FromUTF8(std::string_view text) {
    EkString result;
    if (text.empty()) return result;
    // No sequence gives more units than it has bytes.
    char16_t *const start = result.Reserve(text.size()), *end = start;
    const auto put = [&](char16_t unit) { *end++ = unit; };
    // The leading plain characters are copied directly. A zero byte ends this run too, and the
    // decoder takes over from there.
    size_t plain = 0;
    while (plain < text.size() && text[plain] > 0) put(char16_t(text[plain++]));
    // One decoder for all the remaining bytes, since it is fed a byte at a time and a sequence
    // spans several calls.
    UTF8Decoder decoder;
    for (char byte : text.substr(plain)) decoder.Decode(static_cast<unsigned char>(byte), put);
    result.SetLength(int(end - start));
    return result;
}

std::string EkString::ToUTF8() const {
    std::string result;
    result.reserve(size_t(length));
    AppendUTF8(result, *this);
    return result;
}

// Joins surrogate pairs before encoding: D83D DE00 gives 0x10000 + 0xF400 + 0x200 = 0x1F600,
// written as F0 9F 98 80.
void AppendUTF8(std::string& target, std::u16string_view text) {
    for (size_t i = 0; i < text.size(); ++i) {
        char32_t value = text[i];
        if (value < 0x80) {
            target += char(value);
            continue;
        }
        if (value >= 0xD800 && value < 0xE000) {
            const bool pair = value < 0xDC00 && i + 1 < text.size() && (text[i + 1] & 0xFC00) == 0xDC00;
            // Half a pair has no UTF-8 form and is left out of the result.
            if (!pair) continue;
            value = 0x10000 + ((value - 0xD800) << 10) + (text[++i] - 0xDC00);
        }
        // Two bytes reach up to 0x7FF: "é", 0xE9, becomes C3 A9.
        if (value < 0x800)
            target += char(0xC0 | value >> 6);
        else {
            if (value < 0x10000)
                target += char(0xE0 | value >> 12);
            else {
                target += char(0xF0 | value >> 18);
                target += char(0x80 | (value >> 12 & 0x3F));
            }
            target += char(0x80 | (value >> 6 & 0x3F));
        }
        target += char(0x80 | (value & 0x3F));
    }
}

void EkString::AppendRepeated(char16_t character, int count) {
    if (count <= 0) return;
    const int old = length;
    std::fill_n(Reserve(size_t(old) + size_t(count)) + old, count, character);
    SetLength(old + count);
}

// Constructor, Append and += all end here. `held` adds a holder when `text` lies in this string's
// own block, which forces Reserve to copy, so the source is neither freed nor shifted while it is
// read.
void EkString::Insert(int index, std::u16string_view text) {
    if (text.empty()) return;
    index = std::clamp(index, 0, length);
    // Reserve may free the characters that `text` shows when they are this string's own.
    const EkString held = text.data() >= data && text.data() <= data + length ? *this : EkString();
    const int old = length;
    char16_t* const place = Reserve(size_t(old) + text.size()) + index;
    // The tail overlaps its new place, hence memmove. "XY" at 1 in "abc" first moves "bc" to index
    // 3, then fills the gap: "aXYbc".
    std::memmove(place + text.size(), place, size_t(old - index) * sizeof(char16_t));
    std::memcpy(place, text.data(), text.size() * sizeof(char16_t));
    SetLength(old + int(text.size()));
}

// An index outside the text or a count below 1 changes nothing and leaves the block shared. Too
// large a count is cut, so callers may pass `length` for "the rest".
void EkString::Delete(int index, int count) {
    if (index < 0 || index >= length) return;
    count = std::min(count, length - index);
    if (count <= 0) return;
    // Needed although the text gets shorter, since the characters may be shared or borrowed.
    char16_t* const text = Reserve(size_t(length));
    std::memmove(text + index, text + index + count, size_t(length - index - count) * sizeof(char16_t));
    SetLength(length - count);
}

// Without a hit nothing is copied. The replacement may be a part of this string, which is not
// replaced before the end.
int EkString::ReplaceChar(char16_t character, std::u16string_view replacement) {
    if (FindChar(character) < 0) return 0;
    std::u16string result;
    int count = 0;
    for (char16_t c : *this) {
        if (c == character) {
            result += replacement;
            ++count;
        } else
            result += c;
    }
    *this = EkString(result);
    return count;
}

// Positions refer to the unchanged text: "ab" to "c" in "xAByab" hits at 1 and 4 and gives "xcyc".
// An empty `find` has no hit, which keeps the loop from standing still.
int EkString::ReplaceNoCase(std::u16string_view find, std::u16string_view replacement) {
    std::u16string result;
    int count = 0, position = 0;
    for (int hit; (hit = FindNoCase(find, position)) >= 0; position = hit + int(find.size())) {
        result += View().substr(size_t(position), size_t(hit - position));
        result += replacement;
        ++count;
    }
    if (count > 0) *this = EkString(result += View().substr(size_t(position)));
    return count;
}

EkString EkString::ToUpperCase() const { return Converted(*this, Upper); }
EkString EkString::ToLowerCase() const { return Converted(*this, Lower); }

void EkString::TrimLeft() {
    int start = 0;
    while (start < length && IsBlank(data[start])) ++start;
    // With nothing to trim the count is 0, and Delete returns without copying.
    Delete(0, start);
}

void EkString::TrimRight() {
    int end = length;
    while (end > 0 && IsBlank(data[end - 1])) --end;
    Delete(end, length);
}

void EkString::Trim() {
    // Cutting the end first leaves fewer characters for TrimLeft to move.
    TrimRight();
    TrimLeft();
}

// Blanks and digits may be mixed: "12 Gain" becomes "Gain", but "3rd" also becomes "rd".
void EkString::TrimLeftBlanksAndDigits() {
    int start = 0;
    while (start < length && (IsBlank(data[start]) || IsDigit(data[start]))) ++start;
    Delete(0, start);
}

void EkString::TrimRightBlanksAndDigits() {
    int end = length;
    while (end > 0 && (IsBlank(data[end - 1]) || IsDigit(data[end - 1]))) --end;
    Delete(end, length);
}

void EkString::RemoveBlanks() {
    KeepOnly([](char16_t c) { return !IsBlank(c); });
}

// Zeros stay as well; carriage returns go, so that "\r\n" becomes "\n".
void EkString::RemoveControlCharacters() {
    KeepOnly([](char16_t c) { return c >= u' ' || c == u'\t' || c == u'\n' || c == 0; });
}

// Replaces one for one, so length and indices stay the same.
void EkString::ControlsToSpaces() {
    *this = Converted(*this, [](char16_t c) { return IsBlank(c) ? u' ' : c; });
}

void EkString::FilterCharacters(const EkCharFilter::Interface& filter) {
    KeepOnly([&](char16_t c) { return filter.Accepts(c); });
}

// Each '&' is copied first and overwritten if a name from the table and a ';' follow; otherwise it
// stays. The first matching entry wins. A decoded '&' is not read again, as the search goes on
// behind the ';'.
EkString EkString::DecodeEntities(const Entity* table, size_t count) const {
    if (FindChar(u'&') < 0) return *this;
    std::u16string result;
    for (size_t i = 0; i < size_t(length); ++i) {
        result += data[i];
        if (data[i] != u'&') continue;
        for (const Entity* entity = table; entity != table + count; ++entity) {
            const size_t end = i + 1 + entity->name.size();
            // The test of `end` comes first, so the name and its ';' are known to lie inside the
            // text.
            if (end < size_t(length) && data[end] == u';' &&
                CompareTextNoCase(View().substr(i + 1, entity->name.size()), entity->name) == 0) {
                result.back() = entity->character;
                i = end;
                break;
            }
        }
    }
    return EkString(result);
}

int EkString::FindChar(char16_t character, int start) const {
    const size_t found = View().find(character, size_t(std::max(start, 0)));
    return found == std::u16string_view::npos ? -1 : int(found);
}

int EkString::FindCharReverse(char16_t character, int start) const {
    // As size_t a negative start would be huge and search the whole text.
    if (start < 0) return -1;
    const size_t found = View().rfind(character, size_t(start));
    return found == std::u16string_view::npos ? -1 : int(found);
}

// Folds A-Z only, so accents count here, unlike in CompareTextNoCase. ReplaceNoCase and
// SplitByString rely on -1 for an empty pattern.
int EkString::FindNoCase(std::u16string_view pattern, int start) const {
    if (pattern.empty() || start > length) return -1;
    const auto found = std::search(begin() + std::max(start, 0), end(), pattern.begin(), pattern.end(),
                                   [](char16_t a, char16_t b) { return Lower(a) == Lower(b); });
    return found == end() ? -1 : int(found - begin());
}

EkString EkString::Substring(int index, int count) const {
    if (index < 0 || index > length) return {};
    // Subtracting instead of adding index and count avoids an overflow with the default count.
    count = std::min(count, length - index);
    if (count <= 0) return {};
    return count == length ? *this : EkString(View().substr(size_t(index), size_t(count)));
}

// True for an empty text, so callers who need a number must test for that first.
bool EkString::IsDigits() const { return std::all_of(begin(), end(), IsDigit); }

// ",a,,b," gives "a", "" and "b". `parts` is not emptied before.
void EkString::Split(char16_t separator, EkList<EkString>& parts) const {
    int start = 0;
    while (start < length && data[start] == separator) ++start;
    while (start < length) {
        int end = FindChar(separator, start);
        if (end < 0) end = length;
        parts.Add(Substring(start, end - start));
        start = end + 1;
    }
}

// The separator is found without regard to case. An empty one gives the whole text as one part.
void EkString::SplitByString(std::u16string_view separator, EkList<EkString>& parts) const {
    int start = 0;
    while (start < length) {
        int end = FindNoCase(separator, start);
        if (end < 0) end = length;
        parts.Add(Substring(start, end - start));
        start = end + int(separator.size());
    }
}

int EkString::Compare(std::u16string_view a, std::u16string_view b) {
    return CompareFolded(a, b, FoldAccent);
}

int CompareTextNoCase(std::u16string_view a, std::u16string_view b) {
    // The accent goes first: Lower knows only A-Z and would leave an accented capital as it is.
    return CompareFolded(a, b, [](char16_t c) { return Lower(FoldAccent(c)); });
}

// A part of digits alone joins the word before it, so "2" after "Filter" makes "Filter 2". At the
// start it becomes a word of its own.
EkStringList SplitIntoWords(const EkString& text) {
    EkStringList words, parts;
    text.Split(u' ', parts);
    for (int i = 0; i < parts.GetCount(); ++i) {
        EkString& word = parts[size_t(i)];
        word.FilterCharacters(EkCharFilter::AlphaStrictFilter);
        if (word.IsEmpty()) continue;
        if (word.IsDigits() && !words.empty())
            words.back() += EkString(u" ") + word;
        else
            words.Add(word);
    }
    return words;
}

// ScoreWords receives two tests: a strict one in which case counts, and a loose one without case.
// Both ignore accents.
int EkString::WordMatchScore(std::u16string_view other) const {
    const auto isSame = [](const EkString& a, const EkString& b) { return Compare(a, b) == 0; };
    const auto isAlike = [](const EkString& a, const EkString& b) { return CompareTextNoCase(a, b) == 0; };
    return ScoreWords(SplitIntoWords(*this), SplitIntoWords(EkString(other)), isSame, isAlike);
}

// Takes the low 8 bits of each unit: "RIFF" gives 0x46464952. A shorter text leaves the upper
// bytes 0.
uint32_t EkString::ToFourCC() const {
    uint32_t code = 0;
    for (int i = 0; i < std::min(length, 4); ++i) code |= uint32_t(data[i] & 0xFF) << (8 * i);
    return code;
}

EkString EkString::FromInteger(int64_t value, int base, int width, char16_t fill) {
    // Negating as unsigned also gives the right magnitude for the smallest int64_t, whose positive
    // value does not fit.
    return DigitsToText(value < 0 ? 0 - uint64_t(value) : uint64_t(value), value < 0, base, width, fill);
}

EkString UnsignedToText(uint64_t value, int base, int width, char16_t fill) {
    return DigitsToText(value, false, base, width, fill);
}

EkString EkString::FromReal(double value, int precision) {
    char text[512]; // the largest double has 309 digits before the point, the precision adds up to 99
    const auto format = precision < 10 ? std::chars_format::fixed : std::chars_format::general;
    // A precision below 0 counts as 0, one above 99 as 99, which keeps the result within the
    // buffer.
    const auto result = std::to_chars(text, std::end(text), value, format, std::clamp(precision, 0, 99));
    return FromUTF8({text, size_t(result.ptr - text)});
}

// Takes neither leading blanks nor '+'. "12ab" gives 12 with `used` 2 in base 10, and 4779 with
// `used` 4 in base 16. Too many digits wrap around, which unsigned arithmetic allows.
int64_t TextToInteger(std::u16string_view text, int base, int* used) {
    size_t i = !text.empty() && text[0] == u'-';
    const bool negative = i == 1;
    uint64_t value = 0;
    for (; i < text.size(); ++i) {
        const char16_t c = Lower(text[i]);
        // `base` itself marks a character that is no digit.
        const int digit = IsDigit(c) ? c - u'0' : c >= u'a' && c <= u'f' ? c - u'a' + 10 : base;
        if (digit >= base) break;
        value = value * unsigned(base) + unsigned(digit);
    }
    if (used) *used = int(i);
    return int64_t(negative ? 0 - value : value);
}

double TextToReal(std::u16string_view text) {
    while (!text.empty() && IsBlank(text.front())) text.remove_prefix(1);
    // std::from_chars refuses a leading '+', so it is taken off here.
    const bool plus = !text.empty() && text.front() == u'+';
    if (plus) text.remove_prefix(1);
    // Letters other than the exponent's would be "nan", "inf" and their like.
    std::string number;
    for (char16_t c : text) {
        if (!IsDigit(c) && c != u'.' && c != u'-' && c != u'+' && c != u'e' && c != u'E') break;
        number += char(c);
    }
    // Without its plus, "+-5" would pass as -5.
    if (plus && number.starts_with('-')) return 0;
    double value = 0;
    const auto result = std::from_chars(number.data(), number.data() + number.size(), value);
    if (result.ec != std::errc::result_out_of_range) return value;
    // The value is left untouched then. Too large or too small? That tells the power of ten of the first
    // digit.
    const size_t exponent = std::min(number.find_first_of("eE"), number.size());
    // "1e400" gives 1 - 0 + 400 = 401, too large; "0.001e-400" gives 1 - 4 - 400 = -403, too
    // small. A digit from 1 to 9 exists, since zero is not out of range.
    const size_t point = std::min(number.find('.'), exponent), first = number.find_first_of("123456789");
    // Indices of `number` fit `text`, whose blanks and plus are gone. 18 characters cannot
    // overflow TextToInteger. Without an exponent the scale starts at a character that is no
    // number, or at the end, and counts as 0.
    std::u16string_view scale = text.substr(std::min(exponent + 1, number.size()), 18);
    if (scale.starts_with(u'+')) scale.remove_prefix(1);
    const int64_t power = int64_t(point) - int64_t(first) + TextToInteger(scale);
    const double limit = power < 0 ? 0.0 : std::numeric_limits<double>::max();
    return number[0] == '-' ? -limit : limit;
}

EkString operator+(const EkString& a, std::u16string_view b) {
    // The copy shares the block of `a`, so Append has to make a new one and `a` stays unchanged.
    EkString result = a;
    result.Append(b);
    return result;
}

EkString JoinWithDash(const EkString& a, const EkString& b) {
    if (a.IsEmpty()) return b;
    return b.IsEmpty() ? a : a + u" - " + b;
}

// A binary search: the list must be sorted by EkTextLess. The bound may be a greater text, hence
// the second comparison.
int EkStringList::Find(std::u16string_view text) const {
    const auto found = std::lower_bound(begin(), end(), text, EkTextLess{});
    return found != end() && CompareTextNoCase(*found, text) == 0 ? int(found - begin()) : -1;
}

EkString EkStringList::Join(std::u16string_view separator) const {
    EkString result;
    for (size_t i = 0; i < size(); ++i) {
        if (i > 0) result += separator;
        result += (*this)[i];
    }
    return result;
}
