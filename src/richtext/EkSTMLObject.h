#pragma once

#include "foundation/EkEnumerations.h"
#include "richtext/EkSTMLItem.h"

#include <variant>

// A length as markup gives it: "20" pixels, "50%" of the room, or the name of a size of the style.
struct EkSTMLSize {
    enum Kind : uint8_t { Pixels, Percent, Standard };

    EkSTMLSize() = default;
    constexpr EkSTMLSize(Kind kind, int value) : kind(kind), value(value) {}
    explicit EkSTMLSize(std::u16string_view text);

    bool IsGiven() const { return value != 0 || kind == Standard; }
    // Not for percentages.
    int GetWidth(const EkDrawer& drawer) const {
        return kind == Standard ? drawer.GetStdSize(value) : drawer.ScaleX(value);
    }
    int GetHeight(const EkDrawer& drawer) const {
        return kind == Standard ? drawer.GetStdSize(value) : drawer.ScaleY(value);
    }
    // At least what is needed, at most the room unless more is needed.
    int GetWidth(const EkDrawer& drawer, int needed, int room) const;
    int GetHeight(const EkDrawer& drawer, int needed, int room) const;

    Kind kind = Pixels;
    int value = 0; // of Standard: EkStdSize
};

// Whole numbers of markup, kept in a range in which nothing overflows.
void ReadNumber(const EkAttributeList& attributes, std::u16string_view name, int& value);

// Something drawn that is no text: a line, a bar or an image.
class EkSTMLObject : public EkSTMLItem {
  public:
    virtual void ReadAttributes(const EkAttributeList& attributes);
    // Without what its attributes ask for.
    virtual EkPoint GetObjectSize(const EkSTMLDrawContext&) const { return {1, 1}; }

    int GetHeight(const EkSTMLDrawContext& context, int width, int limit) override;
    int GetExtent(const EkSTMLDrawContext& context, int width, int& used) override;
    int GetMinimalWidth(const EkSTMLDrawContext& context) override { return GetObjectSize(context).x; }
    int GetMinimalHeight(const EkSTMLDrawContext& context) override { return GetObjectSize(context).y; }
    void Draw(EkSTMLDrawContext& context, const EkRect& area, bool inverted) override;

  protected:
    virtual void DrawObject(EkSTMLDrawContext& context, const EkRect& area, bool inverted) = 0;

    EkSTMLSize width, height;
    EkHorizontalObjectLayout horizontal = EkHorizontalObjectLayout::Left;
    EkVerticalObjectLayout vertical = EkVerticalObjectLayout::Center;
};

class EkSTMLLine final : public EkSTMLObject {
  public:
    EkSTMLLine() { width = {EkSTMLSize::Percent, 100}; }
    void ReadAttributes(const EkAttributeList& attributes) override;
    EkPoint GetObjectSize(const EkSTMLDrawContext&) const override {
        return {2 * horizontalSpace + 1, size + 2 * verticalSpace};
    }

  private:
    void DrawObject(EkSTMLDrawContext& context, const EkRect& area, bool inverted) override;

    int size = 1, color = int(EkStdColor::Shape), alpha = 200, horizontalSpace = 6, verticalSpace = 6;
};

class EkSTMLRectangle final : public EkSTMLObject {
  public:
    void ReadAttributes(const EkAttributeList& attributes) override;

  private:
    void DrawObject(EkSTMLDrawContext& context, const EkRect& area, bool inverted) override;

    EkColor color = 0xFFFF0000, borderColor;
};

// A bar from the middle to a value.
class EkSTMLIndicator final : public EkSTMLObject {
  public:
    void ReadAttributes(const EkAttributeList& attributes) override;

  private:
    void DrawObject(EkSTMLDrawContext& context, const EkRect& area, bool inverted) override;

    EkColor color = 0xFFFF0000, borderColor = 0xFF000000;
    double value = 0, minimum = 0, maximum = 1, middle = 0;
};

class EkSTMLImage final : public EkSTMLObject {
  public:
    struct Number {
        uint32_t value; // in the document's table
    };
    using Source = std::variant<std::monostate, Number, EkStdIcon, EkStdBitmap>;

    explicit EkSTMLImage(Source source = {}) : source(source) {}
    void ReadAttributes(const EkAttributeList& attributes) override;
    EkPoint GetObjectSize(const EkSTMLDrawContext& context) const override;

  private:
    const EkBitmap* FindBitmap(const EkSTMLDrawContext& context) const;
    void DrawObject(EkSTMLDrawContext& context, const EkRect& area, bool inverted) override;

    Source source;
};
