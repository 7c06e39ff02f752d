/*
 * Describes windows and menus by the click that opens them, as a table without functions. An entry
 * names its own page, the page to start from and the ids to click on, so renaming a page or an id
 * elsewhere has to be repeated here.
 */
#include "GalleryPage.h"

// Windows and menus that others open.

namespace {

constexpr auto Right = WindowInput::Right;

// A click is made with the left button unless an entry says Right. The inner braces are one click
// and the outer ones the list, which has a single click in each entry here but could hold several
// in a row. Not every id stands in a definition: "shape" is given in code by the page "envelopes".
const GalleryPage pages[] = {
    {"menu-main", "editor-knobs", {{u"settings"}}},
    {"menu-channels", "editor-knobs", {{u"ChannelMode"}}},
    {"menu-bands", "editor-knobs", {{u"bands", Right}}},
    {"menu-macro", "editor-knobs", {{u"Menu"}}},
    {"menu-mode", "editor-knobs", {{u"LimiterMode"}}},
    {"window-presets", "editor-knobs", {{u"presetbutton"}}},
    {"window-selector", "window-macro", {{u"Parameter"}}},
    {"window-style", "styles", {{u"users"}}},
    {"window-styledefinition", "styles", {{u"designers"}}},
    {"window-color", "colors", {{u"select"}}},
    {"dialog-information", "dialogs", {{u"information"}}},
    {"dialog-error", "dialogs", {{u"error"}}},
    {"dialog-question", "dialogs", {{u"question"}}},
    {"dialog-never", "dialogs", {{u"never"}}},
    {"dialog-text", "dialogs", {{u"text"}}},
    {"dialog-lines", "dialogs", {{u"lines"}}},
    {"dialog-note", "dialogs", {{u"note"}}},
    {"dialog-submission", "dialogs", {{u"submission"}}},
    {"dialog-password", "dialogs", {{u"password"}}},
    {"dialog-steps", "dialogs", {{u"steps"}}},
    {"dialog-save", "files", {{u"save"}}},
    {"dialog-load", "files", {{u"load"}}},
    {"dialog-groups", "files", {{u"groups"}}},
    {"menu-list", "lists", {{u"menu"}}},
    {"window-generator", "generators", {{u"Advanced"}}},
    {"window-steps", "generators", {{u"edit"}}},
    {"window-harmonics", "generators", {{u"Generator"}}},
    {"menu-envelope", "envelopes", {{u"shape", Right}}},
};

} // namespace
