/*
 * Builds and runs the page for a macro's banks. CreateBankPage makes the tools and MaximumBanks
 * columns, and CreateBankValues fills the columns in use with a value button for each link.
 * Reordering goes through RearrangeBanks, which turns the values stored by link into rows by bank
 * and back again. Going to a bank means setting the macro value to that bank's place between 0 and
 * 1, after which ShowBankPosition shades the number boxes. CreateBankPage has to come first, as
 * the other methods use the columns and the scroller it makes.
 */
#include "controls/EkButton.h"
#include "controls/EkCheckBox.h"
#include "controls/EkScroller.h"
#include "controls/EkTracker.h"
#include "controls/EkValueButton.h"
#include "controls/dialogs/EkProgressWindow.h"
#include "controls/lists/EkMenu.h"
#include "editor/PluginPresets.h"
#include "editor/windows/MultiParameterEditor.h"
#include "foundation/RandomState.h"
#include "foundation/Rounding.h"
#include "graphs/colors/EkColorBox.h"
#include "gui/EkLayoutGrid.h"
#include "gui/EkLayoutSide.h"
#include "gui/EkLayoutSwitch.h"
#include "gui/EkWindows.h"
#include "values/EkValueNumber.h"

// The banks of a macro: a column for each, with its tools and the position of each link.

namespace {

EkContentDataRef Icon(EkStdIcon icon) { return EkContentDataRef::ConstructImage(icon); }

} // namespace

void MultiParameterEditor::CreateBankPage(EkControl& page) {
    page.layoutRatio.y = 100;
    interpolate = new EkCheckBox(&page, u"Interpolate", Translate(u"Interpolate values"), &link.interpolate);
    interpolate->SetHelp(Translate(
        u"<name>Interpolate values</name> controls if the parameter value will be interpolated between banks "
        u"or if it "
        u"will take the value from the nearest bank. <p>With 0% in the first of two banks, 100% in the "
        u"second one and "
        u"the multiparameter at 30%, interpolation gives 30%, and no interpolation the nearest value, 0%."));
    // The check box is bound to link.interpolate, and the handler names the same field, so that
    // TakeFromLink knows which one has changed.
    interpolate->OnChange.AddHandler(*this, [this] { TakeFromLink(&MacroLinkSettings::interpolate); });
    (new EkLayoutTop(&page))->AddControl(*interpolate);
    new EkLayoutOccupyBorder(&page, {0, 8});

    auto* const panel = new EkPanel(&page, u"Banks");
    panel->SetCaption(Translate(u"Bank control"), EkCaptionType::Small);
    panel->layoutRatio.y = 100;
    panel->SetHelp(Translate(u"<name>Bank control panel</name> contains tools to access the banks between "
                             u"which the multiparameter is "
                             u"interpolating. <p>The save button overwrites a bank with the current "
                             u"parameter values, the load button "
                             u"restores a bank into the parameters. Usually you set the number of banks, set "
                             u"the parameters for the first "
                             u"bank and save it, then for the second one, and so on."));
    page.SetClientControl(panel);

    new EkLayoutGrid(panel, 2);
    // Two banks are the least, because GoToBank divides by bankCount - 1, which would be zero for
    // a single bank.
    bankCount = new EkTracker(panel, u"Banks",
                              std::make_unique<EkValueNumber<int32_t>>(&settings.bankCount, 2, MaximumBanks));
    bankCount->SetHelp(Translate(
        u"<name>Number of banks</name> controls the number of settings the multiparameter stores for all "
        u"parameters. "
        u"Note that the range from 0% to 100% is spread over another number of banks when you change it."));
    bankCount->OnChange.AddHandler(*this, [this] {
        TakeSetting(&MacroSettings::bankCount);
        UpdateModeControls();
    });
    panel->AddLabel(EkContentDataRef::ConstructText(Translate(u"Number of banks")), *bankCount);

    auto* const tools = new EkLayoutTop(panel);
    const EkString sort = Translate(u"Sort banks");
    AddButton(*panel, *tools, u"SortUp", EkContentDataRef::ConstructTextImage(sort, EkStdIcon::Up),
              u"<name><img icon=up> Sort banks button</name> reorders the banks so that values of selected "
              u"parameters "
              u"are increasing.",
              [this] { SortBanks(true); });
    AddButton(*panel, *tools, u"SortDown", EkContentDataRef::ConstructTextImage(sort, EkStdIcon::Down),
              u"<name><img icon=down> Sort banks button</name> reorders the banks so that values of selected "
              u"parameters "
              u"are decreasing.",
              [this] { SortBanks(false); });
    // Only the banks in use take part, as RearrangeBanks hands over bankCount rows: with 3 banks,
    // the order 1, 2, 3 becomes 3, 2, 1.
    AddButton(*panel, *tools, u"Reverse", EkContentDataRef::ConstructText(Translate(u"Reverse")),
              u"<name>Reverse button</name> reverses the order of banks, so that the first bank contains "
              u"values of the "
              u"previously last one and vice versa.",
              [this] { RearrangeBanks([](Banks& all) { std::ranges::reverse(all); }); });
    AddButton(
        *panel, *tools, u"Auto-gain", EkContentDataRef::ConstructText(Translate(u"Auto-gain")),
        u"<name>Auto-gain button</name> automatically sets up main plugin gain to ensure all banks provide "
        u"similar output loudness. <p>Attach the main gain parameter to the multiparameter, start playback "
        u"and "
        u"press the button. It takes several seconds, depending on the number of banks.",
        [this] { RunAutoGain(); });
    new EkLayoutOccupyBorder(panel, {0, 8});

    scroller = new EkScroller(panel, u"Scroller", EkScroller::BothBars);
    scroller->minimalClientSize = {380, 200};
    panel->SetClientControl(scroller);
    EkControl& row = *scroller->GetContainer();
    auto* const columns = new EkLayoutHorizontal(&row);
    // All columns are made at once, whatever the count is. CreateBankValues shows or hides them,
    // so a new count needs no new columns.
    for (int i = 0; i < MaximumBanks; ++i) AddBankColumn(row, *columns, i);
}

