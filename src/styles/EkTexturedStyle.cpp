/*
 * Answers questions about sizes, colours, resources and hit tests from the tables in look.data;
 * nothing is painted here. Most tables are indexed by control type or by a standard constant.
 * GetBorder and GetCaptionHeight are the base of the geometry: ComputeControlSize adds what they
 * give and ComputeClientRect takes it off again, so the two must change together. PrepareControl
 * and ReleaseControl tie a control to its inversion flag and its caption row.
 */
#include "styles/EkTexturedStyle.h"

#include "gui/EkControl.h"
#include "io/EkResourceSet.h"
#include "styles/CaptionRow.h"
#include "styles/StyleData.h"

// What the style answers without painting.

namespace {

// An index past the end gets the last entry: with 5 entries, 9 gives number 4. The table must not
// be empty, as size() - 1 would then wrap round and limit nothing.
template <class Values, class Index> auto& At(Values& values, Index index) {
    return values[std::min(size_t(index), values.size() - 1)];
}

} // namespace

// ---- Standard resources ----

const EkBitmap* EkTexturedStyle::GetIcon(EkStdIcon icon, const EkControl*, uint8_t) {
    return &At(look.data->icons, icon);
}
const EkBitmap* EkTexturedStyle::GetBitmap(EkStdBitmap bitmap, const EkControl*, uint8_t) {
    return &At(look.data->bitmaps, bitmap);
}
const EkCursor* EkTexturedStyle::GetCursor(EkStdCursor cursor, const EkControl*, uint8_t) {
    return &At(look.data->cursors, cursor);
}
EkFont& EkTexturedStyle::GetFont(EkStdFont font, const EkControl*, uint8_t) {
    return At(look.data->fonts, font);
}
int EkTexturedStyle::GetStdSize(EkStdSize size) { return At(look.data->sizes, size); }
// Rounds towards zero: 5 at a factor of 1.25 gives 6.
int EkTexturedStyle::ScaleX(int value) { return int(value * look.data->scaleX); }
int EkTexturedStyle::ScaleY(int value) { return int(value * look.data->scaleY); }

// The factors multiply. A disabled control under the mouse, with 0.5 for disabled and 1.2 for
// highlighted, gets 0.6. The product can exceed 1, so GetStateColor limits the result.
float EkTexturedStyle::GetAlphaFactor(uint8_t state) const {
    const auto& factors = look.data->alphaFactors;
    return (state & DrawerStyle::Enabled ? 1 : factors.disabled) *
           (state & DrawerStyle::Focused ? factors.focused : 1) *
           (state & DrawerStyle::Highlighted ? factors.highlighted : 1) *
           (state & DrawerStyle::Pressed ? factors.pressed : 1);
}

// The alphas are kept among the sizes. They have to lie between 0 and 255, since the cast keeps
// only the low 8 bits.
uint8_t EkTexturedStyle::GetStateAlpha(uint8_t state) {
    return uint8_t(
        GetStdSize(state & DrawerStyle::Enabled ? EkStdSize::AlphaEnabled : EkStdSize::AlphaDisabled));
}

EkColor EkTexturedStyle::GetStateColor(EkStdColor index, const EkControl* control, uint8_t state) {
    const auto& colors = look.data->colors;
    // Unlike At, which would take the last colour, an unknown index falls back to that of texts.
    if (size_t(index) >= colors.size()) index = EkStdColor::Text;
    EkColor color = colors[size_t(index)];
    // Without a control there is no state to apply, and the colour goes out as defined.
    if (!control) return color;
    color.alpha = uint8_t(std::clamp(GetAlphaFactor(state) * color.alpha, 0.f, 255.f));
    // Two inversions cancel out: a control drawn the other way round on an inverse background
    // keeps its normal colours.
    const bool isInverted = control->invertedColours != control->inverseBackground;
    int hue, saturation, value;
    color.ToHSV(hue, saturation, value);
    if (index < EkStdColor::Red) {
        // Hue and saturation stay, only the brightness is mirrored: 200 becomes 55.
        if (isInverted) color.SetHSV(hue, saturation, 255 - value);
    } else { // a third of the way to the brightness of texts
        const EkColor text = colors[size_t(EkStdColor::Text)];
        const int brightest = std::max({text.red, text.green, text.blue});
        // With a brightness of 240 and texts at 30 this gives 160 + 10 = 170; inverted, the texts
        // count as 225, which gives 160 + 75 = 235.
        color.SetHSV(hue, saturation, 2 * value / 3 + (isInverted ? 255 - brightest : brightest) / 3);
    }
    return color;
}

