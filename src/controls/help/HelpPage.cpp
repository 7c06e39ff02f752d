#include "controls/help/HelpPage.h"

#include "foundation/EkFormatter.h"
#include "gui/EkCaptionButton.h"
#include "gui/EkControl.h"
#include "io/EkXMLItem.h"
#include "richtext/EkSTML.h"

namespace {

// What help texts mark.
constexpr EkString tagSets = u"<tagset name=name><b><cred></tagset>"
                             u"<tagset name=shortcut><p><cgreen></tagset>"
                             u"<tagset name=shortcutnop><cgreen></tagset>"
                             u"<tagset name=control><cgreen></tagset>"
                             u"<tagset name=value><cgreen></tagset>"
                             u"<tagset name=reference><cred><i></tagset>"
                             u"<tagset name=symbol><cgreen></tagset>"
                             u"<tagset name=example><i></tagset>"
                             u"<tagset name=range><cgreen></tagset>";

EkString MakeHeading(const EkString& text) {
    return u"<center invert=1 singleline=1><l2>" + text + u"</l2></center>";
}

// Lines between the tags of a file are for whoever writes it: they would become empty ones here.
EkString JoinLines(std::u16string_view text) {
    EkString joined;
    while (!text.empty()) {
        const size_t end = text.find(u">\n");
        joined += text.substr(0, end == text.npos ? end : end + 1);
        if (end == text.npos) break;
        const size_t next = text.find_first_not_of(u" \t\r\n", end + 1);
        if (next == text.npos) break;
        if (text[next] != u'<') joined += u' ';
        text.remove_prefix(next);
    }
    return joined;
}

// Each text is read by itself, since some are written by users: what one leaves open ends with it.
void AddText(EkSTML& page, const EkString& text) {
    page.Append(u"<justify><s/></justify>");
    page.Append(JoinLines(text));
}

void CollectChildHelp(const EkControl& control, EkStringList& texts) {
    if (!control.described) return;
    for (const auto& button : control.captionButtons)
        if (button->shown && !button->description.IsEmpty()) texts.push_back(button->description);
    for (const EkControl* const child : control.GetChildren()) {
        if (!child->IsVisible() || !child->inHelpDocumentation) continue;
        if (child->helpGroup) {
            CollectChildHelp(*child, texts);
            continue;
        }
        EkXMLItem element;
        child->StoreHelp(element);
        if (const EkString* const info = element.FindAttribute(u"info")) texts.push_back(*info);
    }
}

} // namespace

HelpPage MakeHelpPage(EkControl& control) {
    // The last one that has a text counts.
    EkXMLItem element;
    EkControl* subject = &control;
    for (; !subject->IsRoot() && subject->useParentHelp; subject = subject->GetParent())
        subject->StoreHelp(element);
    subject->StoreHelp(element);

    EkStringList childTexts;
    CollectChildHelp(*subject, childTexts);
    const EkString* const info = element.FindAttribute(u"info");
    const EkString* const usage = element.FindAttribute(u"control");
    EkString lines;
    for (const auto& item : element.GetItems())
        if (CompareTextNoCase(item->GetName(), u"controlitem") == 0)
            lines += u"<li>" + item->GetText() + u"</li>";
    const bool hasMeaning = info || !childTexts.empty(), hasUsage = usage || !lines.IsEmpty();
    if (!hasMeaning && !hasUsage) return {subject, nullptr};

    auto page = std::make_unique<EkSTML>(tagSets);
    if (hasMeaning && hasUsage) page->Append(MakeHeading(Translate(u"Control meaning")));
    if (info) AddText(*page, *info);
    for (const EkString& text : childTexts) AddText(*page, text);
    if (!childTexts.empty())
        page->Append(
            u"<p/><p><i><cgreen>" +
            Translate(u"Move mouse cursor on a control and press F1 to get detailed info about it. If the "
                      u"F1 key is captured by another application, try using Ctrl+F1, Shift+F1 or another "
                      u"combination.") +
            u"</cgreen></i></p>");
    if (!hasUsage) return {subject, std::move(page)};
    if (hasMeaning) page->Append(u"<p/>");
    page->Append(MakeHeading(Translate(u"General control usage")) + u"<tr><td><justify></justify>" +
                 (usage ? *usage : EkString()) + lines + u"</td></tr>");
    return {subject, std::move(page)};
}
