/*
 * Shows the settings of one equalizer band and passes each change on to the editor. The controls
 * work on band, the window's own copy; a changed control goes through Edit, which has the editor
 * apply just that control's field. Actualise leads the other way: it takes the band from the model
 * again, refreshes the rows and has ShowBand renew the type buttons and what is enabled. ShowBand
 * uses the buttons and the quality, gain and order controls, so the constructor calls it after
 * everything is built.
 */
#include "graphs/equalizer/EkBandWindow.h"

#include "controls/DialogButtons.h"
#include "controls/EkCheckBox.h"
#include "controls/EkSwitcher.h"
#include "foundation/EkFormatter.h"
#include "graphs/equalizer/EkEqualizerEditor.h"
#include "gui/EkCaptionButton.h"
#include "gui/EkLayoutGrid.h"
#include "gui/EkPanel.h"
#include "richtext/EkSTML.h"
#include "values/EkUnitValues.h"
#include "values/EkValueList.h"

namespace {
EkContentDataRef MakeText(const EkString& text) {
    return EkContentDataRef::ConstructText(Translate(text), EkDrawer::TextMiddle | EkDrawer::SingleLine);
}
} // namespace

// The title counts from 1 and index from 0. The values made below are given addresses of fields in
// band, so that member has to stay where it is as long as the controls exist; its content may be
// replaced.
EkBandWindow::EkBandWindow(EkEqualizerEditor& editor, int index, ValueRow kind)
    : EkWindow(&editor, u"EqBandSettings", FormatText(Translate(u"Band {0} settings"), index + 1)),
      editor(editor),
      index(index),
      band(editor.GetModel().bands[index]),
      clipboard(EkClipboardManager::EqualizerBand,
                [&editor, index](const EkStoreContext& context) { editor.StoreBand(index, context); }) {
    saveSubcontrolState = false; // it belongs to the band
    SetHelp(Translate(
        u"<name>Band settings</name> window contains settings for the particular band and can be displayed "
        u"by right-clicking on a band or from a band list (if provided)."));
    clipboard.AddCaptionButtons(*this, true, false);
    const EkOkCancelButtons buttons(*this, false);
    AddTypes();
    AddGeneral(kind);
    AddHarmonics(kind);
    ShowBand();
}

// ---- Building ----

void EkBandWindow::AddTypes() {
    auto* const container = new EkContainer(this, u"bandtype");
    (new EkLayoutTop(this))->AddControl(*container);
    auto* const column = new EkLayoutVertical(container);
    EkLayout* row = nullptr;
    // Type 0 opens a line, and so does each odd type: 0, then 1 and 2, then 3 and 4. typeButtons
    // is filled in the order of the types, because ShowBand turns a button's index back into its
    // type.
    for (int type = 0; type < EkEqualizerEditor::typeCount; ++type) {
        if (type == 0 || type % 2 == 1) { // the peak has a row of its own, all others share one
            auto* const line = new EkContainer(container, EkString::FromInteger(type));
            column->AddControl(*line);
            row = new EkLayoutHorizontal(line);
        }
        // The last child is the line opened in this pass or the one before, the same one that row
        // arranges.
        auto* const button = new EkButton(container->GetChildren().back());
        button->minimalClientSize.y = 35;
        // The type is written straight to the editor's band and not to the copy.
        button->OnClick.AddHandler(
            *this, [this, type] { Edit([type](BandPoint& changed) { changed.type = EkFilterType(type); }); });
        // This only closes the window; choosing the type is left to the click handler.
        button->OnDoubleClick.AddHandler(*this, [this] { CloseWindow(1); });
        row->AddControl(*button);
        typeButtons.push_back(button);
    }
}

EkControl& EkBandWindow::AddPanel(EkString id, const EkString& caption, const EkString& help) {
    auto* const panel = new EkPanel(this, std::move(id));
    panel->SetCaption(Translate(caption), EkCaptionType::Normal);
    panel->SetHelp(Translate(help));
    (new EkLayoutTop(this))->AddControl(*panel);
    return *panel;
}

// Builds a row for one field. The take function copies that field from the window's band to the
// one being edited, so a change in one row never writes back the other values of the copy. With a
// parameter given, the flag from OnEdit is passed on to HoldParameters for it; without one nothing
// is held.
EkControlValue& EkBandWindow::AddRow(EkControl& panel, ValueRow kind, EkString id, const EkString& caption,
                                     const EkString& help, EkEditedValue value,
                                     std::optional<Parameter> parameter,
                                     std::function<void(BandPoint&)> take) {
    EkControlValue& row = AddValueControl(panel, kind, MakeText(caption), std::move(id), std::move(value));
    row.SetHelp(Translate(help));
    row.OnChange.AddHandler(*this, [this, take = std::move(take)] { Edit(take); });
    if (parameter)
        row.OnEdit.AddHandler(*this, [this, parameter](EkOnItemParams<bool>& edit) {
            editor.HoldParameters(index, {*parameter}, edit.item);
        });
    // Actualise refreshes only what is listed here, so a control that shows a field of band has to
    // be added.
    rows.push_back(&row);
    return row;
}