// Stacks the number box, the four tools, a spacer and an empty container for the values. What the
// other methods need later is kept in banks[bank]. The index counts from 0, the number shown from
// 1.
void MultiParameterEditor::AddBankColumn(EkControl& row, EkLayout& layout, int bank) {
    const EkString id = EkString::FromInteger(bank + 1);
    auto* const column = new EkContainer(&row, id);
    layout.AddControl(*column);
    auto* const stack = new EkLayoutVertical(column);
    EkContentDataRef text = EkContentDataRef::ConstructText(id);
    text->alignment = EkAlignment::Center;
    text->textColor = -1;
    text->ownColor = 0xFFFFFFFF;
    auto* const number = new EkColorBox(column, id, text);
    number->ownColor = 0xFF000000;
    // Fully transparent until ShowBankPosition sets the opacity from the macro value.
    number->alpha = 0;
    number->layoutRatio.y = 0;
    number->SetFont(EkStdFont::Bold);
    stack->AddControl(*number);

    const auto add = [&](EkString name, EkContentDataRef content, const EkString& help,
                         std::function<void()> click) {
        EkButton& button =
            AddButton(*column, *stack, std::move(name), std::move(content), help, std::move(click));
        button.layoutRatio.y = 0;
        // The tools repeat in each column, so just those of the first are marked for the help
        // documentation.
        button.inHelpDocumentation = bank == 0;
    };
    add(u"Load", Icon(EkStdIcon::Load),
        u"<name><img icon=load> button</name> loads the bank settings by settings all associated parameters "
        u"to the "
        u"values in particular bank.",
        [this, bank] { GoToBank(bank); });
    add(u"Save", Icon(EkStdIcon::Save),
        u"<name><img icon=save> button</name> saves the bank settings by storing current values of all "
        u"associated "
        u"parameters into the particular bank.",
        [this, bank] {
            {
                // The inner block ends the lock right after StoreBank, so that the contents aren't
                // rebuilt while settingsLock is held.
                const EkSynchronizerGuard guard(plugin.settingsLock);
                macro.StoreBank(bank);
            }
            RebuildContents();
        });
    add(u"Random", EkContentDataRef::ConstructText(u"R"),
        u"<name>R button</name> loads random settings to the bank.", [this, bank] { RandomizeBank(bank); });
    add(u"Process", Icon(EkStdIcon::Process),
        u"<name><img icon=Process> button</name> provides some additional options related to the bank.",
        [this, bank] { ShowBankMenu(bank); });

    stack->AddControl(*new EkSpacer(column, u"values", {4, 4}));
    // Separate from the tools above, so that CreateBankValues can empty and refill it without
    // touching them.
    auto* const values = new EkContainer(column, u"values");
    stack->AddControl(*values);
    banks[bank] = {column, values, number};
}

// ---- Showing them ----

