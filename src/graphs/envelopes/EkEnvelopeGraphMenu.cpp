/*
 * Fills a popup window with check boxes, selectors and buttons for a list of envelope points, and
 * applies a choice to the graph as soon as it is made. The constructor notes the graph's revision
 * and then adds the rows from top to bottom. Handlers pass through GetGraph first, which closes
 * the menu when the editor, the graph or that revision no longer fits. Changes to points go
 * through the graph, which hands back the indices to use next, and these are kept in `points`.
 * CloseWindow gets 1 after a command that ends the menu and 2 when the graph was replaced beneath
 * it.
 */
#include "graphs/envelopes/EkEnvelopeGraphMenu.h"

#include "controls/DialogButtons.h"
#include "controls/EkCheckBox.h"
#include "controls/EkSelector.h"
#include "controls/lists/EkMenu.h"
#include "foundation/EkFormatter.h"
#include "graphs/EkGraphEditor.h"
#include "graphs/envelopes/EkStepSequencerEditor.h"
#include "gui/EkLayoutSide.h"
#include "gui/EkPanel.h"

namespace {

constexpr int iconSize = 48;

// The shape of a type, from the lower left to the upper right, with the handle of its curvature.
void DrawTypeIcon(EkBitmap& icon, EkEnvelopePointType type, EkColor color) {
    // The border leaves room for the line and the handle at the edges: 48 - 2 * 3 gives a span of
    // 42 pixels, from 3 to 45.
    constexpr int border = 3, span = iconSize - 2 * border;
    using enum EkEnvelopePointType;
    EkEnvelope envelope;
    envelope.AddPointPair(0, 1);
    EkEnvelopePoint& start = envelope.points.front();
    start.type = type;
    // Matters for the types that getValue passes to the computer. Mode1, Mode2 and the smooth
    // types are drawn by a formula, and stairs and pulses by fixed corners, so the curvature has
    // no effect on their icons.
    start.curvature = type == Mode3 || type == Double1 ? 0.9 : type == Free1 ? -0.6 : 0.2;
    start.curvatureX = 1;
    EkEnvelopeComputer computer(envelope);
    // Replaces the computer where a plain formula gives the picture. At t = 0.5, Mode1 gives 0.25,
    // Mode2 0.0625 and the smooth types 0.375. All of these formulas start at 0 and end at 1, so
    // the icons share their corners.
    const auto getValue = [&](double t) {
        switch (type) {
        case Mode1:
            return t * t;
        case Mode2:
            return t * t * t * t;
        case Smooth1:
        case Smooth2: // between neighbours that rise
            return t * (2 + t * (3 * t - 4));
        default:
            return computer.GetValue(t);
        }
    };
    std::vector<EkPointF> line;
    // Turns 0..1 into pixels. Bitmap rows count downwards, so y is reversed: 0 lands on row 45 and
    // 1 on row 3.
    const auto add = [&](double x, double y) {
        line.push_back({border + span * x, border + span * (1 - y)});
    };
    // Corners are listed by hand because sampling per pixel would turn the vertical edges into
    // slopes.
    if (type == Stairs)
        for (const auto& [x, y] : {std::pair(0., 0.),
                                   {0.25, 0.},
                                   {0.25, 0.33},
                                   {0.5, 0.33},
                                   {0.5, 0.66},
                                   {0.75, 0.66},
                                   {0.75, 1.},
                                   {1., 1.}})
            add(x, y);
    else if (type == Pulses)
        for (const auto& [x, y] : {std::pair(0., 0.),
                                   {0., 1.},
                                   {0.25, 1.},
                                   {0.25, 0.},
                                   {0.5, 0.},
                                   {0.5, 1.},
                                   {0.75, 1.},
                                   {0.75, 0.},
                                   {1., 0.},
                                   {1., 1.}})
            add(x, y);
    else
        for (int x = 0; x <= span; ++x) add(double(x) / span, getValue(double(x) / span));

    icon.Create(iconSize, iconSize);
    EkDrawer drawer(icon);
    drawer.DrawLineStrip(line, color, EkColorOp::Overlay);
    // Relies on the order of the enumeration: types after Double1 get no handle. It also has to
    // come before line[span / 2], which expects the 43 sampled points and not the few corners of
    // stairs or pulses.
    if (type > Double1) return;
    // Free1 has its handle on the right edge, a fifth of the span above the bottom: x = 45, y = 3
    // + 33.6, cut to 36. The others have it on the curve itself, at sample 21 of 0..42.
    const EkPointF handle = type == Free1 ? EkPointF{border + span, border + span * 0.8} : line[span / 2];
    drawer.FillCircle({int(handle.x), int(handle.y)}, 2, color, EkColorOp::Overlay);
}

// The position is the value of EkEnvelopePointType, so a new type needs its text at the same place
// here and one more entry in typeIcons. The texts are translated when they are used.
constexpr EkString typeDescriptions[] = {
    u"Fastest, minimal curvature freedom.",
    u"Fast, average curvature freedom.",
    u"Very slow, very high curvature freedom.",
    u"Normal speed, curvature adjustable in both axes.",
    u"Double curved shape.",
    u"Fast, no curvature, provides smooth connection between neighboring segments.",
    u"Fast, no curvature, provides smooth connection between neighboring segments.",
    u"Stairs-like image, curvature controls number of stairs.",
    u"Pulses, curvature controls number of pulses.",
    u"Saw, curvature controls number of saw teeth.",
    u"Triangles, curvature controls number of triangles.",
    u"Sines, curvature controls number of waves."};
// Indexed by EkEnvelopeSmoothingType in the same way, the slower one first.
constexpr EkString smoothingDescriptions[] = {u"Slower, but usually gives less unnecessary curving.",
                                              u"Faster, but can give unnecessary curving."};

// Markup: each name with what it stands for.
template <class Enumeration> EkString DescribeTypes(std::span<const EkString> descriptions) {
    // The index is cast to the enumeration to find the name, so the descriptions must start at
    // value 0 and have no gaps.
    EkString text;
    for (size_t i = 0; i < descriptions.size(); ++i)
        text +=
            u"<p><name>" + GetEnumName(Enumeration(i)) + u"</name> " + Translate(descriptions[i]) + u"</p>";
    return text;
}

} // namespace

