/*
 * Turns markup into the items of a document, then measures and draws them. The parser hands tags
 * and text to Reader, which finds a tag in its table or else replays the tag sets of that name.
 * The handlers share the open container, the open paragraph and the stacks of styles, and text
 * joins the last run of that paragraph. A Reader serves one markup only, while the items stay in
 * the document. Sizes and drawing go through a context made for the content and drawer at hand,
 * and heights must be computed before anything is drawn.
 */
#include "richtext/EkSTML.h"

#include "foundation/EkException.h"
#include "io/EkMLParser.h"
#include "richtext/EkSTMLParagraph.h"
#include "richtext/EkSTMLTable.h"

// Builds items from markup. Pairs of tags need not match: each closing one takes back what it can.
class EkSTML::Reader final : EkMLParser {
  public:
    explicit Reader(EkSTML& document) : document(document) {}

    // Notes how many items there were, so that a failed parse removes those of this markup and
    // leaves the ones above it.
    void Read(const EkString& markup) {
        const int count = document.items.GetCount();
        try {
            Parse(markup.View());
        } catch (const EkException&) { // it is a text that only looks like markup
            document.items.Truncate(count);
            // It takes a fresh reader, because the container, paragraph and rows of this one may
            // point into the items just removed.
            Reader(document).OnText(markup);
        }
    }

  private:
    // What a closing tag takes back. The first value is that of the document and stays.
    struct Stack : EkList<int> {
        // Starts as one element with the value `first`. Change never removes it, so back() stays
        // valid however many stray closing tags arrive.
        explicit Stack(int first) : EkList<int>(1, first) {}
        void Change(bool closing, int value) {
            if (!closing)
                push_back(value);
            else if (size() > 1)
                pop_back();
        }
    };
    struct Tag {
        std::u16string_view name;
        void (Reader::*handle)(const EkAttributeList& attributes, bool closing, int value);
        // Handed on to the handler, which decides whether it is a font, a colour, an opacity, an
        // alignment or a flag.
        int value = 0;
    };
    static const Tag tags[];

    // Rows inside each other; each level costs twice the time of the one above.
    static constexpr int deepestRow = 8;
    // Tag sets may hold others, and themselves.
    static constexpr int longestReplay = 32;

    bool OnElement(const EkString& name, EkAttributeList& attributes, bool closing) override {
        Handle(name, attributes, closing);
        // Everything this tag set off is done by now, so the next tag of the markup has the full
        // allowance again.
        replayed = 0;
        return false;
    }

    // Inside a tagset, tags are recorded and not carried out. The tagset tag itself is caught
    // first and never recorded, so a replay can't change the list of sets while Replay walks
    // through it. Built-in names go before sets: one called "b" is never replayed.
    void Handle(const EkString& name, const EkAttributeList& attributes, bool closing) {
        if (CompareTextNoCase(name, u"tagset") == 0) {
            if (!closing) document.tagSets.push_back({attributes.Get(u"name"), {}});
            isDefining = !closing;
        } else if (isDefining) {
            document.tagSets.back().elements.push_back({name, attributes, closing});
        } else if (const Tag* const tag = FindTag(name)) {
            (this->*tag->handle)(attributes, closing, tag->value);
        } else {
            Replay(name, closing);
        }
    }

    static const Tag* FindTag(const EkString& name);

    // All sets of that name are replayed, in the order of their definition. For a set of b and
    // cred, opening it opens b, then cred; closing it goes backwards and closes cred, then b.
    // Closing tags recorded in the set are passed over then, as they opened nothing.
    void Replay(const EkString& name, bool closing) {
        for (const TagSet& set : document.tagSets) {
            if (CompareTextNoCase(set.name, name) != 0) continue;
            const int count = set.elements.GetCount();
            for (int i = 0; i < count; ++i) {
                const Element& element = set.elements[size_t(closing ? count - 1 - i : i)];
                if (closing && element.closing) continue;
                // The count is shared by all nested replays. A set that holds itself thus ends
                // after 32 tags in total, and not after 32 on each level.
                if (++replayed > longestReplay) return;
                Handle(element.name, element.attributes, closing || element.closing);
            }
        }
    }

    // ---- Text ----

    bool OnText(EkString text) override {
        // Between the cells of a row text has no place to go and is dropped, such as the line
        // breaks that separate tags.
        if (!container) return false;
        if (!paragraph) NewParagraph();
        // As long as the first run is empty, this text begins the paragraph and loses its leading
        // blanks.
        if (paragraph->runs.size() == 1 && paragraph->runs[0].IsEmpty()) text.TrimLeft();
        paragraph->runs.back().text += text;
        return false;
    }