uint8_t EkTexturedStyle::GetTextShadowAlpha(const EkControl& control) {
    return At(look.data->rendering, control.GetControlType()).textShadowAlpha;
}

// ---- Borders and captions ----

EkPoint EkTexturedStyle::GetBorder(const EkControl& control) const {
    const auto& sizes = look.data->sizes;
    if (control.framed)
        return {sizes[size_t(EkStdSize::WindowBorderSizeX)], sizes[size_t(EkStdSize::WindowBorderSizeY)]};
    return At(look.data->borders, control.GetControlType()).size;
}

// Null for types that have no such texture; FindCaption then finds no caption either. The pointer
// leads into look.data and is good only until the look is replaced.
const WindowTexture* EkTexturedStyle::FindWindowTexture(EkControlType type) const {
    switch (type) {
    case EkControlType::Window:
        return &look.data->window;
    case EkControlType::Panel:
        return &look.data->panel;
    case EkControlType::Control:
    case EkControlType::ListBox:
    case EkControlType::TreeControl:
        return &look.data->control;
    case EkControlType::Edit:
    case EkControlType::Switcher:
        return &look.data->edit;
    case EkControlType::Menu:
        return &look.data->menu;
    default:
        return nullptr;
    }
}

const CaptionTexture* EkTexturedStyle::FindCaption(const EkControl& control) const {
    const WindowTexture* const texture = FindWindowTexture(control.GetControlType());
    return texture ? texture->GetCaption(control.GetCaptionType()) : nullptr;
}

// 0 without a caption. A switcher shares the texture of an edit field, but has no caption height.
int EkTexturedStyle::GetCaptionHeight(const EkControl& control, bool withTopBorder) const {
    const CaptionTexture* const caption =
        control.GetControlType() == EkControlType::Switcher ? nullptr : FindCaption(control);
    return caption ? caption->height + (withTopBorder ? caption->topBorder : 0) : 0;
}

int EkTexturedStyle::AddBorders(const EkControl& control, bool vertical, int length) {
    return length + 2 * (vertical ? GetBorder(control).y : GetBorder(control).x);
}
int EkTexturedStyle::RemoveBorders(const EkControl& control, bool vertical, int length) {
    return length - 2 * (vertical ? GetBorder(control).y : GetBorder(control).x);
}

// The caption takes the place of the upper border. With borders of 3, a caption of 20 and its top
// border of 2, a content of 100 x 50 needs 106 x 75, or 106 x 73 when framed, where the top border
// is left out.
EkPoint EkTexturedStyle::ComputeControlSize(const EkControl& control, EkPoint content) {
    const EkPoint border = GetBorder(control);
    const int top = control.GetCaptionType() == EkCaptionType::None
                        ? border.y
                        : GetCaptionHeight(control, !control.framed);
    return {content.x + 2 * border.x, content.y + top + border.y};
}

// The result is without borders, which are taken off at the end. A least height of 18, a default
// of 24 and borders of 3 give 24 - 6 = 18.
EkPoint EkTexturedStyle::GetMinimalControlSize(const EkControl& control) {
    const EkPoint border = GetBorder(control);
    EkPoint least = At(look.data->minimalSizes, control.GetControlType());
    // It will be that high in its layout, so whatever holds it needs as much.
    least.y = std::max(least.y, At(look.data->defaultSizes, control.GetControlType()).y);
    // A caption must have room for its title and buttons, even if the type would allow a narrower
    // control.
    if (const CaptionTexture* const caption = FindCaption(control))
        least.x = std::max(least.x, CaptionRow::ComputeWidth(control, *caption));
    return {least.x - 2 * border.x, least.y - 2 * border.y};
}

// Never below the least size. Borders are included here, unlike in GetMinimalControlSize.
EkPoint EkTexturedStyle::GetDefaultControlSize(const EkControl& control) {
    const EkPoint least = At(look.data->minimalSizes, control.GetControlType()),
                  normal = At(look.data->defaultSizes, control.GetControlType());
    return {std::max(least.x, normal.x), std::max(least.y, normal.y)};
}

// Only a height; the width is left at 0. With a caption the lower border is added, without one
// both borders count.
EkPoint EkTexturedStyle::GetCaptionArea(const EkControl& control) {
    const int border = At(look.data->borders, control.GetControlType()).size.y;
    const CaptionTexture* const caption = FindCaption(control);
    return {0, caption ? caption->height + border : 2 * border};
}

