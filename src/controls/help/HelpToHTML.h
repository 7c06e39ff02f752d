#pragma once

#include "foundation/EkString.h"

// The markup of help texts as HTML. Only known tags are written, and each is closed: such texts come with
// presets of other people, too. `image` is HTML and stands for each icon.
EkString HelpToHTML(const EkString& markup, const EkString& image = {});

// Text as it stands in HTML.
EkString EscapeHTML(std::u16string_view text);
// Whatever isn't ASCII becomes a number, so the encoding of the page means nothing.
std::string ToASCIIHTML(std::u16string_view html);
