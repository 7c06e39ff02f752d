/*
 * Lets the user change the style's look, main colors and sizes, and shows the outcome while the
 * dialog is still open. The controls edit copies held by the window. A change goes to PostApply,
 * which queues a request, and from there to Apply, which puts the copies into a configuration that
 * the style loads; ShowChange then refreshes the windows of that style. Definitions loaded from a
 * file go to the style directly, past Apply. The constructor keeps the earlier look and
 * configuration, from which OnCancel restores.
 */
#include "editor/windows/StyleWindow.h"

#include "controls/EkTracker.h"
#include "controls/dialogs/Dialogs.h"
#include "controls/files/EkFileDialog.h"
#include "controls/lists/EkListBox.h"
#include "foundation/EkFormatter.h"
#include "graphs/colors/EkColorButton.h"
#include "gui/EkControlContent.h"
#include "gui/EkLayoutGrid.h"
#include "gui/EkLayoutSide.h"
#include "gui/EkPanel.h"
#include "gui/EkWindows.h"
#include "io/EkFile.h"
#include "io/EkStdFileStream.h"
#include "values/EkUnitValues.h"

class StyleList final : public EkStringListBox {
  public:
    using EkStringListBox::EkStringListBox;
};

namespace {

constexpr char16_t extension[] = u"ekrf";

// Names the colors within a preset: value0, value1 and so on. SavePreset, LoadPreset and
// GetPresetContent must agree on them, and presets already saved depend on them. The style's own
// configuration uses other names, see Apply.
EkString GetValueName(size_t index) { return FormatText(u"value{0}", int(index)); }

EkFileFilters GetFilters() { return {{Translate(u"Style definition files"), {extension}}}; }

} // namespace

StyleWindow::StyleWindow(EkControl& owner, EkTexturedStyle& style, Kind kind)
    : EkWindow(&owner, u"EkBaseStyleConfiguration", Translate(u"Style configuration"), true),
      style(style),
      before(style.GetLook()),
      colors(style.GetMainColors()),
      scaleX(style.GetScaleX()),
      scaleY(style.GetScaleY()) {
    saveSubcontrolState = false; // it shows what is, not what was
    // Must happen before any control can change the style, as OnCancel goes back to exactly this
    // state.
    style.StoreConfiguration(savedConfiguration);
    applyRequest.AddHandler(*this, &StyleWindow::Apply);
    presets.OnPresetLoaded.AddHandler(*this, &StyleWindow::PostApply);
    // Designers get the colors and the buttons for definition files, but neither the list of
    // styles nor the sizes. Apply therefore has to manage without a list.
    if (kind == ForDesigners) {
        CreateColors(*this);
        auto* const row = new EkLayoutHorizontal(this);
        CreateFileButtons(*row);
        CreateOkCancel(*row);
        return;
    }
    CreateOkCancel(*new EkLayoutBottom(this));
    // Becomes the last layout of the window, and CreateList and CreateSizes add their controls to
    // whatever is last. It has to be made after the row at the bottom and before those calls.
    new EkLayoutVertical(this);
    CreateList();
    CreateSizes();
    auto* const panel = new EkPanel(this, u"colors");
    panel->SetCaption(Translate(u"Color settings"), EkCaptionType::Normal);
    panel->layoutRatio.y = 0;
    layouts.back()->AddControl(*panel);
    CreateColors(*panel);
}

