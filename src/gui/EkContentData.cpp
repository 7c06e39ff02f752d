/*
 * Measures and draws a content made of text and image, or passes the same questions to a painter
 * that stands in for them. Each size method builds a Pieces, which settles border, font, text,
 * picture and spacing with the drawer, then joins text and image or takes the painter's answer,
 * and adds the borders last. Draw measures through those methods only when the alignment asks for
 * it, then splits the inner area between text and image. Holders share a content through
 * EkContentDataRef until one of them calls MakeUnique.
 */
#include "gui/EkContentData.h"

#include "graphics/AlignRectangle.h"
#include "graphics/EkTextLayout.h"
#include "gui/ReadAttributes.h"
#include "io/EkMLParser.h"

namespace {

EkContentData::RichTextFactory createRichText = nullptr;

// The text of a markup; each paragraph begins a line.
class PlainText : EkMLParser {
  public:
    // The whole parse runs in the constructor body. By then text exists and the virtual handlers
    // resolve to this class, so the result is complete on return.
    explicit PlainText(const EkString& markup) { Parse(markup); }
    EkString text;

  private:
    bool OnElement(const EkString& name, EkAttributeList&, bool closing) override {
        // Two paragraphs a and b give a, a newline, b. The first gets no newline because text is
        // still empty then.
        if (!closing && !text.IsEmpty() && CompareTextNoCase(name, u"p") == 0) text += u'\n';
        return false;
    }
    bool OnText(EkString more) override {
        text += more;
        return false;
    }
};

// An image as it is drawn; both null when it is missing.
struct Picture {
    const EkBitmap* bitmap = nullptr;
    const EkAlphaMask* mask = nullptr;

    EkPoint GetSize() const {
        if (bitmap) return {bitmap->GetWidth(), bitmap->GetHeight()};
        return mask ? EkPoint{mask->GetWidth(), mask->GetHeight()} : EkPoint{};
    }
};

// A null bitmap or mask comes out as a Picture of size zero. std::visit needs an operator for each
// alternative of Image, so a new kind of image has to be added here as well.
Picture FindPicture(const EkContentData& content, const EkDrawer& drawer) {
    struct Finder {
        const EkContentData& content;
        const EkDrawer& drawer;
        Picture operator()(std::monostate) const { return {}; }
        Picture operator()(const EkBitmap* bitmap) const { return {bitmap}; }
        Picture operator()(const EkAlphaMask* mask) const { return {nullptr, mask}; }
        Picture operator()(EkStdIcon icon) const { return {drawer.GetIcon(int(icon))}; }
        Picture operator()(EkStdBitmap bitmap) const { return {drawer.GetBitmap(int(bitmap))}; }
        Picture operator()(const EkContentData::ImageProvider& provider) const { return {provider(content)}; }
    };
    return std::visit(Finder{content, drawer}, content.image);
}

// For values from 0 to 255. The added one makes 255 neutral on either side: 255 by 128 is 256 *
// 128 >> 8 = 128, and 128 by 255 is 32895 >> 8 = 128. Zero on either side gives 0.
int ScaleAlpha(int alpha, int by) { return (alpha + 1) * by >> 8; }

} // namespace

// What all sizes are made of, as the drawer answers it.
struct EkContentData::Pieces {
    Pieces(const EkContentData& content, const EkDrawer& drawer)
        : border(content.borders.value_or(EkPoint{drawer.GetStdSize(int(EkStdSize::ContentBorderX)),
                                                  drawer.GetStdSize(int(EkStdSize::ContentBorderY))})),
          isStacked(content.imagePosition >= ImageBelow),
          font(drawer.GetFont(content.font)) {
        // With a painter only border, isStacked and font are settled. Text, image and space stay
        // empty, so the size methods can start from the image size in either case.
        if (content.painter) return;
        hasText = content.text || content.textProvider;
        // Kept for the life of the Pieces, so a text provider can't answer differently between
        // measuring and joining.
        if (hasText) text = content.GetText();
        if (content.image.index() == 0) return;
        picture = FindPicture(content, drawer);
        image = picture.GetSize();
        space =
            std::max(content.textImageSpace,
                     drawer.GetStdSize(int(isStacked ? EkStdSize::ContentSpaceY : EkStdSize::ContentSpaceX)));
    }

