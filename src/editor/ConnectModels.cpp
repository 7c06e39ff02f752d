/*
 * Tells the host about edits of a signal generator and of an envelope, both through a Drag that
 * begins an edit for each parameter at its first change and ends them together. For the generator
 * the changed number is looked up among the plug-in's adapters. For the envelope the positions
 * before and after a change are compared, so that only parameters that differ are sent.
 */
#include "editor/ConnectModels.h"

#include "plugin/SpecialParameters.h"

namespace {

int FindNumber(const EkAudioPlugin& plugin, const void* number) {
    for (const auto& adapter : plugin.GetAutomationAdapters()) {
        const auto* const numbers = dynamic_cast<const ParameterNumbers*>(adapter.get());
        const int index = numbers ? numbers->FindNumber(number) : -1;
        if (index >= 0) return adapter->GetFirstIndex() + index;
    }
    return -1;
}

// Where several parameters can change in a drag, each is held from its first change on.
class Drag {
  public:
    explicit Drag(EkAudioPlugin& plugin) : plugin(plugin) {}

    void Hold(bool on) {
        isHeld = on;
        // The list is emptied on beginning too, so an edit left open by a drag without an end is
        // closed by the next one.
        for (const int index : std::exchange(indices, {})) plugin.EndEdit(index);
    }
    void Change(int index) {
        if (isHeld && std::ranges::count(indices, index) == 0) {
            indices.push_back(index);
            // The edit has to begin before its first value is sent. Outside a drag the value goes
            // out alone.
            plugin.BeginEdit(index);
        }
        plugin.SendAutomation(index, plugin.GetParameter(index));
    }

  private:
    EkAudioPlugin& plugin;
    bool isHeld = false;
    std::vector<int> indices;
};

} // namespace

void ConnectGenerator(EkSignalGeneratorEditor& editor, EkAudioPlugin& plugin) {
    editor.OnModelEdit.AddHandler(
        editor, [&plugin, drag = std::make_shared<Drag>(plugin)](EkOnItemParams<GeneratorEdit>& event) {
            const auto& [number, state] = event.item;
            const int index = number ? FindNumber(plugin, number) : -1;
            if (state == GeneratorEdit::Changes) {
                // The host is told only what it doesn't know.
                if (index >= 0)
                    drag->Change(index);
                else
                    plugin.SendAllParametersToHost();
            } else if (index >= 0)
                state == GeneratorEdit::Begins ? plugin.BeginEdit(index) : plugin.EndEdit(index);
            else if (!number)
                drag->Hold(state == GeneratorEdit::Begins);
        });
}

void ConnectEnvelope(EkEnvelopeEditorControl& editor, EkEnvelope& envelope, EkPlugin& module,
                     EkAudioPlugin& plugin) {
    // Stays null if the envelope has no parameters. It is then still edited, but nothing is sent.
    EkAudioPlugin::AutomationAdapter* found = nullptr;
    for (const auto& adapter : plugin.GetAutomationAdapters())
        if (auto* const points = dynamic_cast<ParameterEnvelope*>(adapter.get());
            points && &points->GetEnvelope() == &envelope)
            found = points;
    const auto drag = std::make_shared<Drag>(plugin);
    editor.graph.OnEdit.AddHandler(editor, [drag](EkOnItemParams<bool>& edit) { drag->Hold(edit.item); });
    // Refers to the editor, the envelope, the module and the plug-in, which must all live as long
    // as the handler may be called.
    editor.OnChange.AddHandler(editor, [&, drag, found] {
        const auto getPositions = [found] {
            std::vector<double> positions;
            for (int i = 0; found && i < found->count; ++i) positions.push_back(found->GetParameter(i));
            return positions;
        };
        const std::vector<double> before = getPositions();
        {
            // Whoever takes this lock sees the envelope either before or after the change. It is
            // released before the host is told.
            const EkSynchronizerGuard guard(module.parameterLock);
            envelope = editor.GetEnvelope();
            module.OnParameterChange(-1);
        }
        const std::vector<double> now = getPositions();
        // If positions 0, 0.5, 1 become 0, 0.6, 1 and the first index is 20, only parameter 21 is
        // sent.
        for (size_t i = 0; i < now.size(); ++i)
            if (now[i] != before[i]) drag->Change(found->GetFirstIndex() + int(i));
    });
}
