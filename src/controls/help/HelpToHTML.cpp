#include "controls/help/HelpToHTML.h"

#include "foundation/EkException.h"
#include "foundation/EkList.h"
#include "io/EkMLParser.h"

namespace {

struct Tag {
    std::u16string_view name, opening, closing;
};

constexpr Tag tags[] = {
    {u"name", u"<span class=\"name\">", u"</span>"},
    {u"shortcut", u"<span class=\"shortcut\">", u"</span>"},
    {u"shortcutnop", u"<span class=\"shortcutnop\">", u"</span>"},
    {u"control", u"<span class=\"control\">", u"</span>"},
    {u"value", u"<span class=\"value\">", u"</span>"},
    {u"range", u"<span class=\"range\">", u"</span>"},
    {u"reference", u"<span class=\"reference\">", u"</span>"},
    {u"symbol", u"<span class=\"symbol\">", u"</span>"},
    {u"example", u"<span class=\"example\">", u"</span>"},
    {u"cred", u"<span class=\"cred\">", u"</span>"},
    {u"cblue", u"<span class=\"cblue\">", u"</span>"},
    {u"cgreen", u"<span class=\"cgreen\">", u"</span>"},
    {u"p", u"<br />", u""},
    {u"l1", u"<h2>", u"</h2>"},
    {u"l2", u"<h1>", u"</h1>"},
    {u"l3", u"<h1>", u"</h1>"},
    {u"b", u"<b>", u"</b>"},
    {u"i", u"<i>", u"</i>"},
    {u"li", u"<li>", u"</li>"},
    {u"center", u"<center>", u"</center>"},
    {u"tr", u"<table><tr>", u"</tr></table>"}, // each row has columns of its own
    {u"td", u"<td>", u"</td>"},
};

class Converter final : EkMLParser {
  public:
    Converter(const EkString& markup, const EkString& image) : image(image) {
        try {
            Parse(markup.View());
        } catch (const EkException&) { // a text that only looks like markup
            html = EscapeHTML(markup);
            open.clear();
        }
        CloseDownTo(0);
    }
    EkString html;

  private:
    bool OnElement(const EkString& name, EkAttributeList& attributes, bool closing) override {
        if (CompareTextNoCase(name, u"img") == 0) {
            if (!closing && attributes.Find(u"icon")) html += image;
            return false;
        }
        const auto* const tag = std::ranges::find_if(
            tags, [&](const Tag& each) { return CompareTextNoCase(each.name, name) == 0; });
        if (tag == std::end(tags)) return false;
        if (!closing) {
            html += tag->opening;
            if (!tag->closing.empty()) open.push_back(tag);
            return false;
        }
        const auto last = std::find(open.rbegin(), open.rend(), tag);
        if (last != open.rend()) CloseDownTo(size_t(open.rend() - last) - 1);
        return false;
    }

    bool OnText(EkString text) override {
        html += EscapeHTML(text);
        return false;
    }

    void CloseDownTo(size_t count) {
        for (; open.size() > count; open.pop_back()) html += open.back()->closing;
    }

    const EkString& image;
    EkList<const Tag*> open;
};

} // namespace

EkString HelpToHTML(const EkString& markup, const EkString& image) { return Converter(markup, image).html; }

EkString EscapeHTML(std::u16string_view text) {
    EkString escaped = EscapeMarkup(text);
    escaped.ReplaceNoCase(u"&apos;", u"'"); // HTML 4 doesn't know it
    return escaped;
}

std::string ToASCIIHTML(std::u16string_view html) {
    std::string ascii;
    for (size_t i = 0; i < html.size(); ++i) {
        char32_t character = html[i];
        if (character >= 0xD800 && character < 0xDC00 && i + 1 < html.size())
            character = 0x10000 + ((character & 0x3FF) << 10) + (html[++i] & 0x3FF);
        if (character < 0x80)
            ascii += char(character);
        else
            ascii += "&#" + std::to_string(uint32_t(character)) + ";";
    }
    return ascii;
}