void StyleWindow::CreateColors(EkControl& panel) {
    static constexpr EkString roles[] = {u"General control background", u"Control title background",
                                         u"Background of editors", u"Highlight of selectors"};
    presets.AddPresetButtons(panel);
    new EkLayoutGrid(&panel, 4);
    // `roles` has a text for each of four colors, so `colors` may not hold more. The button edits
    // its entry of `colors` directly, and PostApply carries it to the style later.
    for (size_t i = 0; i < colors.size(); ++i) {
        auto* const button = new EkColorSelectButton(&panel, FormatText(u"maincoloreditor{0}", int(i)),
                                                     BoundColor(&colors[i]));
        button->SetCaption(FormatText(Translate(u"Main color {0}"), int(i)), EkCaptionType::Normal);
        button->SetHelp(
            Translate(u"<name>Color button</name> shows a color editor to configure particular color."));
        button->minimalClientSize.y = 32;
        button->OnChange.AddHandler(*this, &StyleWindow::PostApply);
        panel.AddLabel(EkContentDataRef::ConstructText(Translate(roles[i]), EkDrawer::TextMiddle), *button);
    }
}

void StyleWindow::CreateList() {
    auto* const warning = new EkStaticMultiLine(
        this, u"warning",
        Translate(u"When you select different style, size of most control will change. However some of the "
                  u"properties cannot be adjusted correctly, so the style will be fully updated after you "
                  u"restart the application."));
    warning->layoutRatio = {100, 0};
    warning->plastic = true;
    layouts.back()->AddControl(*warning);

    const EkFileFilters filters = GetFilters();
    EkStringList files;
    try {
        EkFile::CollectFiles(style.GetFolder(), {.filters = &filters}, files);
    } catch (const EkException&) { // most users have no such folder
    }
    for (const EkString& file : files) names.Add(EkFile::RemoveExtensionPart(file));
    // Compares without regard to case, so a file whose name differs from the built-in one only in
    // case doesn't lead to a second entry.
    const auto isThere = [&](const EkString& name) {
        return std::ranges::any_of(names, [&](const EkString& n) { return CompareTextNoCase(n, name) == 0; });
    };
    if (!isThere(EkTexturedStyle::defaultName)) names.Add(EkTexturedStyle::defaultName); // it is built in
    // Sorting must be finished before the items are added: Apply uses the index of the chosen item
    // as an index into `names`, so both must have the same order.
    names.Sort();

    list = new StyleList(this, u"styles");
    list->SetCaption(Translate(u"Available styles"), EkCaptionType::Normal);
    list->minimalVisibleRows = 8;
    list->minimalClientSize.x = 300;
    list->savesItems = false;
    for (const EkString& name : names) list->AddItem(std::make_unique<EkStringListBoxItem>(name));
    // Selected before the handler is attached, so that opening the window doesn't apply the style
    // anew.
    list->SetCurrentItem(list->FindItemByText(style.GetName()));
    list->OnSelectionChange.AddHandler(*this, &StyleWindow::PostApply);
    layouts.back()->AddControl(*list);
}

void StyleWindow::CreateSizes() {
    auto* const panel = new EkPanel(this, u"size");
    panel->SetCaption(Translate(u"Size"), EkCaptionType::Normal);
    panel->layoutRatio.y = 0;
    layouts.back()->AddControl(*panel);
    const auto add = [&](EkString id, const EkString& label, double& scale) {
        auto* const slider =
            new EkTracker(panel, std::move(id),
                          std::make_unique<EkValueStepPercents>(&scale, 0.1, EkTexturedStyle::smallestScale,
                                                                EkTexturedStyle::largestScale));
        panel->AddLabel(EkContentDataRef::ConstructText(label, EkDrawer::TextMiddle | EkDrawer::SingleLine),
                        *slider);
        // A drag would resize the slider that it holds.
        slider->OnEdit.AddHandler(*this, [this](EkOnItemParams<bool>& edit) {
            // The start of a drag sets the flag, and OnChange then leaves the new scale in the
            // member only. The end clears it and applies the last scale once.
            isResizing = edit.item;
            if (!isResizing) PostApply();
        });
        // Changes outside a drag have no end to wait for, so they are applied from here.
        slider->OnChange.AddHandler(*this, [this] {
            if (!isResizing) PostApply();
        });
    };
    add(u"resizex", u"X", scaleX);
    add(u"resizey", u"Y", scaleY);
}