    // Text and image beside or above each other.
    EkPoint Join(EkPoint textSize) const {
        // An image of 16 by 16, space 4 and a text of 50 by 14 give 50 by 34 when stacked, and 70
        // by 16 side by side.
        if (isStacked) return {std::max(image.x, textSize.x), image.y + space + textSize.y};
        return {image.x + space + textSize.x, std::max(image.y, textSize.y)};
    }

    EkPoint border;
    // isStacked leans on the order of ImagePosition: ImageBelow and ImageAbove come last, so a new
    // position at the side has to go before them.
    bool isStacked, hasText = false;
    EkFont& font;
    EkString text;
    Picture picture;
    EkPoint image;
    int space = 0; // none without an image
};

void EkContentData::Reset() {
    // Built aside and moved in, so whatever isn't carried over falls back to its declared default,
    // the painter and keptAlive included. A new field needs no work here unless it should survive.
    EkContentData fresh;
    fresh.ownColor = ownColor;
    fresh.alignment = alignment;
    *this = std::move(fresh);
}

void EkContentData::SetText(EkString newText) {
    text = std::move(newText);
    // GetText prefers the provider, which would hide the new text. A painter is left alone and
    // still shows in place of the text.
    textProvider = nullptr;
}

void EkContentData::SetPainter(std::unique_ptr<EkContentPainter> newPainter) {
    Reset();
    // Painter is a type of its own, whose copy clones, so ownership passes as a raw pointer.
    painter = Painter(newPainter.release());
}

void EkContentData::InstallRichText(RichTextFactory factory) { createRichText = factory; }

void EkContentData::LoadSTMLText(const EkString& markup) {
    // Read before anything is reset: both branches put textLayout back to its default, and the
    // wish for a single line would be lost.
    const int singleLine = textLayout & EkDrawer::SingleLine;
    if (createRichText) {
        SetPainter(createRichText(markup, singleLine != 0));
    } else {
        Reset();
        SetText(PlainText(markup).text);
        textLayout |= singleLine;
    }
}

void EkContentData::LoadFromXML(const EkXMLItem& element) {
    // Markup wins over text, icon and bitmap, and an icon over a bitmap. Font and spacing have to
    // be read afterwards, since LoadSTMLText resets them.
    if (const EkString* const markup = element.FindAttribute(u"stml")) {
        LoadSTMLText(*markup);
    } else {
        if (const EkString* const value = element.FindAttribute(u"text")) SetText(*value);
        if (const EkString* const name = element.FindAttribute(u"icon"))
            image = ParseEnum<EkStdIcon>(*name);
        else if (const EkString* const name = element.FindAttribute(u"bitmap"))
            image = ParseEnum<EkStdBitmap>(*name);
    }
    if (const EkString* const name = element.FindAttribute(u"font")) font = int(ParseEnum<EkStdFont>(*name));
    if (const EkString* const name = element.FindAttribute(u"alignment"))
        alignment = ParseEnum<EkAlignment>(*name);
    if (borders) { // the style's borders stay whatever is written here
        ReadExtent(element, u"borderx", borders->x);
        ReadExtent(element, u"bordery", borders->y);
    }
    ReadExtent(element, u"spacebetweentextandbitmap", textImageSpace);
}

EkColor EkContentData::GetTextColor(const EkDrawer& drawer) const {
    const EkColor color = textColor == -1 ? ownColor : drawer.GetStateColor(textColor);
    // textAlpha fades the colour's own alpha rather than replacing it: 128 by 128 leaves 129 * 128
    // >> 8 = 64.
    return color.WithAlpha(ScaleAlpha(color.alpha, textAlpha));
}

// An image counts by its kind alone, so a content whose icon is missing is still not empty.
bool EkContentData::IsEmpty() const { return !painter && image.index() == 0 && GetText().IsEmpty(); }

bool EkContentData::CanWrap() const {
    if (painter) return painter->CanWrap();
    return (text || textProvider) && !(textLayout & EkDrawer::SingleLine);
}

