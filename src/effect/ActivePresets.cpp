/*
 * Turns a preset document into a list of names with hexadecimal data. The data stay encoded until
 * Read asks for one entry, so damage in a preset shows there and not in Load.
 */
#include "effect/ActivePresets.h"

#include "io/EkFile.h"
#include "io/EkMemoryStream.h"
#include "io/EkXMLItem.h"
#include "io/Hexadecimal.h"

void ActivePresets::Load(const EkString& path) {
    if (!EkFile::Exists(path)) return;
    EkXMLItem document;
    try {
        document.LoadFromFile(path);
    } catch (const EkException&) {
        return; // damaged: the editor has its full face only
    }
    const EkString prefix = document.GetAttributeOrDefault(u"NamePrefix");
    EkXMLItemIterator presets(document, u"preset");
    // Entries are appended: a second Load adds to what the first one found.
    while (const EkXMLItem* const preset = presets.Next())
        entries.Add({prefix + preset->GetAttributeOrDefault(u"Name"), preset->GetText()});
}

bool ActivePresets::Read(int index, EkXMLItem& settings) const {
    if (index < 0 || index >= entries.GetCount()) return false;
    const std::vector<uint8_t> bytes = BytesFromHex(entries[size_t(index)].data);
    EkMemoryStream stream{std::span(bytes)};
    return settings.LoadCompressedOrPlain(stream, EkStateLimits);
}