    // Needs an open container. A new paragraph must already have a run, since ApplyRunAttributes
    // writes to the last one.
    EkSTMLParagraph& NewParagraph() {
        paragraph =
            &container->Add(std::make_shared<EkSTMLParagraph>(uint8_t(alignment), document.singleLine));
        ApplyRunAttributes();
        return *paragraph;
    }

    void ApplyRunAttributes() {
        EkSTMLParagraph::Run& run = paragraph->runs.back();
        run.style = styles.back();
        run.color = colors.back();
        run.alpha = uint8_t(alphas.back());
        run.inverted = inverted > 0;
    }

    // An empty last run is used again, so b followed by cred makes one run with both. The handlers
    // change their stacks before they call this; a style set between two cells therefore still
    // holds in the next one.
    void StartRun() {
        if (!container) return;
        if (!paragraph) NewParagraph();
        if (!paragraph->runs.back().IsEmpty()) paragraph->runs.emplace_back();
        ApplyRunAttributes();
    }

    void OnStyle(const EkAttributeList&, bool closing, int style) {
        styles.Change(closing, style);
        StartRun();
    }

    void OnColor(const EkAttributeList&, bool closing, int color) {
        colors.Change(closing, color);
        StartRun();
    }

    void OnInvert(const EkAttributeList&, bool closing, int) {
        inverted += closing ? -1 : 1;
        StartRun();
    }

    void OnAlpha(const EkAttributeList& attributes, bool closing, int opaque) {
        const EkString* const value = attributes.Find(u"value");
        // Only the low eight bits count: 300 acts as 44. A closing tag ignores the value.
        alphas.Change(closing, value ? uint8_t(TextToInteger(*value)) : opaque);
        StartRun();
    }

    void OnAlignment(const EkAttributeList& attributes, bool closing, int newAlignment) {
        // Closing ends the paragraph but keeps the alignment, which holds for later paragraphs
        // until another alignment tag opens.
        if (!closing) alignment = newAlignment;
        OnParagraph(attributes, closing, 0);
    }

    // An opening tag starts a paragraph even if one is open, so closing tags may be left out.
    // After a closing one, the next text or style starts a paragraph by itself.
    void OnParagraph(const EkAttributeList& attributes, bool closing, int) {
        if (closing)
            paragraph = nullptr;
        else if (container)
            NewParagraph().ReadAttributes(attributes);
    }

    // ---- Objects ----

    void OnImage(const EkAttributeList& attributes, bool closing, int) {
        if (closing || !container) return;
        // The image gets a run of its own: this call provides an empty one, and the call at the
        // end moves on to another for the text that follows. That needs a run with an object not
        // to count as empty.
        StartRun();
        const auto image = std::make_shared<EkSTMLImage>();
        image->ReadAttributes(attributes);
        paragraph->runs.back().object = image;
        StartRun();
    }

    template <class Object>
    void OnObject(const EkAttributeList& attributes, bool closing, int endsParagraph) {
        if (closing || !container) return;
        container->Add(std::make_shared<Object>()).ReadAttributes(attributes);
        // Text after a line must start a new paragraph to appear below it. Otherwise it would go
        // on in the paragraph above.
        if (endsParagraph) paragraph = nullptr;
    }

    // ---- Tables ----

    // False for one that is too deep or outside all cells: what it holds flows on around it.
    EkSTMLTableRow* OpenRow() {
        // Once a row is refused, all rows inside it are too, so a plain count tells CloseRow which
        // closing tags to swallow. With eight rows open, the ninth is refused.
        if (ignoredRows > 0 || !container || rows.GetCount() == deepestRow) {
            ++ignoredRows;
            return nullptr;
        }
        rows.push_back(&container->Add(std::make_shared<EkSTMLTableRow>()));
        // Until a cell opens, the row has no place for content.
        SetContainer(nullptr);
        return rows.back();
    }

    void CloseRow() {
        if (ignoredRows > 0) {
            --ignoredRows;
            return;
        }
        if (rows.empty()) return;
        rows.pop_back();
        // The outer row has a cell for sure: a row opens only where there is a container, which
        // within a row is its last cell.
        SetContainer(rows.empty() ? static_cast<EkSTMLContainer*>(&document)
                                  : rows.back()->cells.back().get());
    }