void EkBandWindow::AddGeneral(ValueRow kind) {
    using Model = EkEqualizerBase;
    using Automation = EkEqualizerAutomation;
    EkControl& panel =
        AddPanel(u"settings", u"General",
                 u"<name>General panel</name> contains standard filter settings such as frequency or Q.");
    auto invert = std::make_unique<EkCaptionButton>(EkString(u"InvertGain"), MakeText(u"Invert gain"));
    invert->description =
        Translate(u"<name>Invert gain</name> inverts the gain of the band, e.g. makes -6dB from +6dB.");
    // Works on the editor's current gain and not on the copy. Zero is handled separately, as
    // negating it would give -0.
    invert->OnClick.AddHandler(
        *this, [this] { Edit([](BandPoint& changed) { changed.y = changed.y == 0 ? 0 : -changed.y; }); });
    panel.AddCaptionButton(std::move(invert));

    new EkLayoutGrid(&panel, kind == ValueRow::Tracker ? 2 : 6);
    auto frequency = std::make_unique<EkValueFrequencyLog>(&band.x);
    // Spreads the defaults evenly over the scale: index 0 lies one seventh of the way up, index 3
    // four sevenths. As x is an exponent of 10, equal steps are equal ratios of frequency.
    frequency->defaultValue = Model::LowestX + (Model::HighestX - Model::LowestX) * (index + 1) / 7;
    AddRow(panel, kind, u"freq", u"Frequency",
           u"<name>Frequency</name> defines band central frequency, which has different meaning depending of "
           u"filter "
           u"type.",
           std::move(frequency), Automation::Frequency, [this](BandPoint& changed) { changed.x = band.x; });
    // The pointer is kept, as for gain and order, so that ShowBand can enable the control
    // according to the type.
    quality = &AddRow(
        panel, kind, u"Q", u"Q",
        u"<name>Q</name> defines bandwidth. The higher it is, the narrower the band. To the right the band "
        u"becomes wider, while the editor still shows the Q value correctly.",
        std::make_unique<EkValueQ>(band.q), Automation::Quality,
        [this](BandPoint& changed) { changed.q = band.q; });
    // The limits are the same in both directions, so inverting a gain within them can't lead out
    // of them.
    auto level = std::make_unique<EkValueNumber<double>>(&band.y, -Model::HighestGain, Model::HighestGain);
    level->defaultValue = 0;
    level->format = u"{+0.2} dB";
    gain = &AddRow(panel, kind, u"Gain", u"Gain",
                   u"<name>Gain</name> defines how the particular frequencies are amplified or attenuated. "
                   u"This parameter "
                   u"is used only by peak and shelf filters.",
                   std::move(level), Automation::Gain, [this](BandPoint& changed) { changed.y = band.y; });

    if (kind != ValueRow::Tracker) new EkLayoutGrid(&panel, 2);
    std::vector<EkString> slopes;
    // The items go from 12 to 120 dB/oct. The order is an index into them and so counts from 0;
    // ShowBand adds 1 for its text.
    for (int i = 1; i <= 10; ++i) slopes.push_back(FormatText(Translate(u"{0} dB/oct"), 12 * i));
    // This control isn't made by AddRow, so its help, handler, label and entry in rows are all set
    // up here.
    auto* const switcher =
        new EkSwitcher(&panel, u"Order", std::make_unique<EkValueList>(&band.order, slopes));
    switcher->SetHelp(
        Translate(u"<name>Order</name> can potentially duplicate some of the filters creating steeper ones. "
                  u"By default it is 12 dB/oct with 2-pole filters; 24 dB/oct uses 4-pole filters instead, "
                  u"and so on."));
    switcher->OnChange.AddHandler(
        *this, [this] { Edit([this](BandPoint& changed) { changed.order = band.order; }); });
    panel.AddLabel(MakeText(u"Order"), *switcher);
    rows.push_back(switcher);
    order = switcher;
}