void StyleWindow::CreateFileButtons(EkLayout& row) {
    const auto add = [&](EkString id, const EkString& text, const EkString& help,
                         void (StyleWindow::*onClick)()) {
        auto* const button = new EkButton(this, std::move(id), text);
        button->SetHelp(Translate(help));
        button->OnClick.AddHandler(*this, onClick);
        row.AddControl(*button);
    };
    add(u"loaddef", u"Load definition",
        u"<name>Load definition button</name> loads style resource from a file.",
        &StyleWindow::LoadDefinition);
    add(u"savedef", u"Save definition",
        u"<name>Save definition button</name> saves current style resource into a file.",
        &StyleWindow::SaveDefinition);
}

// The OK button needs no handler of its own, because changes reach the style through Apply while
// the window is open. Only cancelling has work to do.
void StyleWindow::CreateOkCancel(EkLayout& row) {
    const auto add = [&](EkString id, EkButton::Kind kind, const EkString& help) -> EkButton& {
        auto* const button = new EkButton(this, std::move(id), kind);
        button->SetHelp(Translate(help));
        button->layoutRatio.y = 0;
        row.AddControl(*button);
        return *button;
    };
    add(u"ok", EkButton::Ok,
        u"<name><img icon=ok> button</name> accepts the settings and closes the window.");
    EkButton& cancel =
        add(u"cancel", EkButton::Cancel, u"<name><img icon=cancel> button</name> cancels any changes.");
    // The button must not end the dialog by itself: OnCancel first restores the style and then
    // closes the window with the Cancel result.
    cancel.modalValue = EkModalValue::None;
    cancel.OnClick.AddHandler(*this, &StyleWindow::OnCancel);
}

// ---- Presets ----

void StyleWindow::SavePreset(EkXMLItem& preset) {
    // A preset holds the colors alone; the chosen style and the sizes are no part of it.
    for (size_t i = 0; i < colors.size(); ++i) preset.SetAttribute(GetValueName(i), colors[i].ToText());
}

void StyleWindow::LoadPreset(EkXMLItem& preset) {
    // A color that the preset lacks falls back to its present value, so a preset with fewer colors
    // changes just those it has. The style follows afterwards, through the handler of
    // OnPresetLoaded.
    for (size_t i = 0; i < colors.size(); ++i)
        colors[i] = EkColor::FromText(preset.GetAttributeOrDefault(GetValueName(i), colors[i].ToText()));
}

// Draws a preset as a strip of its colors, side by side. With a scaled width of 24, the color at
// index 2 covers the pixels from 48 up to 72.
std::optional<EkContentDataRef> StyleWindow::GetPresetContent(const EkXMLItem& preset,
                                                              const EkControl& control) const {
    const int width = control.ScaleX(24), height = control.ScaleY(24);
    const auto picture = std::make_shared<EkBitmap>(int(colors.size()) * width, height);
    for (size_t i = 0; i < colors.size(); ++i)
        picture->FillRectangle(EkRect::FromSize(int(i) * width, 0, width, height),
                               EkColor::FromText(preset.GetAttributeOrDefault(GetValueName(i))),
                               EkColorOp::Copy);
    EkContentDataRef content = EkContentDataRef::ConstructImage(picture.get());
    // The content was made from a bare pointer to the picture. Sharing ownership with it keeps the
    // picture alive after this method returns.
    content->keptAlive = picture;
    return content;
}

// ---- Changes ----

void StyleWindow::PostApply() {
    // The first change sets the flag and posts; further ones find it set and return until Apply
    // clears it. Several changes in a row, such as the colors of a preset, thus cost a single
    // Apply, which reads the latest values.
    if (std::exchange(isApplyPosted, true)) return;
    applyRequest.Post({this});
}

