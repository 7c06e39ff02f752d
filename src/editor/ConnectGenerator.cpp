/*
 * Passes edits of a signal generator on to the host as automation of the plug-in's parameters. An
 * event with a number concerns that parameter alone. One without a number opens or closes a drag
 * that may move several, or says that anything may have changed.
 */
#include "editor/ConnectGenerator.h"

#include "plugin/SpecialParameters.h"

namespace {

// An adapter counts from its own first index: its number 2, with a first index of 10, is parameter
// 12. The result is -1 if no adapter knows the number.
int FindNumber(const EkAudioPlugin& plugin, const void* number) {
    for (const auto& adapter : plugin.GetAutomationAdapters()) {
        const auto* const numbers = dynamic_cast<const ParameterNumbers*>(adapter.get());
        const int index = numbers ? numbers->FindNumber(number) : -1;
        if (index >= 0) return adapter->GetFirstIndex() + index;
    }
    return -1;
}

} // namespace

void ConnectGenerator(EkSignalGeneratorEditor& editor, EkAudioPlugin& plugin) {
    // Where several numbers can change in a drag, each is held from its first change on.
    struct Held {
        bool several = false;
        std::vector<int> indices;
    };
    editor.OnModelEdit.AddHandler(
        editor, [&plugin, held = std::make_shared<Held>()](EkOnItemParams<GeneratorEdit>& event) {
            const auto& [number, state] = event.item;
            const int index = number ? FindNumber(plugin, number) : -1;
            if (state == GeneratorEdit::Changes) {
                if (!number) return plugin.SendAllParametersToHost();
                if (index < 0) return;
                if (held->several && std::ranges::count(held->indices, index) == 0) {
                    held->indices.push_back(index);
                    plugin.BeginEdit(index);
                }
                return plugin.SendAutomation(index, plugin.GetParameter(index));
            }
            if (index >= 0)
                return state == GeneratorEdit::Begins ? plugin.BeginEdit(index) : plugin.EndEdit(index);
            // A number that is no parameter must not begin or end the drag of several.
            if (number) return;
            held->several = state == GeneratorEdit::Begins;
            for (const int open : std::exchange(held->indices, {})) plugin.EndEdit(open);
        });
}
