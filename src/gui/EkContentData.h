#pragma once

#include "graphics/EkDrawer.h"

#include <functional>
#include <memory>
#include <optional>
#include <variant>

class EkContentData;
class EkXMLItem;

// Shows itself in place of text and image: rich text, or anything that can measure and draw itself.
// Sizes are without the content's borders. One that only draws takes no room.
class EkContentPainter {
  public:
    virtual ~EkContentPainter() = default;

    virtual std::unique_ptr<EkContentPainter> Clone() const = 0;
    virtual void Draw(const EkContentData& content, EkDrawer& drawer, const EkRect& area) = 0;
    // Whether it can trade width for height.
    virtual bool CanWrap() const { return false; }
    virtual EkPoint ComputeSize(const EkContentData&, const EkDrawer&) { return {}; }
    // With nothing wrapped.
    virtual int ComputeHeight(const EkContentData&, const EkDrawer&) { return 0; }
    virtual int ComputeMinimalWidth(const EkContentData&, const EkDrawer&) { return 0; }
    virtual int ComputeWidthForHeight(const EkContentData&, const EkDrawer&, int) { return 0; }
    virtual int ComputeHeightForWidth(const EkContentData&, const EkDrawer&, int, int* /*used*/) { return 0; }
};

// What a control, a list row, a menu item, a tab or a caption button shows: a text, an image or both, or a
// painter in their place. What it leaves open (fonts, colours, icons, borders) the drawer's style answers.
//
// Sizes are asked for in five ways, all with borders. A text breaks its lines to the width it gets, unless
// its layout says SingleLine.
class EkContentData {
  public:
    using ImageProvider = std::function<const EkBitmap*(const EkContentData&)>;
    // Bitmaps and masks are borrowed; a missing icon or bitmap takes no room.
    using Image = std::variant<std::monostate, const EkBitmap*, const EkAlphaMask*, EkStdIcon, EkStdBitmap,
                               ImageProvider>;
    enum ImagePosition : int { ImageRight, ImageLeft, ImageBelow, ImageAbove };

    // Back to a new content; own colour and alignment stay.
    void Reset();

    void SetText(EkString newText);
    // In place of all else.
    void SetPainter(std::unique_ptr<EkContentPainter> newPainter);
    // Rich text from markup. Without the classes for it, the text without its tags.
    void LoadSTMLText(const EkString& markup);
    // Changes what the element names.
    void LoadFromXML(const EkXMLItem& element);

    EkString GetText() const { return textProvider ? textProvider(*this) : text.value_or(EkString()); }
    EkColor GetTextColor(const EkDrawer& drawer) const;
    bool IsEmpty() const;
    bool CanWrap() const;

    EkPoint ComputeSize(const EkDrawer& drawer) const;
    int ComputeHeight(const EkDrawer& drawer) const;
    int ComputeMinimalWidth(const EkDrawer& drawer) const;
    int ComputeWidthForHeight(const EkDrawer& drawer, int height) const;
    int ComputeHeightForWidth(const EkDrawer& drawer, int width, int* used = nullptr) const;
    void Draw(EkDrawer& drawer, const EkRect& area) const;

    // Null until rich text is installed, which is done once before the first window.
    using RichTextFactory = std::unique_ptr<EkContentPainter> (*)(const EkString& markup, bool singleLine);
    static void InstallRichText(RichTextFactory factory);

    std::optional<EkString> text;
    std::function<EkString(const EkContentData&)> textProvider; // asked at every use, in place of the text
    int textLayout = EkDrawer::TextMiddle;                      // made of EkDrawer::TextLayout
    int font = -1;                                              // EkStdFont; -1 is the control's own
    int textColor = int(EkStdColor::Text);                      // EkStdColor; -1 is the own colour
    EkColor ownColor;
    uint8_t textAlpha = 255, imageAlpha = 255;

    Image image;
    int imageLayout = 0; // made of EkDrawer::BitmapLayout
    int maskColor = int(EkStdColor::Shape);
    int imagePosition = ImageLeft;
    int textImageSpace = 0; // at least; the style may say more

    std::optional<EkPoint> borders;               // the style's when empty
    EkAlignment alignment = EkAlignment::LeftTop; // of all of it in the area that it gets
    std::shared_ptr<const void> keptAlive;        // what the image is borrowed from, if nobody else keeps it

  private:
    struct Pieces;

    struct Painter : std::unique_ptr<EkContentPainter> {
        using unique_ptr::unique_ptr;
        Painter(const Painter& other) : unique_ptr(other ? other->Clone() : nullptr) {}
        Painter(Painter&&) = default;
        Painter& operator=(Painter&&) = default;
    };
    Painter painter;
};

// A content that several holders show: a control and the items made from it. Whoever wants to change it for
// himself alone calls MakeUnique first. References may be copied and dropped on any thread.
class EkContentDataRef {
  public:
    EkContentDataRef() : content(std::make_shared<EkContentData>()) {}
    static EkContentDataRef ConstructText(EkString text,
                                          int textLayout = EkDrawer::TextMiddle | EkDrawer::SingleLine);
    static EkContentDataRef ConstructImage(EkContentData::Image image, int imageLayout = 0);
    static EkContentDataRef ConstructTextImage(EkString text, EkContentData::Image image,
                                               int imagePosition = EkContentData::ImageLeft);
    static EkContentDataRef ConstructSTML(std::unique_ptr<EkContentPainter> document);

    EkContentData& operator*() const { return *content; }
    EkContentData* operator->() const { return content.get(); }
    EkContentData& MakeUnique();
    void LoadFromXML(const EkXMLItem& element) { MakeUnique().LoadFromXML(element); }

    friend bool operator==(const EkContentDataRef&, const EkContentDataRef&) = default;

  private:
    std::shared_ptr<EkContentData> content;
};
