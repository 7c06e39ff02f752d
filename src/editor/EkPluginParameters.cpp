/*
 * Turns the parameter records of an effect module into a panel of labelled controls, groups and
 * caption switches. SetPlugin throws away what the panel held, then a short-lived Builder walks
 * the records in the order for the editor mode, fills the containers and notes its results in rows
 * and switchedGroups. Actualise later goes through these two lists to bring the enabled states up
 * to date. When records are meant for the advanced window, the panel gets a button that opens a
 * second panel of the same class.
 */
#include "editor/EkPluginParameters.h"

#include "controls/EkButton.h"
#include "controls/EkScroller.h"
#include "editor/CreateParameterControl.h"
#include "foundation/Translate.h"
#include "gui/EkCaptionButton.h"
#include "gui/EkControlContent.h"
#include "gui/EkLayoutGrid.h"
#include "gui/EkLayoutSide.h"
#include "gui/EkLayoutSwitch.h"
#include "presets/EkPresetManager.h"

namespace {

using Record = EkPluginParameter;

// Indexed by the editor mode as a number, so the order here has to follow EkEditorMode.
constexpr Record::Flag joinedFlags[] = {Record::JoinedSliders, Record::JoinedKnobs, Record::JoinedButtons};

// A record with neither of the two flags shows in both places, and so does one with both.
// InAdvancedWindow alone takes it out of the main panel, InMainPanel alone keeps it out of the
// advanced window, and Hidden wins over both.
bool IsShownIn(const Record& record, bool isAdvanced) {
    if (record.Has(Record::Hidden)) return false;
    const bool inMain = record.Has(Record::InMainPanel), inAdvanced = record.Has(Record::InAdvancedWindow);
    return isAdvanced ? inAdvanced || !inMain : inMain || !inAdvanced;
}

EkContainer& AddContainer(EkControl& parent, EkString id) { return *new EkContainer(&parent, std::move(id)); }

// As the records ask to be moved in this mode.
std::vector<Record*> GetInOrder(std::span<Record> records, EkEditorMode mode) {
    std::vector<Record*> order;
    for (Record& record : records) order.push_back(&record);
    // A record moved down is met a second time further on; without this list it would be moved
    // again there.
    std::vector<const Record*> moved;
    // Example with A B C D: +2 on A takes it out and puts it back at place 2, giving B C A D; i
    // stays at 0, where B now waits for its turn. With -2 on D instead, the result is A D B C and
    // i goes on, since C, which slid into place 3, was already looked at.
    for (size_t i = 0; i < order.size();) {
        Record* const record = order[i];
        const int offset = record->moves[int(mode)];
        if (offset == 0 || std::ranges::find(moved, record) != moved.end()) {
            ++i;
            continue;
        }
        moved.push_back(record);
        order.erase(order.begin() + int(i));
        const int place = std::clamp(int(i) + offset, 0, int(order.size()));
        order.insert(order.begin() + place, record);
        if (offset < 0) ++i;
    }
    return order;
}

} // namespace

// Goes through the records once, from top to bottom.
class EkPluginParameters::Builder {
  public:
    // The handlers that the builder installs must capture the panel and not the builder: it is
    // gone when SetPlugin returns, while the handlers live on with the controls.
    Builder(EkPluginParameters& panel, EkControl& area, EkPluginHost& host, bool isAdvanced)
        : panel(panel), area(area), info(host.GetInfo()), mode(int(panel.mode)), isAdvanced(isAdvanced) {}

    // True when there are records for the window "Advanced settings".
    bool Build() {
        // Comes before the test for an empty list, so that userContainer is set even for a module
        // without records.
        rowsContainer = &Divide();
        const std::vector<Record*> order = GetInOrder(info.parameters, panel.mode);
        if (order.empty()) return false;
        current = rowsContainer;
        // When the first visible group is to stand beside what comes before it, the loose rows
        // need a container of their own in the same top layout. Otherwise they go straight into
        // rowsContainer and AddGroup opens a new layout.
        const auto firstGroup = std::ranges::find_if(order, [&](const Record* record) {
            return record->type == Record::Group && IsShownIn(*record, isAdvanced);
        });
        if (firstGroup != order.end() && IsJoined(**firstGroup)) {
            current = &AddContainer(*rowsContainer, u"MainContainer");
            (top = new EkLayoutTop(rowsContainer))->AddControl(*current);
        }
        firstColumns = std::max(1, int(order[0]->columns[mode]));
        // Two grid columns for each column of parameters, one for the label and one for the
        // control: 3 columns make a grid of 6.
        grid = new EkLayoutGrid(current, 2 * firstColumns);
        bool hasAdvanced = false;
        for (size_t i = 0; i < order.size(); ++i) {
            Record& record = *order[i];
            // Asked before the filter, so that records left out of the main panel count as well.
            hasAdvanced |= record.Has(Record::InAdvancedWindow);
            if (!IsShownIn(record, isAdvanced)) continue;
            if (i > 0 && record.columns[mode] > 0 && record.type != Record::Group)
                grid = new EkLayoutGrid(current, 2 * record.columns[mode]);
            Add(record, i);
        }
        // The advanced window itself answers false, so it gets no button to open another one.
        return hasAdvanced && !isAdvanced;
    }