void StyleWindow::Apply() {
    // Cleared before the work, so that a change arriving during it gets a request of its own
    // instead of being lost.
    isApplyPosted = false;
    EkXMLItem configuration;
    // Starts from what the style has now, so attributes that this window doesn't edit are passed
    // back unchanged.
    style.StoreConfiguration(configuration);
    // Without a list, or with nothing selected in it, this is -1, and the configuration keeps the
    // name of the present style.
    const int chosen = list ? list->GetCurrentItem() : -1;
    if (chosen >= 0) configuration.SetAttribute(u"Style", names[size_t(chosen)]);
    for (size_t i = 0; i < colors.size(); ++i)
        configuration.SetAttribute(FormatText(u"maincolor{0}", int(i)), colors[i].ToText());
    configuration.SetAttributeReal(u"ResizeX", scaleX);
    configuration.SetAttributeReal(u"ResizeY", scaleY);
    // A damaged definition leaves the look, and the list shows again which one that is.
    if (ReportFailures(*this, [&] { style.LoadConfiguration(configuration); })) return ShowChange();
    if (list) list->SetCurrentItem(list->FindItemByText(style.GetName()));
}

void StyleWindow::ShowChange() {
    // ShowStyleWindow hands this flag to its caller when the dialog closes.
    hasChanged = true;
    EkWindows::Get().RefreshWindowsOfStyle(style);
}

// A definition that was loaded from a file meanwhile stays.
void StyleWindow::OnCancel() {
    if (style.GetName() != before.name) style.SetLook(before);
    // Needed even if the name of the look is the same, since colors and sizes can change without
    // it. A failure is reported, but the window still closes.
    ReportFailures(*this, [&] { style.LoadConfiguration(savedConfiguration); });
    ShowChange();
    CloseWindow(int(EkModalValue::Cancel));
}

void StyleWindow::LoadDefinition() {
    OpenDialog(std::make_unique<EkFileDialog>(EkString(u"BaseStyleLoadDialog"), false,
                                              Translate(u"Load style definition"), GetFilters()),
               *this, *this, [this](EkFileDialog* dialog, int result) {
                   if (result != int(EkModalValue::Ok)) return;
                   try {
                       EkStdFileStream file(dialog->GetFilePath(), EkFileMode::Read);
                       style.LoadResources(file);
                       // Reached only if the whole definition was read without an exception, so a
                       // failed load shows the message and doesn't count as a change.
                       ShowChange();
                   } catch (const EkException&) {
                       ShowErrorMessage(Translate(u"Error loading specified style definition."), *this);
                   }
               });
}

void StyleWindow::SaveDefinition() {
    OpenDialog(std::make_unique<EkFileDialog>(EkString(u"BaseStyleLoadDialog"), true,
                                              Translate(u"Save style definition"), GetFilters()),
               *this, *this, [this](EkFileDialog* dialog, int result) {
                   if (result != int(EkModalValue::Ok)) return;
                   try {
                       // Writes what the style itself holds, not the copies in this window, so a
                       // color counts once Apply has passed it on.
                       EkFile::Replace(dialog->GetFilePath(),
                                       [this](EkStream& file) { style.SaveResources(file); });
                   } catch (const EkException&) {
                       ShowErrorMessage(Translate(u"Error loading specified style definition."), *this);
                   }
               });
}

// Throws if the owner's style is not an EkTexturedStyle, so callers must expect an exception
// instead of a call of `done`. Otherwise `done` runs when the dialog closes, and gets false if
// there is no window to ask.
void ShowStyleWindow(EkControl& owner, EkEventTarget& target, std::function<void(bool isChanged)> done,
                     StyleWindow::Kind kind) {
    auto* const style = dynamic_cast<EkTexturedStyle*>(&owner.GetStyle());
    if (!style) throw EkException(Translate(u"Style resources have not been loaded."));
    OpenDialog(std::make_unique<StyleWindow>(owner, *style, kind), owner, target,
               [done = std::move(done)](StyleWindow* window, int) { done(window && window->HasChanged()); });
}
