/*
 * Mixes another item's text, children and attributes into this one at random, using up the other's
 * matched children on the way.
 */
#include "foundation/RandomState.h"
#include "io/EkXMLItem.h"

void EkXMLItem::RandomCrossover(EkXMLItem& other, bool recursive) {
    const auto isTaken = [] { return DrawRandomWord() & 1; };
    if (isTaken()) text = other.text;

    for (const auto& item : items) {
        EkXMLItem* const match = other.FindSubItem(item->name);
        if (!match) continue;
        // Of eight equally likely values, 0 keeps the item, 1 copies the match and 2 to 7 descend
        // if recursive.
        const uint32_t choice = DrawRandomWord() & 7;
        if (choice == 1) item->Copy(*match);
        if (choice > 1 && recursive) item->RandomCrossover(*match, true);
        match->Delete(); // so that the next one of this name meets the next one there
    }
    // Only children without a partner are left here; each has an even chance to be added.
    for (const auto& item : other.items) {
        if (!isTaken()) continue;
        EkXMLItem& added = AppendSubItem(item->name);
        added.SetText(item->text);
        added.SetAttributes(item->attributes);
    }
    for (const EkAttribute& attribute : other.attributes)
        if (isTaken()) SetAttribute(attribute.name, attribute.value);
}