// `listed` holds indices into the envelope's points. It is moved into `points`, which the body
// reads from then on; the parameter is empty or unspecified after that.
EkEnvelopeGraphMenu::EkEnvelopeGraphMenu(EkGraphEditor& editor, EkEnvelopeGraph& graph, Points listed,
                                         std::optional<EkPoint> place)
    : EkWindowMenu(&editor, u"EnvelopeMenu"),
      editor(editor),
      graph(graph),
      revision(graph.GetRevision()),
      points(std::move(listed)) {
    // The indices mean nothing in another envelope, so the menu goes as soon as the graph reports
    // a replacement.
    graph.OnReplaced.AddHandler(*this, [this] { CloseWindow(2); });
    const auto& all = graph.GetEnvelope().points;
    const int count = int(points.size());
    // The comparison with the whole envelope comes first, so a list that covers all points gets
    // that title even if there is a single one.
    SetCaption(count == all.GetCount() ? Translate(u"Properties of all points")
               : count == 1            ? Translate(u"Point properties")
                                       : FormatText(Translate(u"Properties of {0} points"), count),
               EkCaptionType::Normal);
    SetControlType(EkControlType::Window);
    const EkOkCancelButtons buttons(*this, false);
    // The box is on when all listed points are locked. With two locked points out of three it
    // starts off, and switching it on locks the third as well.
    AddOptions(std::ranges::all_of(points, [&](int i) { return all[size_t(i)].Has(Point::Locked); }));
    AddCommands(place);
    // The curvature and smoothing panels show the state of points.front(), which does not exist in
    // an empty list.
    if (points.empty()) return;
    AddCurvature();
    AddSmoothing();
}

// ---- Building ----

EkLayout& EkEnvelopeGraphMenu::AddRow(EkControl& owner) { return *new EkLayoutTop(&owner); }