    EkControl* rowsContainer = nullptr;

  private:
    bool IsJoined(const Record& record) const { return record.Has(joinedFlags[mode]); }

    // The containers of a divided panel. Gives the one for the rows.
    EkControl& Divide() {
        if (!(info.flags & EkPluginInfo::SplitLayout)) {
            panel.userContainer = &area;
            return area;
        }
        const bool isDocked = info.flags & EkPluginInfo::DockedRight;
        EkControl* left = &area;
        EkContainer* right;
        if (info.flags & EkPluginInfo::LeftColumn) {
            auto* const row = new EkLayoutHorizontal(&area);
            left = &AddContainer(area, u"left");
            right = &AddContainer(area, u"right");
            if (isDocked) right->layoutRatio.x = 0;
            row->AddControl(*left);
            row->AddControl(*right);
        } else {
            right = &AddContainer(area, u"right");
            if (isDocked)
                (new EkLayoutRight(&area))->AddControl(*right);
            else
                area.SetClientControl(right);
        }
        // The rows go into standard; user is left empty for the editor to fill.
        EkContainer &standard = AddContainer(*left, u"standard"), &user = AddContainer(*left, u"user");
        EkLayout* const column = isDocked || left != &area
                                     ? static_cast<EkLayout*>(new EkLayoutVertical(left))
                                     : new EkLayoutLeft(left);
        column->AddControl(standard);
        column->AddControl(user);
        standard.layoutRatio.y = 0;
        panel.userContainer = &user;
        panel.rightContainer = right;
        return standard;
    }

    void Add(Record& record, size_t place) {
        switch (record.type) {
        case Record::None:
            return;
        case Record::Group:
            return AddGroup(record, place);
        case Record::Button: {
            auto* const button = new EkButton(current, u"Button" + EkString::FromInteger(int64_t(place)),
                                              Translate(record.name));
            button->SetHelp(Translate(record.help));
            button->OnClick.AddHandler(panel, [&panel = panel, &record] { panel.bindings.Tell(record); });
            return AddWide(record, *button);
        }
        case Record::Bool:
            // Before any captioned group there is no caption to hold the switch, and it becomes an
            // ordinary row.
            if (record.captionSwitch && captionGroup) return AddCaptionSwitch(record);
            break;
        default:
            break;
        }
        const ParameterControl made = CreateParameterControl(record, *current, panel.mode);
        // Such a record gets no entry in rows either, so GetControl gives null for it.
        if (!made.control) return;
        panel.bindings.Bind(*made.control, record);
        if (!made.needsLabel) return AddWide(record, *made.control);
        EkStatic& label =
            current->AddLabel(EkContentDataRef::ConstructText(Translate(record.name)), *made.control);
        label.layoutBorder.x = 2;
        // So that the values of all panels are in line.
        if (panel.mode != EkEditorMode::Knobs) label.minimalClientSize.x = 102;
        if (record.Has(Record::BoldLabel)) label.SetFont(EkStdFont::Bold);
        Finish(record, *made.control);
    }

    // In the columns of both label and control.
    void AddWide(Record& record, EkControl& control) {
        grid->AddControl(control);
        // Without a label the control has to fill both grid columns, or the pairs after it would
        // be shifted by one.
        grid->SetColumnSpan(control, 2, true);
        Finish(record, control);
    }

    void Finish(const Record& record, EkControl& control) { panel.rows.emplace_back(&record, &control); }

    // Works on record.on directly. It makes no entry in rows: GetControl finds nothing for such a
    // record, and Actualise leaves its enabled state alone.
    void AddCaptionSwitch(Record& record) {
        auto button = std::make_unique<EkCaptionButton>(
            record.id, EkContentDataRef::ConstructText(Translate(record.name)), &record.on);
        button->description = Translate(record.help);
        button->OnClick.AddHandler(panel, [&panel = panel, &record] { panel.bindings.Tell(record); });
        captionGroup->AddCaptionButton(std::move(button));
    }

