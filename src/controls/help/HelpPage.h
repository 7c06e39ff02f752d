#pragma once

#include "foundation/EkString.h"

#include <memory>

class EkControl;
class EkSTML;

// What there is to say about a control: its own help or that of the parents it takes it from, that of what it
// holds, and how its kind is used.
struct HelpPage {
    EkControl* subject;               // whom the page is about in the end
    std::unique_ptr<EkSTML> document; // null: there is nothing to say
};
HelpPage MakeHelpPage(EkControl& control);