// Creates a box whose change handler runs `change` with the new state, provided the graph is still
// the one the menu was opened for. Title and information come in untranslated and are translated
// here.
EkCheckBox& EkEnvelopeGraphMenu::AddBox(EkControl& owner, EkLayout& row, EkString id, const EkString& title,
                                        const EkString& information, bool isOn,
                                        std::function<void(bool)> change) {
    auto* const box = new EkCheckBoxWithInfo(&owner, std::move(id), Translate(title), Translate(information),
                                             uint8_t(isOn));
    // The state comes from the envelope at each opening, so a remembered one would be misleading.
    box->enableSaveState = false;
    box->OnChange.AddHandler(*this, [this, box, change = std::move(change)] {
        if (GetGraph()) change(box->IsChecked());
    });
    row.AddControl(*box);
    return *box;
}

// Same guard as in AddBox, for a click. The button is returned so that the caller can disable it.
EkButton& EkEnvelopeGraphMenu::AddButton(EkControl& owner, EkLayout& row, EkString id, const EkString& title,
                                         const EkString& information, EkStdIcon icon,
                                         std::function<void()> click) {
    auto* const button =
        new EkButtonWithInfo(&owner, std::move(id), Translate(title), Translate(information), icon);
    button->OnClick.AddHandler(*this, [this, click = std::move(click)] {
        if (GetGraph()) click();
    });
    row.AddControl(*button);
    return *button;
}

void EkEnvelopeGraphMenu::AddOptions(bool allLocked) {
    EkLayout& row = AddRow(*this);
    AddBox(*this, row, u"DrawingMode", u"Drawing mode",
           u"Drawing mode hides smoothing and curvatures and lets you draw the shape.",
           graph.GetEnvelope().drawingMode, [this](bool isOn) {
               // These settings belong to the envelope as a whole, so they go through EditOptions
               // and leave `points` as it is.
               graph.EditOptions([&](EkEnvelope& envelope) { envelope.drawingMode = isOn; });
           });
    AddBox(*this, row, u"Locked", u"Locked", u"Locked points cannot be moved or changed.", allLocked,
           [this](bool isOn) { SetFlag(Point::Locked, isOn); });
    EkLayout& snapping = AddRow(*this);
    for (const bool vertical : {false, true}) AddSnapping(snapping, vertical);
}

void EkEnvelopeGraphMenu::AddSnapping(EkLayout& row, bool vertical) {
    // Without snap points along this axis there is nothing to snap to, and neither the box nor its
    // grid button is made.
    if (!editor->HasSnapPoints(vertical)) return;
    const EkEnvelope& envelope = graph.GetEnvelope();
    EkCheckBox& box =
        AddBox(*this, row, vertical ? EkString(u"SnaptogridY") : EkString(u"SnaptogridX"),
               vertical ? EkString(u"Snap to grid Y") : EkString(u"Snap to grid X"),
               u"In snap to grid mode most operations are moved to the nearest grid.",
               vertical ? envelope.snapToGridY : envelope.snapToGridX, [this, vertical](bool isOn) {
                   graph.EditOptions([&](EkEnvelope& changed) {
                       (vertical ? changed.snapToGridY : changed.snapToGridX) = isOn;
                   });
               });
    // The button is a child of the box and sits at its right end, so the grid's size is chosen
    // next to the switch that it belongs to.
    auto* const button = new EkButton(&box, u"Menu", EkContentDataRef::ConstructImage(EkStdIcon::Process));
    button->layoutRatio.x = 0;
    button->OnClick.AddHandler(*this, [this, button, vertical] { ShowGridMenu(*button, vertical); });
    (new EkLayoutRight(&box))->AddControl(*button);
}

