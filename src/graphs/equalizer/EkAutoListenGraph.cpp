/*
 * Switches the equalizer to listening at the mouse's place for as long as a drag lasts. The press
 * and the later events of the drag all end in ListenAt, and OnDragEnd turns listening off. Both
 * change the processor under its lock and update the filters before letting go of it.
 */
#include "graphs/equalizer/EkAutoListenGraph.h"

#include "foundation/Rounding.h"
#include "graphs/equalizer/EkEqualizerEditor.h"
#include "values/EkUnit.h"

void EkAutoListenGraph::ListenAt(const EkGraphEditor& editor, EkPoint point) {
    using Model = EkEqualizerBase;
    const EkPointF place = editor.GetView(*this).ToValue(point); // 0..1 of the whole
    EkEqualizerProcessor& equalizer = owner.GetEqualizer();
    {
        const EkSynchronizerGuard guard(equalizer.lock);
        equalizer.listening = true;
        // The place is a share of the way between two exponents of 10, so equal distances are
        // equal ratios: between 1 and 4 the middle would be 10 to the 2.5, about 316. Clamping
        // matters because a drag can leave the graph.
        equalizer.listeningFrequency =
            std::pow(10, Model::LowestX + ClampNumber(place.x, 0, 1) * (Model::HighestX - Model::LowestX));
        equalizer.listeningWidth = ClampNumber(place.y, 0, 1);
        equalizer.UpdateFilters();
    }
    owner.Invalidate();
}

bool EkAutoListenGraph::OnSystemEvent(EkGraphEditor& editor, const EkSystemEvent& event) {
    const EkPoint point = editor.GetPoint(event);
    if (!editor.IsDragging(*this)) {
        const bool starts = event.type == EkSystemEvent::LeftButtonDown &&
                            editor.GetGraphArea().Contains(point) &&
                            (event.modifiers & EkSystemEvent::Shift || owner.GetModel().autoListen);
        if (!starts) return false;
        editor.BeginDrag(*this);
    }
    ListenAt(editor, point);
    return true;
}

void EkAutoListenGraph::OnDragEnd(EkGraphEditor&) {
    EkEqualizerProcessor& equalizer = owner.GetEqualizer();
    const EkSynchronizerGuard guard(equalizer.lock);
    equalizer.listening = false;
    equalizer.UpdateFilters();
}

EkString EkAutoListenGraph::GetHint(const EkGraphEditor& editor) const {
    if (!editor.IsDragging(*this)) return {};
    const double frequency = owner.GetModel().listeningFrequency;
    return FrequencyToText(frequency) + u"\n" + FrequencyToNoteText(frequency);
}