// Area and client are the same here. Rotators use their whole surface, and trackers only the value
// button if they show one.
void EkTexturedStyle::ComputeClientRect(const EkControl& control, EkRect& area, EkRect& client) {
    const EkPoint size = control.GetShownSize();
    if (control.GetControlType() == EkControlType::Rotator) {
        area = client = EkRect::FromSize(0, 0, size.x, size.y);
        return;
    }
    if (control.GetControlType() == EkControlType::Tracker)
        if (const EkRect button = GetTrackerValueButtonRect(control); !button.IsEmpty()) {
            area = client = button;
            return;
        }
    const EkPoint border = GetBorder(control);
    // Both edges belong to the rectangle, hence the - 1: at a width of 106 and borders of 3 it
    // runs from 3 to 102, which is 100 wide.
    EkRect inner{border.x, border.y, size.x - 1 - border.x, size.y - 1 - border.y};
    if (control.GetCaptionType() != EkCaptionType::None)
        inner.y1 = GetCaptionHeight(control, !control.framed);
    // The offset moves the rectangle and doesn't change its size.
    area = client = inner.Moved(At(look.data->borders, control.GetControlType()).contentOffset);
}

bool EkTexturedStyle::HitTestControl(const EkControl& control, EkPoint point) {
    return control.visibleRect.Contains(point);
}

bool EkTexturedStyle::HitTestCaption(const EkControl& control, EkPoint point) {
    if (control.GetCaptionType() != EkCaptionType::None) return point.y < GetCaptionHeight(control, true);
    // Without a caption the strip of the upper border takes its part.
    return point.y < At(look.data->borders, control.GetControlType()).size.y;
}

// Goes by the draw state, so a caption button that is switched on keeps its content shifted, not
// just during a click.
void EkTexturedStyle::OffsetPressedContent(const EkControl& control, EkRect& area) {
    if (!(control.GetDrawState() & DrawerStyle::Pressed)) return;
    if (control.GetControlType() == EkControlType::Button) area = area.Moved(look.data->button.pressedOffset);
    if (control.GetControlType() == EkControlType::CaptionButton)
        area = area.Moved(look.data->captionButton.pressedOffset);
}

// ---- Sliders and scroll bars ----

EkRect EkTexturedStyle::GetTrackerValueButtonRect(const EkControl& tracker) {
    const BarTexture& texture = look.data->tracker;
    const int width = texture.valueButton.GetNormal().GetMinimalSize().x;
    const EkPoint size = tracker.GetShownSize();
    if (!texture.hasValueButton || !tracker.GetPaintedValues().hasValueButton || size.x < 1.3 * width)
        return {};
    return {std::max(size.x - width, 0), 0, size.x - 1, size.y - 1};
}

// The position as a fraction of the bar without its borders and the value button: at a width of
// 104 and borders of 2, x = 52 gives 50 / 100 = 0.5. It isn't limited, so an x outside gives less
// than 0 or more than 1.
double EkTexturedStyle::GetTrackerValueAt(const EkControl& tracker, int x) {
    const int border = look.data->tracker.borderSize;
    const EkRect button = GetTrackerValueButtonRect(tracker);
    const int length = button.IsEmpty() ? tracker.GetShownSize().x : button.x1 - 1;
    // At least 1, so a tracker narrower than its borders doesn't divide by zero.
    return double(x - border) / std::max(length - 2 * border, 1);
}

EkStyle::ScrollBarSizes EkTexturedStyle::GetScrollBarSizes(const EkControl& bar) {
    const ScrollBarTexture& texture = bar.GetControlType() == EkControlType::HorizontalScrollBar
                                          ? look.data->horizontalScrollBar
                                          : look.data->verticalScrollBar;
    return {texture.arrowSize, texture.leastThumb};
}

// ---- What the style keeps with a control ----

void EkTexturedStyle::PrepareControl(EkControl& control) {
    // The nearest one that says whether its contents are drawn the other way round.
    const EkControl* decides = &control;
    // 0 and 1 are decisions, and any other value hands the question to the parent. It reads the
    // current value of decides and must not be called once that is null.
    const auto getInvert = [&] { return At(look.data->rendering, decides->GetControlType()).invert; };
    while (decides && getInvert() != 0 && getInvert() != 1) decides = decides->GetParent();
    // If no ancestor decides, the colours aren't inverted.
    control.invertedColours = decides && getInvert() == 1;
    // Called without a caption as well, because that is what hides a row left from before.
    CaptionRow::Update(control, FindCaption(control));
}

void EkTexturedStyle::ReleaseControl(EkControl& control) { CaptionRow::Release(control); }
