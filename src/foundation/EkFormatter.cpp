/*
 * Turns patterns with numbered places into texts and, the other way round, picks values out of a
 * text. EkPatternReader cuts the pattern into literals and places for both. EkFormatter first
 * collects the literals and notes where each place falls among them, then inserts the arguments in
 * the order of their numbers. EkTextScan walks along pattern and text together, keeps what stands
 * at each place and converts it only when a Read method asks.
 */
#include "foundation/EkFormatter.h"

#include "foundation/EkException.h"

#include <algorithm>

namespace {

// Control characters such as tabs and line breaks count as blanks too.
constexpr bool IsBlank(char16_t c) { return c <= u' '; }

void SkipBlanks(std::u16string_view& text) {
    while (!text.empty() && IsBlank(text.front())) text.remove_prefix(1);
}

} // namespace

int EkPatternReader::ReadNumber(size_t digits) {
    int used = 0;
    const int64_t value = TextToInteger(rest.substr(0, digits), 10, &used);
    rest.remove_prefix(size_t(used));
    return int(value);
}

EkPatternReader::Step EkPatternReader::Next() {
    const auto take = [&] {
        const char16_t character = rest.front();
        rest.remove_prefix(1);
        return character;
    };
    if (rest.empty()) return Step::End;
    literal = take();
    // A '}' outside a place is dropped and the character behind it taken as it is, so "}}" gives
    // "}". At the very end it just ends the pattern.
    if (literal == u'}') {
        if (rest.empty()) return Step::End;
        literal = take();
        return Step::Literal;
    }
    if (literal != u'{') return Step::Literal;
    if (rest.starts_with(u'{')) {
        take();
        return Step::Literal;
    }
    place = {};
    place.index = ReadNumber(3);
    for (;;) {
        if (rest.empty()) throw EkException(u"Formatting string ends in an argument specification.");
        switch (const char16_t option = take()) {
        case u'}':
            return Step::Place;
        case u' ':
        case u'0':
            // The option character is itself the fill, and up to two digits behind it are the
            // width: "04" means zeros to width 4.
            place.fill = option;
            place.width = std::max(ReadNumber(2), 0);
            break;
        case u'.':
            place.precision = std::max(ReadNumber(2), 0);
            break;
        case u'+':
            place.plus = true;
            break;
        case u'x':
            place.hexadecimal = true;
            break;
        default:
            break;
        }
    }
}

EkFormatter::EkFormatter(std::u16string_view pattern) {
    EkPatternReader reader(pattern);
    std::u16string literals;
    for (;;) {
        const auto step = reader.Next();
        if (step == EkPatternReader::Step::End) break;
        if (step == EkPatternReader::Step::Literal) {
            literals += reader.literal;
            continue;
        }
        if (!reader.place.IsUsable()) continue;
        const int index = reader.place.index, position = int(literals.size());
        // The highest number decides: "{0} {2}" gives 3. Place 1 then keeps position -1, and its
        // argument is passed over.
        count = std::max(count, index + 1);
        int order = 0;
        // Places with no literal between them share a position. In "{1}{0}" both are at 0, place 1
        // with order 0 and place 0 with order 1.
        for (int i = 0; i < count; ++i) order += i != index && places[size_t(i)].position == position;
        static_cast<EkPatternPlace&>(places[size_t(index)]) = reader.place;
        places[size_t(index)].position = position;
        places[size_t(index)].order = order;
    }
    text = EkString(literals);
}

EkFormatter& EkFormatter::ArgString(std::u16string_view argument) {
    if (const Place* const place = NextPlace(); place && place->position >= 0) {
        text.Insert(place->position, argument);
        // Only places with higher numbers are still to be filled. In "{0} of {1}" place 1 starts
        // at 4, and inserting "12" at 0 moves it to 6. In "{1}{0}" place 1 stays at 0, because its
        // order puts it before place 0.
        for (int i = next + 1; i < count; ++i) {
            Place& later = places[size_t(i)];
            if (later.position > place->position ||
                (later.position == place->position && later.order > place->order))
                later.position += int(argument.size());
        }
    }
    ++next;
    return *this;
}