void EkBandWindow::AddHarmonics(ValueRow kind) {
    using Automation = EkEqualizerAutomation;
    EkControl& panel =
        AddPanel(u"Harmonics", u"Harmonics",
                 u"<name>Harmonics panel</name> contains parameters of harmonics - cloned bands created at "
                 u"defined higher frequencies. This is often useful to remove natural noises, which bring "
                 u"harmonics with them.");
    panel.minimalClientSize.x = 450;
    // The button is bound to the copy's flag, and the handler then carries the flag over to the
    // editor's band.
    auto linear = std::make_unique<EkCaptionButton>(EkString(u"Linear"), MakeText(u"Linear"), &band.linear);
    linear->description = Translate(
        u"<name>Linear button</name> enables the linear harmonics spacing. For a band at 100Hz the harmonics "
        u"are at 200, 400 and 800Hz by default. With linear spacing they are at 200, 300, 400 and 500Hz, as "
        u"physical instruments produce them; there is a limited set of them then, and Q is adjusted to "
        u"approximate a reasonable behaviour.");
    linear->OnClick.AddHandler(
        *this, [this] { Edit([this](BandPoint& changed) { changed.linear = band.linear; }); });
    panel.AddCaptionButton(std::move(linear));

    new EkLayoutGrid(&panel, kind == ValueRow::Tracker ? 2 : 6);
    // Goes below 0 because a negative depth is a setting of its own; the default of 0 lies in the
    // middle.
    auto depth = std::make_unique<EkValuePercents>(&band.depth, -1, 1);
    depth->defaultValue = 0;
    AddRow(panel, kind, u"Depth", u"Depth",
           u"<name>Depth</name> defines gain of the created harmonics. At maximum depth every harmonic has "
           u"the band's "
           u"gain, with lower values higher harmonics have less of it. With a negative depth the gains can "
           u"alternate "
           u"between positive and negative, which is useful for creative effects.",
           std::move(depth), Automation::Harmonics,
           [this](BandPoint& changed) { changed.depth = band.depth; });
    auto semitones = std::make_unique<EkValueNumber<double>>(&band.semitones, 1, 48);
    semitones->defaultValue = 12;
    semitones->format = u"{0;.2}";
    AddRow(panel, kind, u"Semitones", u"Semitones",
           u"<name>Semitones</name> defines frequency of the harmonics. For a band at 100Hz and 12 semitones "
           u"they are at "
           u"200 and 400Hz. In linear mode it only changes the ratio between them, so 100Hz is followed by "
           u"200, 300, 400 "
           u"and 500Hz.",
           std::move(semitones), Automation::Semitones,
           [this](BandPoint& changed) { changed.semitones = band.semitones; });
    // The only row without a parameter, so the editor is not told when its value is being held.
    auto count = std::make_unique<EkValueNumber<int32_t>>(&band.maximalCount, 1, BandPoint::MaximumHarmonics);
    count->defaultValue = BandPoint::MaximumHarmonics;
    AddRow(panel, kind, u"maxcount", u"Maximal count",
           u"<name>Maximal count</name> defines maximum number of harmonics created.", std::move(count), {},
           [this](BandPoint& changed) { changed.maximalCount = band.maximalCount; });

    if (kind != ValueRow::Tracker) new EkLayoutGrid(&panel, 2);
    auto* const boxes = new EkContainer(&panel, u"Harmonics");
    panel.AddLabel(MakeText(u"Harmonics"), *boxes);
    auto* const row = new EkLayoutTop(boxes);
    for (int i = 0; i < BandPoint::MaximumHarmonics; ++i) {
        // Each box is bound to its own element and hands over just that one, leaving the other
        // harmonics of the editor's band alone. The handlers run after the loop has ended, so they
        // keep i by value.
        auto* const box = new EkCheckBox(boxes, EkString::FromInteger(i), EkString(), &band.harmonics[i]);
        box->OnChange.AddHandler(*this, [this, i] {
            Edit([this, i](BandPoint& changed) { changed.harmonics[i] = band.harmonics[i]; });
        });
        // One help text on the first box stands for the entire row.
        if (i == 0)
            box->SetHelp(
                Translate(u"<name>Harmonics checkboxes</name> are useful to manually turn on/off particular "
                          u"harmonics."));
        row->AddControl(*box);
        rows.push_back(box);
    }
}

// ---- The band ----

void EkBandWindow::Edit(const std::function<void(BandPoint&)>& change) { editor.EditBand(index, change); }

void EkBandWindow::Actualise() {
    // Has to come first, since the rows show what is in band. Assigning replaces the content but
    // keeps the object, so the addresses given to the controls stay valid. The index must still
    // exist in the model.
    band = editor.GetModel().bands[index];
    for (EkControl* const row : rows) row->Actualise();
    ShowBand();
    EkWindow::Actualise();
}

void EkBandWindow::ShowBand() {
    for (size_t i = 0; i < typeButtons.size(); ++i) {
        const auto type = EkFilterType(i);
        // The text contains the order, so all buttons are rebuilt each time and not only when the
        // type changes. Image 0 below fills the place marked with number=0.
        auto text = std::make_unique<EkSTML>(u"<tr><td autosize=1><img number=0><td><b>" +
                                             FilterTypeToText(type, u"<p><i>", band.order + 1));
        text->SetImage(0, &editor.GetTypePicture(type));
        typeButtons[i]->SetContent(EkContentDataRef::ConstructSTML(std::move(text)));
        typeButtons[i]->SetSwitched(type == band.type);
    }
    // What the type doesn't use is disabled, not reset. Choosing a type writes only the type, so a
    // disabled value is still there for the next type that uses it.
    const auto uses = GetFilterTypeUses(band.type);
    quality->SetEnabled(uses.quality);
    gain->SetEnabled(uses.gain);
    order->SetEnabled(uses.order);
}