// Commands that need a position or listed points are left out when these are absent; those that
// would break the graph's limits on the number of points are shown disabled.
void EkEnvelopeGraphMenu::AddCommands(std::optional<EkPoint> place) {
    const int all = graph.GetEnvelope().points.GetCount();
    EkLayout& making = AddRow(*this);
    if (place) {
        // `place` is copied into the handler, since the parameter is long gone when the click
        // comes. The menu closes afterwards, as its indices date from before the insertion.
        AddButton(*this, making, u"Insert", u"Insert point", u"Creates a point at mouse position.",
                  EkStdIcon::Pencil,
                  [this, place = *place] {
                      graph.InsertPointAt(place);
                      CloseWindow(1);
                  })
            .SetEnabled(all < graph.maximumPointCount);
    }
    AddButton(*this, making, u"StepSequencer", u"Step sequencer",
              u"Generates the envelope from step sequencer.", EkStdIcon::Process,
              [this] { OpenStepSequencer(); });
    if (points.empty()) return;
    EkLayout& changing = AddRow(*this);
    // Two points have a single gap, which is equal to itself, so spacing makes sense from three
    // on.
    if (points.size() >= 3)
        AddButton(*this, changing, u"Distribute", u"Distribute points", u"Makes all points equally spaced.",
                  EkStdIcon::Process, [this] { points = graph.Distribute(points); });
    // The returned list replaces the old one, so that the next command works on the same points
    // even if their indices have moved.
    AddButton(*this, changing, u"Randomize", u"Randomize", u"Modifies Y coordinates slightly.",
              EkStdIcon::Process, [this] { points = graph.Randomize(points); });
    // The listed points are gone afterwards, so the menu has nothing left to show and closes.
    AddButton(*this, changing, u"Clear", u"Clear points", u"Deletes all points.", EkStdIcon::Delete, [this] {
        graph.DeletePoints(points);
        CloseWindow(1);
    }).SetEnabled(all > graph.minimumPointCount);
}

// Shows the type of the first listed point, while a choice is written to all listed ones. Points
// of mixed types therefore keep them until something is chosen.
void EkEnvelopeGraphMenu::AddCurvature() {
    auto* const panel = new EkPanel(this, u"Curvature");
    panel->SetCaption(Translate(u"Curvature"), EkCaptionType::Normal);
    panel->SetHelp(DescribeTypes<EkEnvelopePointType>(typeDescriptions));
    AddRow(*this).AddControl(*panel);
    auto* const types = new EkSelector(panel, u"Value");
    types->enableSaveState = false;
    // The items refer to the bitmaps by address. typeIcons is a member array, so they stay in
    // place as long as the menu exists.
    for (size_t i = 0; i < typeIcons.size(); ++i) {
        const auto type = EkEnvelopePointType(i);
        DrawTypeIcon(typeIcons[i], type, GetStateColor(EkStdColor::Shape));
        types->AddItem(EkContentDataRef::ConstructTextImage(GetEnumName(type), &typeIcons[i],
                                                            EkContentData::ImageAbove));
    }
    // Selected before the handler is added, so that showing the present type is not taken for an
    // edit.
    types->SetSelected(int(graph.GetEnvelope().points[size_t(points.front())].type));
    types->OnChange.AddHandler(*this, [this, types] {
        const auto type = EkEnvelopePointType(types->GetSelected());
        Edit([type](Point& point) { point.type = type; });
    });
    AddRow(*panel).AddControl(*types);
    // Both axes of the curvature go back to 0; the type of the points is kept.
    AddButton(*panel, AddRow(*panel), u"Clear", u"Clear curvature",
              u"Makes the curvature default value, thus straight line.", EkStdIcon::Delete,
              [this] { Edit([](Point& point) { point.curvatureX = point.curvature = 0; }); });
}

void EkEnvelopeGraphMenu::AddSmoothing() {
    // Used to set the initial state of the boxes and not captured by a handler, because an edit
    // may move the points and leave the reference dangling.
    const Point& first = graph.GetEnvelope().points[size_t(points.front())];
    auto* const panel = new EkPanel(this, u"Smoothing");
    panel->SetCaption(Translate(u"Smoothing"), EkCaptionType::Normal);
    panel->SetHelp(DescribeTypes<EkEnvelopeSmoothingType>(smoothingDescriptions));
    AddRow(*this).AddControl(*panel);
    EkLayout& sides = AddRow(*panel);
    AddBox(*panel, sides, u"LockSides", u"Lock sides",
           u"If enabled smoothing factor will be equal on both sides.", first.Has(Point::LockSides),
           [this](bool isOn) { SetFlag(Point::LockSides, isOn); });
    AddBox(*panel, sides, u"Proportional", u"Proportional",
           u"If enabled the smoothing area size will be defined by the smaller side.",
           first.Has(Point::Proportional), [this](bool isOn) { SetFlag(Point::Proportional, isOn); });
    // The box stands for an enumeration of two values: off is cast to 0 and on to 1, in the order
    // of smoothingDescriptions.
    AddBox(*panel, AddRow(*panel), u"FasterSmoothness", u"Faster smoothing",
           u"Enables slightly faster algorithm, which can however often cause unnecessary curving.",
           first.smoothingType == EkEnvelopeSmoothingType::Mode2, [this](bool isOn) {
               Edit([isOn](Point& point) { point.smoothingType = EkEnvelopeSmoothingType(isOn); });
           });
    AddButton(*panel, AddRow(*panel), u"Clear", u"Clear smoothing",
              u"Makes the smoothing length zero, thus disabled.", EkStdIcon::Delete,
              [this] { Edit([](Point& point) { point.smoothingLeft = point.smoothingRight = 0; }); });
}

