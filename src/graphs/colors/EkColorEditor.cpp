/*
 * Edits one colour through a palette, a colour field, seven sliders and a hex text, and keeps them
 * all in step. The colour is held as RGBA numbers in channels, as HSV numbers in hsv and in the
 * BoundColor. RGB input goes through SetColor, which lets hsv follow, while HSV input goes through
 * TakeHSV, which leaves hsv alone; both end in Show, which updates the controls. The Take methods
 * also post a change event, so they serve the user's actions, and SetColor serves the program's.
 */
#include "graphs/colors/EkColorEditor.h"

#include "controls/EkEdit.h"
#include "controls/EkTracker.h"
#include "graphs/colors/EkColorButton.h"
#include "gui/EkCaptionButton.h"
#include "gui/EkClipboard.h"
#include "gui/EkControlContent.h"
#include "gui/EkLayoutGrid.h"
#include "gui/EkLayoutSide.h"

namespace {

constexpr uint32_t palette[] = { // opaque, 0xRRGGBB
    0x808080, 0xFF0000, 0xFFFF00, 0x00FF00, 0x00FFFF, 0x0000FF, 0xFF00FF, 0xFFFFFF,
    0x000000, 0x800000, 0x808000, 0x008000, 0x008080, 0x000080, 0x800080, 0x404040};

uint32_t GetClipboardFormat() { return RegisterNamedClipboardFormat(u"HarvonelColor"); }

bool IsColorText(std::u16string_view text) {
    const auto isDigit = [](char16_t c) {
        return (c >= u'0' && c <= u'9') || (c >= u'a' && c <= u'f') || (c >= u'A' && c <= u'F');
    };
    return (text.size() == 6 || text.size() == 8) && std::ranges::all_of(text, isDigit);
}

} // namespace

EkColorEditor::EkColorEditor(EkControl* parent, EkString id, BoundColor initial)
    : EkPanel(parent, std::move(id)), color(initial) {
    SetCaptionFlags(GetCaptionFlags() & uint8_t(~HelpButton));
    const auto addCaptionButton = [this](EkString name, EkStdIcon icon, void (EkColorEditor::*click)()) {
        auto button =
            std::make_unique<EkCaptionButton>(std::move(name), EkContentDataRef::ConstructImage(icon));
        button->OnClick.AddHandler(*this, click);
        AddCaptionButton(std::move(button));
    };
    addCaptionButton(u"copy", EkStdIcon::ClipboardCopy, &EkColorEditor::OnCopy);
    addCaptionButton(u"paste", EkStdIcon::ClipboardPaste, &EkColorEditor::OnPaste);
    presets.AddRandomButton(*this);
    presets.AddPresetButtons(*this);

    AddPalette();
    field = new EkColorEditorField(this, u"field");
    field->OnChange.AddHandler(*this, [this] {
        hsv = field->GetColor();
        TakeHSV();
    });
    (new EkLayoutLeft(this))->AddControl(*field);
    AddSliders();
    // Comes last because Show reaches the field, the trackers and the text box. For the same
    // reason the field is made before the sliders, as AddSliders asks it for its mode.
    SetColor(color.Get());
}

void EkColorEditor::AddPalette() {
    auto* const grid = new EkLayoutGrid(this, 8);
    for (const uint32_t rgb : palette) {
        // Palette values get full alpha, 0x800000 becoming 0xFF800000, so clicking a swatch also
        // makes the edited colour opaque.
        auto* const swatch = new EkColorButton(this, {}, EkColor(0xFF000000 | rgb));
        swatch->enableSaveState = false;
        swatch->OnClick.AddHandler(*this, [this, swatch] { TakeColor(swatch->GetColor()); });
        grid->AddControl(*swatch);
    }
}

void EkColorEditor::AddSliders() {
    auto* const grid = new EkLayoutGrid(this, 2);
    const auto addTracker = [&](EkString name, int32_t& number) {
        // Works directly on the number it is given, an element of channels or hsv.parts, so these
        // must stay where they are as long as the tracker lives.
        auto* const tracker =
            new EkTracker(this, std::move(name), std::make_unique<EkValueNumber<int32_t>>(&number, 0, 255));
        tracker->minimalClientSize.x = 64;
        tracker->useParentHelp = true;
        tracker->enableSaveState = false;
        grid->AddControl(*tracker);
        trackers.Add(tracker);
        return tracker;
    };
    static constexpr EkString channelNames[] = {u"Red", u"Green", u"Blue", u"Alpha"};
    for (int i = 0; i < 4; ++i) {
        auto* const label = new EkStatic(
            this, channelNames[i] + u"label",
            EkContentDataRef::ConstructText(channelNames[i], EkDrawer::TextMiddle | EkDrawer::SingleLine));
        grid->AddControl(*label);
        addTracker(channelNames[i], channels[i])->OnChange.AddHandler(*this, [this] {
            TakeColor(EkColor::FromRGB(channels[0], channels[1], channels[2], channels[3]));
        });
    }
    static constexpr EkString modeNames[] = {u"Hue", u"Saturation", u"Value"};
    for (int i = 0; i < 3; ++i) {
        auto* const box =
            new EkCheckBox(this, modeNames[i] + u"label", modeNames[i], uint8_t(i == field->GetMode()));
        box->layoutRatio.x = 0;
        modes.Add(*box);
        // A negative index counts as mode 0.
        box->OnChange.AddHandler(*this, [this] { field->SetMode(std::max(modes.GetCheckedIndex(), 0)); });
        grid->AddControl(*box);
        // Goes to TakeHSV and not through TakeColor, so the HSV numbers stay as the user set them
        // instead of being worked out again from rounded RGB.
        addTracker(modeNames[i], hsv.parts[i])->OnChange.AddHandler(*this, &EkColorEditor::TakeHSV);
    }
    digits = new EkEdit(this, u"hex");
    digits->enableSaveState = false;
    digits->OnChange.AddHandler(*this, &EkColorEditor::OnText);
    AddLabel(EkContentDataRef::ConstructText(u"Hex", EkDrawer::TextMiddle | EkDrawer::SingleLine), *digits);
}