    void SetContainer(EkSTMLContainer* newContainer) {
        container = newContainer;
        // The paragraph belongs to the container just left; text would otherwise still flow into
        // it.
        paragraph = nullptr;
    }

    EkSTMLTableCell& AddCell() {
        return *rows.back()->cells.emplace_back(std::make_shared<EkSTMLTableCell>());
    }

    void OnTableRow(const EkAttributeList& attributes, bool closing, int) {
        if (closing)
            CloseRow();
        else if (EkSTMLTableRow* const row = OpenRow())
            row->ReadAttributes(attributes);
    }

    void OnTableCell(const EkAttributeList& attributes, bool closing, int) {
        // The cells of a refused row are skipped as well, so their text goes to the container that
        // is open around them, if any.
        if (rows.empty() || ignoredRows > 0) return;
        if (closing) {
            if (!rows.back()->cells.empty()) SetContainer(nullptr);
            return;
        }
        // A cell still open needs no closing tag, as the new one simply takes over as container.
        EkSTMLTableCell& cell = AddCell();
        cell.ReadAttributes(attributes);
        SetContainer(&cell);
    }

    // An item is a row of two cells, one for the bullet and one that stays open for the text. It
    // therefore counts towards the deepest row, and its closing tag is handled like that of a row.
    void OnListItem(const EkAttributeList& attributes, bool closing, int) {
        if (closing) return CloseRow();
        if (!OpenRow()) return;
        const int64_t size = TextToInteger(attributes.Get(u"size", u"2"));
        EkSTMLTableCell& bullet = AddCell();
        bullet.autosize = true;
        bullet.vertical = EkVerticalObjectLayout::Center;
        // Any size other than 1 and 2 gets the third bullet, 0 and 7 included.
        bullet.Add(std::make_shared<EkSTMLImage>(size == 1   ? EkStdIcon::Bullet1
                                                 : size == 2 ? EkStdIcon::Bullet2
                                                             : EkStdIcon::Bullet3));
        SetContainer(&AddCell());
    }

    EkSTML& document;
    EkSTMLContainer* container = &document; // null between the cells of a row
    // Null when the next text or style has to start one. The container owns it.
    EkSTMLParagraph* paragraph = nullptr;
    EkList<EkSTMLTableRow*> rows;
    int ignoredRows = 0;
    // Kept for the whole markup and not for each cell, so an open style carries on from one cell
    // to the next.
    Stack styles{-1}, colors{-1}, alphas{255};
    int inverted = 0, alignment = EkSTMLParagraph::Justify;
    bool isDefining = false;
    int replayed = 0;
};

// Names are compared without regard to case. Where no value is given, the handler receives 0.
const EkSTML::Reader::Tag EkSTML::Reader::tags[] = {
    {u"normal", &Reader::OnStyle, int(EkStdFont::Normal)},
    {u"b", &Reader::OnStyle, int(EkStdFont::Bold)},
    {u"i", &Reader::OnStyle, int(EkStdFont::Italic)},
    {u"s", &Reader::OnStyle, int(EkStdFont::Small)},
    {u"l1", &Reader::OnStyle, int(EkStdFont::Large1)},
    {u"l2", &Reader::OnStyle, int(EkStdFont::Large2)},
    {u"l3", &Reader::OnStyle, int(EkStdFont::Large3)},
    {u"l4", &Reader::OnStyle, int(EkStdFont::Large4)},
    {u"cd", &Reader::OnColor, int(EkStdColor::Text)},
    {u"clight", &Reader::OnColor, int(EkStdColor::Light)},
    {u"cdark", &Reader::OnColor, int(EkStdColor::Dark)},
    {u"cred", &Reader::OnColor, int(EkStdColor::Red)},
    {u"cgreen", &Reader::OnColor, int(EkStdColor::Green)},
    {u"cblue", &Reader::OnColor, int(EkStdColor::Blue)},
    {u"ci", &Reader::OnInvert},
    {u"alpha", &Reader::OnAlpha, 255},
    {u"left", &Reader::OnAlignment, EkSTMLParagraph::Left},
    {u"center", &Reader::OnAlignment, EkSTMLParagraph::Center},
    {u"right", &Reader::OnAlignment, EkSTMLParagraph::Right},
    {u"justify", &Reader::OnAlignment, EkSTMLParagraph::Justify},
    {u"p", &Reader::OnParagraph},
    {u"tr", &Reader::OnTableRow},
    {u"td", &Reader::OnTableCell},
    {u"li", &Reader::OnListItem},
    {u"img", &Reader::OnImage},
    {u"hline", &Reader::OnObject<EkSTMLLine>, true},
    {u"rectangle", &Reader::OnObject<EkSTMLRectangle>, false},
    {u"indicator", &Reader::OnObject<EkSTMLIndicator>, false},
};