// Many links in many banks take their time: only what can be seen is made.
void MultiParameterEditor::CreateBankValues() {
    const bool hasBanks = settings.mode == EkMultiParameterMode::Banks;
    for (BankColumn& bank : banks) {
        // The old buttons go before bankValues and bankUnits are cleared, because they hold
        // pointers into both. The other order would leave them pointing to freed memory.
        bank.values->DeleteChildren();
        bank.values->ClearLayouts();
    }
    bankValues.clear();
    bankUnits.clear();
    if (!hasBanks) return;
    for (const MacroLinkSettings& each : settings.links) {
        // A working copy, bankValues[link][bank], which the buttons edit. Their handlers carry
        // each change into the settings.
        bankValues.emplace_back(each.banks.begin(), each.banks.end());
        // A link without a name gets -1 with no search. The index is captured by value, so the
        // unit follows a newly chosen parameter only after this method has run again.
        const int known =
            each.parameterName.IsEmpty() ? -1 : plugin.FindParameterByOldName(each.parameterName);
        bankUnits.push_back(std::make_unique<ParameterUnit>(plugin, [known] { return known; }));
    }
    for (int i = 0; i < settings.bankCount; ++i) {
        EkControl& column = *banks[i].values;
        auto* const stack = new EkLayoutVertical(&column);
        for (size_t k = 0; k < bankValues.size(); ++k) {
            // The address may be given to the button because bankValues is complete by now, so no
            // growing vector moves the number any more.
            float& position = bankValues[k][size_t(i)];
            auto* const button = new EkValueButton(
                &column, EkString::FromInteger(i),
                std::make_unique<EkValueNumber<float>>(&position, 0, 1, bankUnits[k].get()));
            button->layoutRatio.y = 0;
            button->OnChange.AddHandler(*this, [this, i, k, &position] {
                Edit([&](MacroSettings& edited) {
                    // There may be fewer links now than when the button was made, hence the check
                    // of k.
                    if (k < edited.links.size()) edited.links[k].banks[size_t(i)] = position;
                });
            });
            stack->AddControl(*button);
        }
    }
    for (int i = 0; i < MaximumBanks; ++i) banks[i].column->SetVisible(i < settings.bankCount);
    scroller->Actualise();
}

// The boxes of the two banks beside the value are as opaque as they count.
void MultiParameterEditor::ShowBankPosition() {
    if (settings.mode != EkMultiParameterMode::Banks) return;
    // The value on a scale of bank indexes. With 5 banks and a value of 0.3, place is 1.2: index 1
    // gets 255 - 51 = 204, index 2 gets 51 and the others 0. At value 1, before is 4 and part is
    // 0, so the last bank alone is opaque.
    const double place = (settings.bankCount - 1) * macro.value.GetValue();
    const int before = int(place), part = RoundHalfUp((place - before) * 255);
    for (int i = 0; i < MaximumBanks; ++i) {
        const auto alpha = uint8_t(i == before ? 255 - part : i == before + 1 ? part : 0);
        // std::exchange stores the new opacity and returns the old one, so only boxes that really
        // change are drawn again.
        if (std::exchange(banks[i].number->alpha, alpha) != alpha) banks[i].number->Invalidate();
    }
}

// ---- Changing them ----

void MultiParameterEditor::GoToBank(int bank) {
    // With 5 banks, index 2 gives 2 / 4 = 0.5. Without the cast the integer division would give 0
    // for each bank but the last.
    macro.value.SetValue(double(bank) / (settings.bankCount - 1));
    plugin.OnRecordEdited(macro.value);
    ShowBankPosition();
    PostChangeEvent();
}

// A plug-in that nobody hears finds the sound: of this one only the linked parameters move.
void MultiParameterEditor::RandomizeBank(int bank) {
    Plugin scratch(plugin.surroundings);
    PluginPresets presets(scratch);
    // Starts from the current settings, so the random changes apply to the sound as it is now.
    scratch.SetSettings(plugin.GetSettings());
    const int mixed = scratch.GenerateRandomSettingsSmart();
    // With mixed at 0 the plain random run always follows, and testing this first keeps the
    // remainder from dividing by zero. Otherwise it follows once in mixed times on average, so for
    // mixed = 4 in a quarter of the cases.
    if (mixed == 0 || DrawRandomBits() % uint32_t(mixed) == 0) scratch.GenerateRandomSettings(1);
    Edit([&](MacroSettings& edited) {
        // A link whose parameter isn't found keeps its old value in this bank.
        for (MacroLinkSettings& each : edited.links)
            if (const int found = scratch.FindParameterByOldName(each.parameterName); found >= 0)
                each.banks[size_t(bank)] = float(scratch.GetParameter(found));
    });
    RebuildContents();
    // Ends on the changed bank, so that its new values can be heard at once.
    GoToBank(bank);
}

