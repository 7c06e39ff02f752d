#pragma once

#include "gui/EkContentData.h"
#include "io/EkAttributeList.h"
#include "richtext/EkSTMLItem.h"

#include <variant>

// A text in several fonts and colours, with images and tables, as any content shows it:
//
//     content->LoadSTMLText(u"<b>Ceiling</b><p>The highest level. <img icon=save>");
//
// Other people's words pass EscapeMarkup (io/EkMLParser.h) before they become a part of markup.
//
//     normal b i s l1 l2 l3 l4         fonts
//     cd clight cdark cred cgreen cblue, ci (inverted), alpha value=0..255
//     p left center right justify      begin a paragraph: singleline, invert, fill=RRGGBBAA, fillalpha=hex
//     img icon= bitmap= number= id=    in the text: width, height, align, valign
//     hline rectangle indicator        below it
//     tr, td, li size=1..3             tables and lists
//     tagset name=                     gives the tags inside it a name of their own
class EkSTML final : public EkSTMLContainer, public EkContentPainter {
  public:
    // Every paragraph stays on one line with `singleLine`.
    explicit EkSTML(const EkString& markup, bool singleLine = false);

    // More text below, with the tag sets of the first markup but no style that is still open above. Markup
    // that can't be read is shown as it stands.
    void Append(const EkString& markup);

    // For "<img number=…>". Bitmaps are borrowed.
    using Image = std::variant<const EkBitmap*, EkStdIcon, EkStdBitmap>;
    void SetImage(uint32_t number, Image image);
    const EkBitmap* FindImage(uint32_t number, const EkDrawer& drawer) const;

    std::unique_ptr<EkContentPainter> Clone() const override { return std::make_unique<EkSTML>(*this); }
    void Draw(const EkContentData& content, EkDrawer& drawer, const EkRect& area) override;
    bool CanWrap() const override { return EkSTMLContainer::CanWrap(); }
    EkPoint ComputeSize(const EkContentData& content, const EkDrawer& drawer) override;
    int ComputeHeight(const EkContentData& content, const EkDrawer& drawer) override;
    int ComputeMinimalWidth(const EkContentData& content, const EkDrawer& drawer) override;
    int ComputeWidthForHeight(const EkContentData& content, const EkDrawer& drawer, int height) override;
    int ComputeHeightForWidth(const EkContentData& content, const EkDrawer& drawer, int width,
                              int* used) override;

  private:
    class Reader;
    struct Element {
        EkString name;
        EkAttributeList attributes;
        bool closing;
    };
    struct TagSet {
        EkString name;
        EkList<Element> elements;
    };
    struct NumberedImage {
        uint32_t number;
        Image image;
    };

    using EkSTMLContainer::Draw;
    EkSTMLDrawContext MakeContext(const EkContentData& content, const EkDrawer& drawer) const;

    EkList<TagSet> tagSets;
    EkList<NumberedImage> images;
    bool singleLine;
};
