/*
 * Shows the plug-in's bands as intervals of a graph and turns drags and label clicks into changes
 * of the plug-in. The intervals point straight at the plug-in's parameters, and Rebuild replaces
 * them only when the number of bands, the mutes or the panorama mode differ from `shown`. During a
 * drag each parameter that moves is opened for the host once by Hold, and OnDrag closes them all
 * at the end. Pictures for the labels are loaded apart from that, when the scale of the editor
 * changes.
 */
#include "editor/BandGraph.h"

#include "foundation/Translate.h"
#include "graphs/EkGraphEditor.h"
#include "io/EkResourceSet.h"
#include "values/EkUnitValues.h"

namespace {

// Used in turn, so a fifth band has the colour of the first.
constexpr EkColor bandColors[] = {0xFF640064, 0xFF640000, 0xFF006400, 0xFF000064};

// In the order of BandLabel, off before on: SoloLabel is 1, so its pictures are 2 and 3.
constexpr std::u16string_view pictureNames[] = {u"MultiBandMute0", u"MultiBandMute1",   u"MultiBandSolo0",
                                                u"MultiBandSolo1", u"MultiBandBypass0", u"MultiBandBypass1"};

} // namespace

BandGraph::BandGraph(Plugin& plugin) : plugin(plugin) {
    baseValue = 0.5;
    BindSelection(plugin.selectedBand);
    OnEdit.AddHandler(*this, &BandGraph::OnDrag);
    OnBoundaryChange.AddHandler(*this, [this](EkOnItemParams<int>& change) {
        // The host must hear of the beginning of an edit before the plug-in deals with the change.
        Hold(this->plugin.limits[change.item]);
        this->plugin.OnCrossoverEdited(change.item);
    });
    OnValueChange.AddHandler(*this, [this](EkOnItemParams<int>& change) {
        const Plugin::Band& band = this->plugin.bands[change.item];
        // Goes by what the intervals were built for, not by plugin.editPanorama, which may have
        // changed since the last Rebuild.
        Hold(shown.panorama ? band.panorama : band.gain);
        this->plugin.OnBandGainEdited(change.item);
    });
    OnValueDoubleClick.AddHandler(*this, [this](EkOnItemParams<int>& click) {
        this->plugin.ResetBandGainOrPanorama(click.item);
        Invalidate();
    });
    OnLabelClick.AddHandler(
        *this, [this](EkOnItemParams<EkPoint>& click) { ClickLabel(click.item.x, click.item.y); });
    OnRightClick.AddHandler(*this, [this](EkOnItemParams<EkPoint>& click) { ShowMenu(click.item); });
    // `shown` still has no bands here, so this builds the intervals for the first time.
    Rebuild();
}

// The editor may outlive the axes that it was lent.
BandGraph::~BandGraph() {
    if (!GetEditor()) return;
    for (const auto side : {EkGraphEditor::BottomAxis, EkGraphEditor::LeftAxis})
        GetEditor()->SetAxis(side, {});
}

EkGraphEditor& BandGraph::CreateEditor(EkControl& parent) {
    auto& editor = *new EkGraphEditor(&parent, u"bands");
    editor.SetHelp(
        Translate(u"<name>Band editor</name> shows available bands, cross-over frequencies delimiting "
                  u"them, and input gains. Use left mouse button to change cross-overs or input gains. "
                  u"Use right mouse button to add more bands, solo them etc."));
    editor.SetZoomable(false, false);
    // Knobs are for small screens.
    editor.minimalClientSize.y = plugin.GetEditorMode() == EkEditorMode::Knobs ? 88 : 100;
    editor.enableSaveState = false;
    editor.SetAxis(EkGraphEditor::BottomAxis, {LimiterBands::LowestLimit, LimiterBands::HighestLimit,
                                               &frequencies, EkGraphEditor::FormatLogFrequency});
    // Needed here because Rebuild sets this axis only when the shape changes, and only if there is
    // an editor by then.
    SetLeftAxis(editor);
    editor.AddGraph(*this);
    return editor;
}

// Reads `shown`, so Rebuild has to store the new shape before it calls this.
void BandGraph::SetLeftAxis(EkGraphEditor& editor) {
    if (shown.panorama)
        editor.SetAxis(EkGraphEditor::LeftAxis, {-1, 1, &panoramas});
    else
        editor.SetAxis(EkGraphEditor::LeftAxis, {-24, 24, &levels, EkGraphEditor::FormatDecibels});
}

// The user may have chosen another size of all controls.
void BandGraph::OnViewChanged(EkGraphEditor& editor) {
    // 100 scaled is the scale in percents. The new one is stored in any case, and the pictures are
    // loaded only if it differs from the old one.
    const EkPoint scale{editor.ScaleX(100), editor.ScaleY(100)};
    if (std::exchange(pictureScale, scale) != scale) LoadPictures(editor);
}

void BandGraph::LoadPictures(const EkControl& editor) {
    const EkResourceSet* const resources = plugin.surroundings.resources;
    for (size_t i = 0; i < std::size(pictures); ++i) {
        if (!resources || !resources->HasResource(pictureNames[i])) continue;
        EkBitmap& picture = pictures[i];
        // Starts from the resource each time, since Resize changes the picture itself: 20 pixels
        // at 150 percent become 30, and scaling those again would give 45. A picture without a
        // resource stays as it was.
        picture.LoadFromResource(resources->GetResource(pictureNames[i]));
        picture.Resize(editor.ScaleX(picture.GetWidth()), editor.ScaleY(picture.GetHeight()));
    }
}