const EkSTML::Reader::Tag* EkSTML::Reader::FindTag(const EkString& name) {
    const auto* const tag =
        std::ranges::find_if(tags, [&](const Tag& each) { return CompareTextNoCase(each.name, name) == 0; });
    return tag == std::end(tags) ? nullptr : tag;
}

EkSTML::EkSTML(const EkString& markup, bool singleLine) : singleLine(singleLine) {
    Reader(*this).Read(markup);
}

void EkSTML::Append(const EkString& markup) {
    const int count = tagSets.GetCount();
    Reader(*this).Read(markup);
    // Tag sets defined in the appended markup work within it and are dropped here; the earlier
    // ones remain.
    tagSets.Truncate(count);
}

void EkSTML::SetImage(uint32_t number, Image image) { images.push_back({number, image}); }

const EkBitmap* EkSTML::FindImage(uint32_t number, const EkDrawer& drawer) const {
    struct Finder {
        const EkDrawer& drawer;
        const EkBitmap* operator()(const EkBitmap* bitmap) const { return bitmap; }
        const EkBitmap* operator()(EkStdIcon icon) const { return drawer.GetIcon(int(icon)); }
        const EkBitmap* operator()(EkStdBitmap bitmap) const { return drawer.GetBitmap(int(bitmap)); }
    };
    // Searches from the end, so the image set last for a number wins. Icons and standard bitmaps
    // are looked up in the drawer at each call; an unknown number gives null.
    const auto found = std::find_if(images.rbegin(), images.rend(),
                                    [&](const NumberedImage& image) { return image.number == number; });
    return found == images.rend() ? nullptr : std::visit(Finder{drawer}, found->image);
}

// The normal font and the colour of texts, unless the content has its own.
EkSTMLDrawContext EkSTML::MakeContext(const EkContentData& content, const EkDrawer& drawer) const {
    return {*this, drawer, std::max(content.font, 0),
            content.textColor == -1 ? content.GetTextColor(drawer)
                                    : drawer.GetStateColor(int(EkStdColor::Text))};
}

void EkSTML::Draw(const EkContentData& content, EkDrawer& drawer, const EkRect& area) {
    EkSTMLDrawContext context = MakeContext(content, drawer);
    // The result isn't needed, but the call stores the height of each item for this width, and
    // drawing places the items by those.
    GetHeight(context, area.GetWidth(), area.GetHeight());
    EkSTMLContainer::Draw(context, area, false);
}

// Takes the minimal height first, then looks for a width at which the text keeps to it.
EkPoint EkSTML::ComputeSize(const EkContentData& content, const EkDrawer& drawer) {
    const int height = ComputeHeight(content, drawer);
    return {ComputeWidthForHeight(content, drawer, height), height};
}

int EkSTML::ComputeHeight(const EkContentData& content, const EkDrawer& drawer) {
    return GetMinimalHeight(MakeContext(content, drawer));
}

int EkSTML::ComputeMinimalWidth(const EkContentData& content, const EkDrawer& drawer) {
    return GetMinimalWidth(MakeContext(content, drawer));
}

int EkSTML::ComputeWidthForHeight(const EkContentData& content, const EkDrawer& drawer, int height) {
    const EkSTMLDrawContext context = MakeContext(content, drawer);
    int tooNarrow = GetMinimalWidth(context), enough, used;
    GetExtent(context, unlimited, enough);
    // Halves the gap between the two widths. With 40 and 100 it tries 70: if the text is higher
    // than `height` there, 70 becomes the lower end, otherwise the upper. This relies on text not
    // growing higher as it gets wider. If no width tried is enough, the width of the unwrapped
    // text comes back.
    while (enough - tooNarrow > 1) {
        const int middle = tooNarrow + (enough - tooNarrow) / 2;
        (GetExtent(context, middle, used) > height ? tooNarrow : enough) = middle;
    }
    return enough;
}

int EkSTML::ComputeHeightForWidth(const EkContentData& content, const EkDrawer& drawer, int width,
                                  int* used) {
    int ignored;
    // GetExtent always writes the width used, so a caller that passes null needs a variable to
    // take it.
    return GetExtent(MakeContext(content, drawer), width, used ? *used : ignored);
}
