#pragma once

#include "foundation/EkString.h"
#include "io/EkAttributeList.h"

#include <cstdint>
#include <limits>
#include <string>
#include <string_view>

// Reads markup, XML documents and rich text alike, and reports what it finds. More tolerant than XML: values
// may stand without quotes, a comment or a declaration may stand anywhere.
class EkMLParser {
  public:
    virtual ~EkMLParser() = default;

    // True when a callback stopped the parser or any markup was read.
    bool Parse(std::string_view document);
    bool Parse(std::u16string_view text);

    // Throws "Invalid file contents. " and the fault.
    [[noreturn]] static void Fail(const EkString& fault = {});

  protected:
    // An element starts or ends; one that closes itself is reported twice. The list may be moved out.
    // True stops the parser.
    virtual bool OnElement(const EkString& name, EkAttributeList& attributes, bool closing) = 0;
    // Every run of blanks in the text is one space, also at its ends.
    virtual bool OnText(EkString) { return false; }

    // Reading fails beyond it.
    int64_t attributesLeft = std::numeric_limits<int64_t>::max();

  private:
    class Scanner;

    bool ParseElement(Scanner& scanner);
};

// The characters that texts and values hold as entities.
inline constexpr EkString::Entity EkXMLEntities[] = {{u'&', u"amp"},   {u'<', u"lt"},   {u'>', u"gt"},
                                                     {u'\'', u"apos"}, {u'"', u"quot"}, {u'\n', u"#10"}};
// A text as it stands in markup, without the characters that XML forbids. For names, replies and whatever
// else isn't markup but becomes a part of it.
EkString EscapeMarkup(std::u16string_view text);
void AppendEscapedMarkup(std::u16string& target, std::u16string_view text);
// What separates names: no name can hold it.
constexpr bool IsMarkupDelimiter(char32_t c) {
    return c == '<' || c == '>' || c == '"' || c == '/' || c == '!' || c == '=';
}