// A text that is set but empty counts as one line high here, unlike in the other size methods,
// which leave it out.
EkPoint EkContentData::ComputeSize(const EkDrawer& drawer) const {
    const Pieces pieces(*this, drawer);
    EkPoint size = pieces.image;
    if (painter)
        size = painter->ComputeSize(*this, drawer);
    else if (pieces.hasText)
        size = pieces.Join(pieces.text.IsEmpty() ? EkPoint{0, pieces.font.GetLineHeight()}
                                                 : pieces.font.GetTextSize(pieces.text));
    // Nothing wide gets no side borders, but the height gets its own regardless. An empty text
    // with a line height of 14 and borders of 4 and 2 comes to 0 by 18.
    if (size.x > 0) size.x += 2 * pieces.border.x;
    return {size.x, size.y + 2 * pieces.border.y};
}

int EkContentData::ComputeHeight(const EkDrawer& drawer) const {
    const Pieces pieces(*this, drawer);
    int height = pieces.image.y;
    if (painter)
        height = painter->ComputeHeight(*this, drawer);
    else if (!pieces.text.IsEmpty())
        height = pieces.Join(pieces.font.GetTextSize(pieces.text)).y;
    return height + 2 * pieces.border.y;
}

// Only the width of the joined size is used, so the text goes into Join with height 0.
int EkContentData::ComputeMinimalWidth(const EkDrawer& drawer) const {
    const Pieces pieces(*this, drawer);
    int width = pieces.image.x;
    if (painter)
        width = painter->ComputeMinimalWidth(*this, drawer);
    else if (!pieces.text.IsEmpty())
        width = pieces.Join({EkTextMeasure::NaturalWidth(pieces.font, pieces.text, textLayout), 0}).x;
    return width + 2 * pieces.border.x;
}

int EkContentData::ComputeWidthForHeight(const EkDrawer& drawer, int height) const {
    const Pieces pieces(*this, drawer);
    const int inside = height - 2 * pieces.border.y;
    int width = pieces.image.x;
    if (painter) {
        width = painter->ComputeWidthForHeight(*this, drawer, inside);
    } else if (!pieces.text.IsEmpty()) {
        // A stacked image takes its share of the height first. With height 60, border 2, image 16
        // and space 4, inside is 56 and the text gets 36; beside the image it would get all 56.
        const int textHeight = pieces.isStacked ? inside - pieces.image.y - pieces.space : inside;
        width =
            pieces.Join({EkTextMeasure::WidthForHeight(pieces.font, pieces.text, textHeight, textLayout), 0})
                .x;
    }
    return width + 2 * pieces.border.x;
}

int EkContentData::ComputeHeightForWidth(const EkDrawer& drawer, int width, int* used) const {
    const Pieces pieces(*this, drawer);
    const int inside = width - 2 * pieces.border.x;
    // Zero for a painter, so one that never writes its used width is reported with the borders
    // alone.
    EkPoint size = pieces.image;
    if (painter) {
        size.y = painter->ComputeHeightForWidth(*this, drawer, inside, &size.x);
    } else if (!pieces.text.IsEmpty()) {
        // Here an image at the side takes from the text: width 100, border 3, image 16 and space 4
        // leave 94 - 20 = 74.
        const int textWidth = pieces.isStacked ? inside : inside - pieces.image.x - pieces.space;
        EkPoint textSize;
        textSize.y =
            EkTextMeasure::HeightForWidth(pieces.font, pieces.text, textWidth, textLayout, &textSize.x);
        size = pieces.Join(textSize);
    }
    // The width really taken, which may differ from the width offered.
    if (used) *used = size.x + 2 * pieces.border.x;
    return size.y + 2 * pieces.border.y;
}