// The id of an item is the target index from 0, which comes back in the callback, while its text
// counts from 1. The bank's own place is listed but disabled.
void MultiParameterEditor::ShowBankMenu(int bank) {
    auto menu = std::make_unique<EkMenu>();
    for (int i = 0; i < settings.bankCount; ++i)
        menu->AddItem(Translate(u"Move to bank") + u" " + EkString::FromInteger(i + 1), i, EkStdIcon::Process)
            .enabled = i != bank;
    OpenMenu(std::move(menu), *banks[bank].column, *this, [this, bank](int target) {
        // The callback runs later, when there may be fewer banks than the menu listed, so both
        // indexes are checked again. A negative target moves nothing.
        if (target < 0 || std::max(target, bank) >= settings.bankCount) return;
        RearrangeBanks([&](Banks& all) {
            // The bank is taken out first, so target is its index in the finished order: moving
            // index 0 to 2 turns A B C D into B C A D. The highest target equals the size after
            // the erase and inserts at the end.
            std::vector<float> moved = std::move(all[size_t(bank)]);
            all.erase(all.begin() + bank);
            all.insert(all.begin() + target, std::move(moved));
        });
        GoToBank(target);
    });
}

// Copies the values into all[bank][link], lets rearrange reorder the rows and writes them back, so
// a bank moves as a whole and the links keep their order. rearrange must leave the number of rows
// and their lengths as they are, because the way back goes by both.
void MultiParameterEditor::RearrangeBanks(const std::function<void(Banks& banks)>& rearrange) {
    Edit([&](MacroSettings& edited) {
        Banks all(size_t(edited.bankCount), std::vector<float>(edited.links.size()));
        for (size_t i = 0; i < all.size(); ++i)
            for (size_t k = 0; k < edited.links.size(); ++k) all[i][k] = edited.links[k].banks[i];
        rearrange(all);
        for (size_t i = 0; i < all.size(); ++i)
            for (size_t k = 0; k < edited.links.size(); ++k) edited.links[k].banks[i] = all[i][k];
    });
    plugin.OnRecordEdited(macro.value); // moves its parameters
    RebuildContents();
}

// Compares the banks by the selected link alone, so selected must be the index of an existing
// link. Equal values keep their order in both directions: 0.5, 0.2, 0.5 gives banks 2, 1, 3 rising
// and 1, 3, 2 falling.
void MultiParameterEditor::SortBanks(bool rising) {
    RearrangeBanks([&](Banks& all) {
        std::ranges::stable_sort(all, [&](const auto& a, const auto& b) {
            const float first = a[size_t(selected)], second = b[size_t(selected)];
            return rising ? first < second : second < first;
        });
    });
}

// Spends stepsForBank steps on each bank while the gain is measured. The first step goes to the
// bank, the last one corrects the gain and stores the bank.
void MultiParameterEditor::RunAutoGain() {
    // That makes 4 seconds for a bank, so 5 banks take 200 steps or 20 seconds.
    constexpr int stepsForBank = 40; // of 100 ms
    const int stepCount = stepsForBank * settings.bankCount;
    plugin.MeasureGain(true);
    EkWindows::Get().ForceCursor(EkStdCursor::Wait);
    EkProgressWindow::RunSteps(
        {.info = Translate(u"Computing optimal output gain using AGC"), .maximum = double(stepCount)}, *this,
        [this, stepCount, step = 0](EkProgressWindow& progress) mutable {
            // Worked out before step is raised, so that the last step still belongs to its bank:
            // step 39 gives bank 0, though step is 40 by the time that bank is stored.
            const int bank = step / stepsForBank;
            if (step % stepsForBank == 0) GoToBank(bank);
            progress.SetProgress(++step);
            if (step % stepsForBank == 0) {
                // The correction has to precede StoreBank, which takes the current parameter
                // values; the other way round the bank would keep the uncorrected gain.
                plugin.ApplyGainCorrection(plugin.GetMeasuredGain());
                const EkSynchronizerGuard guard(plugin.settingsLock);
                macro.StoreBank(bank);
            }
            return step < stepCount;
        },
        plugin, // also when the host closes the editor meanwhile
        [&plugin = plugin, window = EkControlPointerTo<MultiParameterEditor>(*this)](const EkException*) {
            // The plug-in is captured directly and not through this, as the editor may be gone by
            // now; window is tested for the same reason. The exception isn't looked at, so
            // measuring ends after a failure as well.
            plugin.MeasureGain(false);
            EkWindows::Get().ResetHover();
            if (window) window->RebuildContents();
        });
}
