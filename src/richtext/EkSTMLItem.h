#pragma once

#include "foundation/EkList.h"
#include "graphics/EkDrawer.h"
#include "graphics/EkFont.h"

#include <memory>

class EkAttributeList;
class EkSTML;

// What all parts of a document are measured and drawn with.
struct EkSTMLDrawContext {
    const EkSTML& document; // has the numbered images
    EkDrawer drawer;
    int font;      // EkStdFont of what names none
    EkColor color; // likewise

    EkFont& GetFont(int index) const { return drawer.GetFont(index == -1 ? font : index); }
    EkColor GetColor(int index) const { return index == -1 ? color : drawer.GetStateColor(index); }
    // Of texts and borders on a background that may be inverted.
    EkColor GetInk(bool inverted) const;
    // Light at the top and bottom, or dark there, and the other way in the middle.
    void FillGradient(const EkRect& area, EkColor color);
};

// Dark becomes light; the hue stays.
EkColor InvertValue(EkColor color);

// A part of a document: a paragraph, an object, a row of a table, or a container of such. After reading it
// only changes the sizes that GetHeight works out for the next Draw, so copies of a document share their
// items.
class EkSTMLItem {
  public:
    static constexpr int unlimited = EkFont::unlimited;
    static constexpr int longest = 1 << 24; // pixels that a layout may have, so that sums stay in range

    virtual ~EkSTMLItem() = default;

    // The height in a layout of this width; percentages are of the limit. Comes before Draw.
    virtual int GetHeight(const EkSTMLDrawContext& context, int width, int limit) = 0;
    // The natural height in a width, and how much of the width that takes.
    virtual int GetExtent(const EkSTMLDrawContext& context, int width, int& used) = 0;
    virtual int GetMinimalWidth(const EkSTMLDrawContext& context) = 0;
    // With nothing wrapped.
    virtual int GetMinimalHeight(const EkSTMLDrawContext& context) = 0;
    virtual void Draw(EkSTMLDrawContext& context, const EkRect& area, bool inverted) = 0;
    virtual bool CanWrap() const { return false; }

    bool invert = false;
    uint8_t fillAlpha = 0; // of a background in the colour of texts
    EkColor fill;          // another one; transparent for none

  protected:
    void ReadBackground(const EkAttributeList& attributes);
    // Takes the border off the area. True when texts on it are inverted.
    bool DrawBackground(EkSTMLDrawContext& context, EkRect area, bool inverted, int border = 0,
                        int borderAlpha = 255) const;
};

// Items one below the other.
class EkSTMLContainer : public EkSTMLItem {
  public:
    int GetHeight(const EkSTMLDrawContext& context, int width, int limit) override;
    int GetExtent(const EkSTMLDrawContext& context, int width, int& used) override;
    int GetMinimalWidth(const EkSTMLDrawContext& context) override;
    int GetMinimalHeight(const EkSTMLDrawContext& context) override;
    void Draw(EkSTMLDrawContext& context, const EkRect& area, bool inverted) override;
    bool CanWrap() const override;

    template <class Item> Item& Add(std::shared_ptr<Item> item) {
        Item& added = *item;
        items.push_back({std::move(item)});
        return added;
    }

  protected:
    void DrawChildren(EkSTMLDrawContext& context, EkRect area, bool inverted);

    struct Entry {
        std::shared_ptr<EkSTMLItem> item;
        int height = 0; // in the last layout
    };
    EkList<Entry> items;
};