EkFormatter& EkFormatter::ArgText(const char* argument) {
    return ArgString(EkString::FromUTF8(argument ? argument : ""));
}

EkFormatter& EkFormatter::ArgInteger(int64_t value) {
    const Place* const place = NextPlace();
    if (!place) return *this;
    const EkString digits =
        EkString::FromInteger(value, place->hexadecimal ? 16 : 10, place->width, place->fill);
    // The sign goes in front of the filled digits: 7 in "{0+;04}" gives "+0007", one character
    // more than the width.
    return ArgString(place->plus && value > 0 ? EkString(u"+") + digits : digits);
}

EkFormatter& EkFormatter::ArgUnsigned(uint64_t value) {
    const Place* const place = NextPlace();
    if (!place) return *this;
    const EkString digits = UnsignedToText(value, place->hexadecimal ? 16 : 10, place->width, place->fill);
    return ArgString(place->plus && value != 0 ? EkString(u"+") + digits : digits);
}

// Precision and '+' count here, width and fill do not. Zero gets no sign.
EkFormatter& EkFormatter::ArgReal(double value) {
    const Place* const place = NextPlace();
    if (!place) return *this;
    const EkString number = EkString::FromReal(value, place->precision);
    return ArgString(place->plus && value > 1e-20 ? EkString(u"+") + number : number);
}

EkTextScan::EkTextScan(std::u16string_view pattern, std::u16string_view text) {
    EkPatternReader reader(pattern);
    while (!text.empty()) {
        const auto step = reader.Next();
        if (step == EkPatternReader::Step::End) return;
        if (step == EkPatternReader::Step::Place) {
            // What stands behind the place in the pattern ends the capture; a blank or nothing: any blank.
            const char16_t closing = reader.rest.empty() ? u' ' : reader.rest.front();
            // A doubled brace begins with the brace it stands for, so comparing with the raw
            // pattern works for it as well.
            const auto end = std::find_if(text.begin(), text.end(), [&](char16_t c) {
                return IsBlank(closing) ? IsBlank(c) : c == closing;
            });
            std::u16string_view captured = text.substr(0, size_t(end - text.begin()));
            text.remove_prefix(captured.size());
            // The pattern's own '+' would end an integer before it begins.
            if (reader.place.plus && captured.starts_with(u'+')) captured.remove_prefix(1);
            if (reader.place.IsUsable())
                captures[size_t(reader.place.index)] = {EkString(captured), reader.place.hexadecimal};
            // Counts places as they are met, while the captures are filed under their numbers.
            ++count;
        } else if (IsBlank(reader.literal)) {
            // A blank in the pattern needs at least one in the text, but then matches a run of any
            // length.
            if (!IsBlank(text.front())) return;
            SkipBlanks(reader.rest);
            SkipBlanks(text);
        } else {
            if (text.front() != reader.literal) return;
            text.remove_prefix(1);
        }
    }
}

// Does not advance `next`; that is left to the callers, which differ in what they do when there is
// no digit.
int64_t EkTextScan::Parse(int& used) const {
    const Capture capture = GetNext();
    return TextToInteger(capture.text, capture.hexadecimal ? 16 : 10, &used);
}

EkTextScan& EkTextScan::ReadInt64(int64_t& value) {
    if (next >= count) return *this;
    int used;
    value = Parse(used);
    ++next;
    return *this;
}

EkTextScan& EkTextScan::ReadReal(double& value) {
    if (next >= count) return *this;
    value = TextToReal(GetNext().text);
    ++next;
    return *this;
}

EkTextScan& EkTextScan::ReadFloat(float& value) {
    // Starting from the old value keeps it when no place is left to read.
    double real = value;
    ReadReal(real);
    value = float(real);
    return *this;
}