// ---- Editing ----

EkEnvelopeGraph* EkEnvelopeGraphMenu::GetGraph() {
    // The order matters: the editor is tested before it is asked for its graphs, and `graph` is
    // compared by address alone until it is known to be there. Reading its revision earlier could
    // touch a destroyed graph.
    const bool isThere = editor && std::ranges::count(editor->GetGraphs(), &graph) > 0;
    if (isThere && graph.GetRevision() == revision) return &graph;
    CloseWindow(2);
    return nullptr;
}

// EditPoints returns the indices after the change, and storing them lets several edits in a row
// reach the same points.
void EkEnvelopeGraphMenu::Edit(const std::function<void(Point&)>& change) {
    if (GetGraph()) points = graph.EditPoints(points, change);
}

void EkEnvelopeGraphMenu::SetFlag(int flag, bool isOn) {
    // Touches the given bit and keeps the others: with flags 5 and flag 4, off gives 1 and on
    // gives 5 again. The cast is needed because the bit operators yield int.
    Edit([=](Point& point) { point.flags = uint8_t(isOn ? point.flags | flag : point.flags & ~flag); });
}

// The menu has to go first: it holds the mouse.
void EkEnvelopeGraphMenu::OpenStepSequencer() {
    // Taken out of the menu beforehand, so that nothing after CloseWindow has to read its members.
    EkGraphEditor& owner = *editor;
    EkEnvelopeGraph& edited = graph;
    CloseWindow(1);
    OpenDialog(std::make_unique<EkStepSequencerEditor>(&owner, edited.stepMemory, edited.GetRange(),
                                                       edited.fillBase),
               owner, edited, [&edited](EkStepSequencerEditor* window, int result) {
                   // The dialog works on its own copy, so leaving here discards what was done in
                   // it. With result 1 the steps are remembered for the next opening and then
                   // turned into the envelope.
                   if (!window || result != 1) return;
                   edited.stepMemory = window->GetSteps();
                   edited.SetSteps(edited.stepMemory);
               });
}

// Offers "Disable", stored as 0, and 3 to 16 units. The value of an item is the number of units
// itself, so the handler can store it directly, and the present one is ticked.
void EkEnvelopeGraphMenu::ShowGridMenu(EkControl& button, bool vertical) {
    if (!GetGraph()) return;
    const EkEnvelope& envelope = graph.GetEnvelope();
    const int present = vertical ? envelope.gridUnitsY : envelope.gridUnitsX;
    auto menu = std::make_unique<EkMenu>();
    const auto add = [&](const EkString& text, int value) {
        menu->AddItem(text, value, value == present ? EkStdIcon::CheckBoxOn : EkStdIcon::CheckBoxOff);
    };
    add(Translate(u"Disable"), 0);
    for (int units = 3; units <= 16; ++units) add(EkString::FromInteger(units), units);
    OpenMenu(std::move(menu), button, *this, [this, vertical](int units) {
        // A negative value means that nothing was chosen. The graph is tested again because it may
        // have been replaced while the menu was open.
        if (units < 0 || !GetGraph()) return;
        graph.EditOptions(
            [&](EkEnvelope& changed) { (vertical ? changed.gridUnitsY : changed.gridUnitsX) = units; });
    });
}