    void AddGroup(Record& record, size_t place) {
        EkControl* const previous = current != rowsContainer ? current : nullptr;
        const bool joined = IsJoined(record);
        // A new top layout puts the group into a row of its own; keeping the old layout puts it
        // beside the previous container.
        if (!previous || !joined) {
            if (previous) previous->collapsable = false;
            top = new EkLayoutTop(rowsContainer);
        }
        auto* const group = new EkPanel(rowsContainer, u"Group" + EkString::FromInteger(int64_t(place)),
                                        record.Has(Record::Captioned));
        if (record.Has(Record::Captioned)) captionGroup = group;
        if (previous && joined) {
            previous->collapsable = false;
            group->collapsePartner = previous;
        }
        group->minimalClientSize.x = 195;
        group->SetCaption(Translate(record.name), EkCaptionType::Small);
        group->collapsable = panel.groupsCollapse || record.Has(Record::Collapsable);
        top->AddControl(*group);
        if (!record.Has(Record::Captioned) && joined) new EkLayoutOccupyBorder(group, {8, 0});
        // A group without a column count takes that of the first record: 0 here and firstColumns 2
        // give 4 grid columns.
        grid = new EkLayoutGrid(group, 2 * (record.columns[mode] > 0 ? record.columns[mode] : firstColumns));
        current = group;
        if (auto* const presets = dynamic_cast<EkPresetManager*>(record.presets)) {
            presets->AddRandomButton(*group);
            presets->AddPresetButtons(*group, false);
        }
        if (record.groupSwitch) {
            auto button = std::make_unique<EkCaptionButton>(
                EkString(u"enable"), EkContentDataRef::ConstructImage(EkStdIcon::Enable), record.groupSwitch);
            button->OnClick.AddHandler(panel, [&panel = panel, &record] {
                panel.bindings.Tell(record);
                panel.Actualise();
            });
            group->AddCaptionButton(std::move(button));
            panel.bindings.Watch(panel, record);
            panel.switchedGroups.push_back({group, record.groupSwitch});
        }
        if (record.help.IsEmpty()) {
            group->helpGroup = true;
            group->SetCaptionFlags(EkControl::CloseButton | EkControl::MaximizeButton |
                                   EkControl::MinimizeButton);
        } else {
            group->SetHelp(Translate(record.help));
        }
        // The group counts as a row, too: it follows the Enabled flag of its record and can be
        // found with GetControl.
        Finish(record, *group);
    }

    EkPluginParameters& panel;
    EkControl& area; // of the panel, or what it scrolls
    const EkPluginInfo& info;
    const int mode;
    const bool isAdvanced;

    EkControl *current = nullptr, *captionGroup = nullptr; // where rows go; whose caption takes switches
    EkLayout* top = nullptr;                               // of the groups that stand side by side
    EkLayoutGrid* grid = nullptr;
    int firstColumns = 1;
};

EkPluginParameters::EkPluginParameters(EkControl* parent, EkString id, ParameterBindings& bindings,
                                       EkEditorMode mode, bool bordered, bool groupsCollapse, bool scrolls)
    : EkPanel(parent, std::move(id), bordered),
      bindings(bindings),
      mode(mode),
      groupsCollapse(groupsCollapse),
      scrolls(scrolls) {}

// May be called again for the same panel. rows and switchedGroups hold plain pointers to the
// children, so they have to be emptied together with them, before Actualise runs at the end.
void EkPluginParameters::SetPlugin(EkPluginHost& host, bool isAdvanced) {
    const EkLayoutStateGuard guard(*this);
    DeleteChildren();
    ClearLayouts();
    rows.clear();
    switchedGroups.clear();
    userContainer = rightContainer = nullptr;
    EkControl* area = this;
    if (scrolls && !(host.GetInfo().flags & EkPluginInfo::OwnContainer)) {
        auto* const scroller = new EkScroller(this, u"container");
        SetClientControl(scroller);
        area = scroller->GetContainer();
    }
    Builder builder(*this, *area, host, isAdvanced);
    if (builder.Build()) {
        auto* const button =
            new EkButton(builder.rowsContainer, u"AdvancedButton", Translate(u"Advanced settings"));
        button->SetFont(EkStdFont::Large3);
        button->OnClick.AddHandler(*this, [this, &host] { ShowAdvanced(host); });
        (new EkLayoutTop(builder.rowsContainer))->AddControl(*button);
    }
    Actualise();
}

EkControl* EkPluginParameters::GetControl(const EkPluginParameter& record) const {
    for (const auto& [known, control] : rows)
        if (known == &record) return control;
    return nullptr;
}

void EkPluginParameters::Actualise() {
    for (const auto& [record, control] : rows) control->SetEnabled(record->Has(Record::Enabled));
    for (const SwitchedGroup& group : switchedGroups) {
        const bool isOn = LoadShared(*group.isOn);
        // Refreshes a group only on a real change, as this also runs after each click on a group
        // switch.
        if (group.group->childrenEnabled == isOn) continue;
        group.group->childrenEnabled = isOn;
        group.group->Refresh(); // with the button in its caption
    }
    if (advanced) advanced->Actualise();
    EkPanel::Actualise();
}

void EkPluginParameters::ShowAdvanced(EkPluginHost& host) {
    // One window per panel: a second click brings the open one to the front.
    if (advanced) return advanced->GetRoot().Activate();
    auto window =
        std::make_unique<EkWindow>(this, host.GetName() + u"Advanced", Translate(u"Advanced settings"));
    advanced = new EkPluginParameters(window.get(), u"parameters", bindings, mode);
    advanced->SetPlugin(host, true);
    window->SetClientControl(advanced);
    OpenDialog(
        std::move(window), *this, *this, [](EkWindow*, int) {}, false);
}