BandGraph::Shape BandGraph::GetShape() const {
    Shape shape{plugin.GetBandCount(), LoadShared(plugin.editPanorama), {}};
    for (size_t i = 0; i < shape.muted.size(); ++i) shape.muted[i] = LoadShared(plugin.bands[i].muted);
    return shape;
}

void BandGraph::Rebuild() {
    const Shape shape = GetShape();
    // The exchange stores the new shape and compares with the old one. For an equal shape
    // repainting is enough: values are reached through pointers, and solo and bypass, which are no
    // part of the shape, are asked for by the labels' functions.
    if (shape == std::exchange(shown, shape)) return Invalidate();
    if (GetEditor()) SetLeftAxis(*GetEditor());
    std::vector<Interval> intervals;
    for (int i = 0; i < shape.count; ++i) {
        Plugin::Band& band = plugin.bands[i];
        Interval& interval = intervals.emplace_back();
        interval.name = EkString::FromInteger(i + 1);
        interval.color = bandColors[i % 4];
        if (shape.muted[size_t(i)]) {
            // Nothing to hear, nothing to drag.
        } else if (shape.panorama) {
            interval.value = std::make_unique<EkValuePan>(&band.panorama.real);
        } else {
            auto gain = std::make_unique<EkValueNumber<double>>(&band.gain.real, band.gain.minimum,
                                                                band.gain.maximum);
            gain->format = band.gain.format;
            interval.value = std::move(gain);
        }
        // The labels point at the members in `pictures`, so LoadPictures can fill these anew
        // without other intervals. Likewise the functions keep references to the plug-in's bands,
        // which must stay where they are.
        const auto add = [&](BandLabel label, bool fromTop, std::function<bool()> isOn) {
            interval.labels.push_back({EkContentDataRef::ConstructImage(&pictures[2 * label]),
                                       EkContentDataRef::ConstructImage(&pictures[2 * label + 1]),
                                       std::move(isOn),
                                       fromTop ? EkAlignment::LeftTop : EkAlignment::LeftBottom, fromTop});
        };
        add(MuteLabel, true, [&band] { return LoadShared(band.muted); });
        add(SoloLabel, true, [this, i] { return plugin.IsSolo(i); });
        add(BypassLabel, false, [&band] { return LoadShared(band.bypassed); });
    }
    std::vector<std::unique_ptr<EkValue>> boundaries;
    // Three bands have two boundaries, limits 0 and 1. A single band has none.
    for (int i = 0; i + 1 < shape.count; ++i)
        boundaries.push_back(std::make_unique<EkValueFrequencyLog>(&plugin.limits[i].real));
    SetIntervals(std::move(intervals), std::move(boundaries));
}

void BandGraph::OnDrag(const EkOnItemParams<bool>& edit) {
    isDragged = edit.item;
    if (isDragged) return;
    // Every edit that Hold began ends here. Without this the host would go on taking the
    // parameters for held, and clearing the list lets the next drag begin them again.
    for (const int index : heldParameters) plugin.EndEdit(index);
    heldParameters.clear();
}

// From its first change to the end of the drag: crossovers push each other, and what the drag leaves alone
// must go on following the host's automation.
void BandGraph::Hold(const EkPluginParameter& record) {
    const int index = plugin.FindParameter(record);
    // Changes outside a drag begin no edit, as no end would follow. A parameter already in the
    // list isn't begun twice.
    if (!isDragged || index < 0 || std::ranges::find(heldParameters, index) != heldParameters.end()) return;
    heldParameters.push_back(index);
    plugin.BeginEdit(index);
}

void BandGraph::ClickLabel(int index, int label) {
    if (index >= plugin.GetBandCount()) return;
    Plugin::Band& band = plugin.bands[index];
    switch (label) {
    case MuteLabel:
        plugin.SetBandMuted(index, !LoadShared(band.muted));
        break;
    case SoloLabel:
        plugin.SetBandSolo(index, !plugin.IsSolo(index));
        // A band that is now played alone is also selected. Ending solo leaves the selection where
        // it is.
        if (plugin.IsSolo(index)) StoreShared(plugin.selectedBand, index);
        OnSelectionChange.Post({this});
        break;
    default:
        StoreShared(band.bypassed, !LoadShared(band.bypassed));
    }
    // A mute changes the shape and so the intervals, as a muted band has no value to drag. Solo
    // and bypass only need the repainting.
    Rebuild();
}

void BandGraph::StoreHelp(EkXMLItem& element) const {
    AddHelp(element,
            u"<control>Left mouse button</control> can be used to select a band, drag band cross-over "
            u"frequencies and band input gains. Hold <control>Ctrl</control> to get more precision.");
    AddHelp(element,
            u"<control>Right mouse button</control> shows a menu useful to add/delete bands, solo/mute "
            u"etc.");
    AddHelp(element, u"<control>Mouse wheel</control> modifies band input gain.");
}
