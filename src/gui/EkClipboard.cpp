/*
 * Moves text, raw bytes and XML documents to and from the display's clipboard. Text travels as
 * UTF-8 bytes, a document as what it writes into a memory stream, and both end in the two stream
 * functions or in GetBytes. Asking for the clipboard throws when the display has none. Reading
 * throws when no bytes come back, while writing an empty stream is skipped and leaves the old
 * contents in place.
 */
#include "gui/EkClipboard.h"

#include "gui/EkWindows.h"
#include "io/EkMemoryStream.h"
#include "io/EkXMLItem.h"
#include "io/SystemFailure.h"

namespace {

SystemClipboard& GetClipboard() {
    SystemClipboard* const clipboard = EkWindows::Get().GetClipboard();
    if (!clipboard) ThrowSystemFailure(0, u"Error accessing clipboard.");
    return *clipboard;
}

// Size zero is the only sign of failure here, so a format that is present without bytes counts as
// absent too.
EkSharedBuffer GetBytes(uint32_t format) {
    EkSharedBuffer bytes = GetClipboard().Get(format);
    if (bytes.GetSize() == 0) ThrowSystemFailure(0, u"No data present in clipboard.");
    return bytes;
}

} // namespace

void SetClipboardText(const EkString& text) {
    const std::string bytes = text.ToUTF8();
    SetClipboardStream(GetClipboard().GetFormat(SystemClipboard::text), EkMemoryStream(bytes));
}

EkString GetClipboardText() {
    const EkSharedBuffer bytes = GetBytes(GetClipboard().GetFormat(SystemClipboard::text));
    return EkString::FromUTF8({reinterpret_cast<const char*>(bytes.GetData()), bytes.GetSize()});
}

uint32_t RegisterNamedClipboardFormat(const EkString& name) {
    return GetClipboard().GetFormat(name.ToUTF8());
}

void SetClipboardStream(uint32_t format, const EkMemoryStream& stream) {
    const std::span<const uint8_t> bytes = stream.GetBytes();
    // A copy: the stream may only borrow them.
    if (!bytes.empty())
        GetClipboard().Put(format, EkSharedBuffer(std::vector<uint8_t>(bytes.begin(), bytes.end())));
}

void GetClipboardStream(uint32_t format, EkMemoryStream& stream) { stream.SetBuffer(GetBytes(format)); }

void CopyXmlToClipboard(uint32_t format, const EkXMLItem& document) {
    EkMemoryStream stream;
    document.Write(stream);
    SetClipboardStream(format, stream);
}

void PasteXmlFromClipboard(uint32_t format, EkXMLItem& document) {
    EkMemoryStream stream;
    GetClipboardStream(format, stream);
    // Bytes that Load refuses end in the same failure as an empty clipboard.
    if (!document.Load(stream, EkStateLimits)) ThrowSystemFailure(0, u"No data present in clipboard.");
}
