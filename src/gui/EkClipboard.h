#pragma once

#include "foundation/EkString.h"

#include <cstdint>

class EkMemoryStream;
class EkXMLItem;

// What the user copies and pastes, also between programs: text, and settings as documents under a format of
// their own. Copying nothing leaves the clipboard as it is. Pasting what is not there throws.

void SetClipboardText(const EkString& text);
EkString GetClipboardText();

// The same number for the same name, as long as the display runs.
uint32_t RegisterNamedClipboardFormat(const EkString& name);
void SetClipboardStream(uint32_t format, const EkMemoryStream& stream);
void GetClipboardStream(uint32_t format, EkMemoryStream& stream);
void CopyXmlToClipboard(uint32_t format, const EkXMLItem& document);
// In place of everything in the document.
void PasteXmlFromClipboard(uint32_t format, EkXMLItem& document);