// ---- The colour ----

void EkColorEditor::BindColor(BoundColor newColor) {
    color = newColor;
    SetColor(color.Get());
}

void EkColorEditor::SetColor(EkColor newColor) {
    // Must come before Show, which hands hsv to the field and has the HSV trackers updated.
    hsv.Follow(newColor);
    Show(newColor);
}

void EkColorEditor::TakeColor(EkColor newColor) {
    SetColor(newColor);
    PostChangeEvent();
}

void EkColorEditor::TakeHSV() {
    // The HSV numbers carry no alpha, so it is taken from the alpha slider's channel.
    Show(hsv.GetColor(uint8_t(channels[3])));
    PostChangeEvent();
}

void EkColorEditor::Show(EkColor newColor) {
    color.Set(newColor);
    const uint8_t parts[] = {newColor.red, newColor.green, newColor.blue, newColor.alpha};
    std::copy(std::begin(parts), std::end(parts), channels);
    for (EkTracker* const tracker : trackers) tracker->Actualise();
    field->SetColor(hsv);
    // Text that is being typed is what brought the new colour here, and replacing it would disturb
    // the user.
    if (!isTyping) digits->SetText(newColor.ToText());
    Invalidate();
}

// The owner's variable has changed.
void EkColorEditor::Actualise() {
    // channels hold the colour last shown. Comparing with them keeps hsv as it is while the
    // variable hasn't changed, and a change is shown without posting an event.
    if (color.Get() != EkColor::FromRGB(channels[0], channels[1], channels[2], channels[3]))
        SetColor(color.Get());
    EkPanel::Actualise();
}

// While there are fewer digits the user goes on typing, and the text is left to him.
void EkColorEditor::OnText() {
    // Six or eight hex digits make a colour. Seven, on the way to eight, leave the colour of the
    // first six in place.
    if (!IsColorText(digits->GetText())) return;
    isTyping = true;
    TakeColor(EkColor::FromText(digits->GetText()));
    isTyping = false;
}

void EkColorEditor::OnCopy() {
    EkXMLItem document(u"EkColor");
    document.SetText(GetColor().ToText());
    CopyXmlToClipboard(GetClipboardFormat(), document);
}

void EkColorEditor::OnPaste() {
    EkXMLItem document;
    try {
        PasteXmlFromClipboard(GetClipboardFormat(), document);
    } catch (const EkException&) { // something else is there
        return;
    }
    // The clipboard format alone doesn't prove that the text is a colour, so it is checked like
    // typed text.
    if (IsColorText(document.GetText())) TakeColor(EkColor::FromText(document.GetText()));
}

void EkColorEditor::Paint(EkDrawer& drawer) { drawer.FillRectangle(GetContentRect(), GetColor()); }

// ---- Documents ----

void EkColorEditor::LoadFromXML(const EkXMLItem& element) {
    EkPanel::LoadFromXML(element);
    if (const EkString* const text = element.FindAttribute(u"color")) SetColor(EkColor::FromText(*text));
}

bool EkColorEditor::StoreState(EkXMLItem& element) {
    const bool stored = EkPanel::StoreState(element);
    // A variable of the owner is left out, and LoadState passes over it in the same way.
    if (color.IsOwn()) element.SetAttribute(u"color", GetColor().ToText());
    return stored || color.IsOwn();
}

void EkColorEditor::LoadState(const EkXMLItem& element) {
    EkPanel::LoadState(element);
    const EkString* const text = element.FindAttribute(u"color");
    if (text && color.IsOwn()) SetColor(EkColor::FromText(*text));
    // Loading may have changed which mode box is checked, so the field is brought in step with it.
    field->SetMode(std::max(modes.GetCheckedIndex(), 0));
}

void EkColorEditor::SavePreset(EkXMLItem& preset) { preset.SetAttribute(u"value", GetColor().ToText()); }

void EkColorEditor::LoadPreset(EkXMLItem& preset) {
    // Choosing a preset counts as an action of the user and posts a change event, unlike
    // LoadState.
    TakeColor(EkColor::FromText(preset.GetAttributeOrDefault(u"value")));
}

std::optional<EkContentDataRef> EkColorEditor::GetPresetContent(const EkXMLItem& preset,
                                                                const EkControl& list) const {
    // Scaled for the list, where the picture is shown, and not for the editor.
    const auto picture = std::make_shared<EkBitmap>(list.ScaleX(48), list.ScaleY(24));
    picture->Fill(EkColor::FromText(preset.GetAttributeOrDefault(u"value")));
    EkContentDataRef content = EkContentDataRef::ConstructImage(picture.get());
    // The content was made from a plain pointer, so it also takes a share in the bitmap, which
    // would otherwise be destroyed on return.
    content->keptAlive = picture;
    return content;
}