void EkContentData::Draw(EkDrawer& drawer, const EkRect& area) const {
    EkRect box = area;
    if (alignment != EkAlignment::LeftTop) { // which fills the whole area, so nothing needs measuring
        // The height comes first, at full width, then the width that this height calls for, so a
        // text of several lines can get a box narrower than the area. Both are capped, since a
        // content may need more than there is.
        const int height = ComputeHeightForWidth(drawer, area.GetWidth());
        const int width = ComputeWidthForHeight(drawer, height);
        box = AlignRectangleOrFill(alignment, area,
                                   {std::min(width, area.GetWidth()), std::min(height, area.GetHeight())});
    }
    const Pieces pieces(*this, drawer);
    const EkRect inside = {box.x1 + pieces.border.x, box.y1 + pieces.border.y, box.x2 - pieces.border.x,
                           box.y2 - pieces.border.y};
    // Clips to the area and not to inside, so what is too large may run over the borders but not
    // out of the area.
    const EkClipScope clip(drawer, area);
    if (painter) return painter->Draw(*this, drawer, inside);

    EkRect textArea = inside, imageArea = inside;
    // With only one of the two present, it keeps the whole of inside.
    if (pieces.hasText && image.index() != 0) {
        const EkPoint taken = pieces.image + EkPoint{pieces.space, pieces.space};
        switch (imagePosition) {
        case ImageRight:
            textArea.x2 -= taken.x;
            // The edges are inclusive, hence the one. With inside from 10 to 109, image 16 and
            // space 4, the text ends at 89 and the image covers 94 to 109, which leaves 90 to 93
            // as the gap.
            imageArea.x1 = inside.x2 - pieces.image.x + 1;
            break;
        case ImageLeft:
            textArea.x1 += taken.x;
            imageArea.x2 = inside.x1 + pieces.image.x - 1;
            break;
        case ImageBelow:
            textArea.y2 -= taken.y;
            imageArea.y1 = inside.y2 - pieces.image.y + 1;
            break;
        case ImageAbove:
            textArea.y1 += taken.y;
            imageArea.y2 = inside.y1 + pieces.image.y - 1;
            break;
        // imagePosition is a plain int. With a value outside the enum neither text nor image is
        // drawn.
        default:
            return;
        }
    }
    if (pieces.hasText)
        drawer.AlignedTextOut(pieces.font, textArea, pieces.text, textLayout, GetTextColor(drawer));

    const int alpha = ScaleAlpha(drawer.GetStateAlpha(), imageAlpha);
    if (pieces.picture.bitmap) {
        drawer.DrawBitmap(imageArea, *pieces.picture.bitmap, pieces.picture.bitmap->GetArea(), imageLayout,
                          alpha);
    } else if (pieces.picture.mask) {
        const EkColor color = drawer.GetStateColor(maskColor);
        EkBitmap tinted;
        // The alpha of a mask goes into its tint, so the DrawBitmap below gets none; passing it
        // there too would fade the image twice.
        pieces.picture.mask->ToBitmap(tinted, color.WithAlpha(ScaleAlpha(color.alpha, alpha)));
        drawer.DrawBitmap(imageArea, tinted, tinted.GetArea(), imageLayout);
    }
}

EkContentDataRef EkContentDataRef::ConstructText(EkString text, int textLayout) {
    EkContentDataRef result;
    result->SetText(std::move(text));
    result->textLayout = textLayout;
    return result;
}

EkContentDataRef EkContentDataRef::ConstructImage(EkContentData::Image image, int imageLayout) {
    EkContentDataRef result;
    result->image = std::move(image);
    result->imageLayout = imageLayout;
    return result;
}

// textLayout keeps its default, so this text may wrap, while ConstructText makes a single line
// unless told otherwise.
EkContentDataRef EkContentDataRef::ConstructTextImage(EkString text, EkContentData::Image image,
                                                      int imagePosition) {
    EkContentDataRef result;
    result->SetText(std::move(text));
    result->image = std::move(image);
    result->imagePosition = imagePosition;
    return result;
}

EkContentDataRef EkContentDataRef::ConstructSTML(std::unique_ptr<EkContentPainter> document) {
    EkContentDataRef result;
    result->SetPainter(std::move(document));
    return result;
}

// The copy clones the painter but goes on borrowing the same bitmaps, with keptAlive shared. The
// other holders keep the old object, and so does a reference taken from this one earlier; use the
// one returned.
EkContentData& EkContentDataRef::MakeUnique() {
    if (content.use_count() > 1) content = std::make_shared<EkContentData>(*content);
    return *content;
}
