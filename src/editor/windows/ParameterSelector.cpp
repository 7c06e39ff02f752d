/*
 * Offers the host's parameters in a dialog as a tree and hands the index of the chosen one to the
 * caller. Each name is cut at its dashes into a path of tree levels, and the index goes along as
 * the item's value, so the closing callback needs no search by name.
 */
#include "editor/windows/ParameterSelector.h"

#include "controls/lists/EkStringListBoxWithTree.h"
#include "foundation/Translate.h"

void ShowParameterSelector(EkAudioEffectPluginToAudioPluginAdapter& plugin, int present, EkControl& owner,
                           EkEventTarget& target, std::function<void(int index)> done,
                           const std::function<bool(int index)>& isOffered) {
    auto window = std::make_unique<EkStringListBoxWithTreeWindow>(
        EkString(u"ParameterSelector"), Translate(u"Select parameter"), Translate(u"Global"));
    EkStringListBoxWithTree& items = window->GetItems();
    bool hasPresent = false;
    for (int i = 0; i < plugin.GetParameterCount(); ++i) {
        if (isOffered && !isOffered(i)) continue;
        EkList<EkString> parts;
        const EkString name = plugin.GetParameterID(i);
        // What is chosen is kept by its name, which leads to the first of two.
        if (i > 0 && plugin.GetParameterID(i - 1) == name) continue;
        constexpr std::u16string_view dash = u" - ";
        std::u16string_view rest = name;
        // "A - B - C" becomes the parts A, B and C, while a name without a dash becomes a single
        // part. `rest` only views the text of `name`, so `name` must stay alive and unchanged
        // until the parts are copied.
        for (size_t at; (at = rest.find(dash)) != rest.npos; rest.remove_prefix(at + dash.size()))
            parts.Add(EkString(rest.substr(0, at)));
        parts.Add(EkString(rest));
        items.AddItem(parts, i);
        hasPresent |= i == present;
    }
    if (hasPresent) items.SelectItem(present); // links of new macros have none
    OpenDialog(std::move(window), owner, target,
               [done = std::move(done)](EkStringListBoxWithTreeWindow* closed, int result) {
                   if (result == 1 && closed->GetChosenValue() >= 0) done(closed->GetChosenValue());
               });
}
