#include "presets/PresetStore.h"

#include "foundation/EkException.h"
#include "io/EkFile.h"
#include "presets/PresetElements.h"

namespace {

// False when there is nothing to merge, or something that would be lost.
bool MergePending(const EkString& path, EkXMLItem& store, int& added) {
    if (!EkFile::Exists(path)) return false;
    EkXMLItem pending;
    try {
        pending.LoadFromFile(path);
    } catch (const EkException&) {
        return false; // it waits for whoever can mend it
    }
    for (const EkXMLItem* const preset : CollectPresetElements(pending))
        if (!preset->FindAttribute(u"name")) return false;
    added = MergePresetTrees(store, pending, 0);
    return true;
}

} // namespace

PresetStore::PresetStore(const EkString& name) : root(name + u"presets") {
    const EkString folder = EkFile::GetSystemPath(EkFile::UserData), file = root + u".xml";
    path = CombinePath(folder, file);
    pendingPath = CombinePath(EkFile::GetDirectoryPart(folder), file);
}

EkXMLItem PresetStore::Read() const {
    EkXMLItem document(root);
    if (!EkFile::Exists(path)) return document;
    document.LoadFromFile(path);
    if (EkFile::Exists(pendingPath)) {
        try {
            Edit([](EkXMLItem&) { return false; });
        } catch (const EkException&) {
            return document; // a folder that cannot be written
        }
        document.LoadFromFile(path);
    }
    return document;
}

EkString PresetStore::Edit(const Change& change) const {
    bool merged = false;
    const EkString damaged = EkFile::EditDocument(path, root, [&](EkXMLItem& document) {
        int added = 0;
        merged = EkFile::Exists(path) && MergePending(pendingPath, document, added);
        const bool changed = change(document);
        return CompressPresets(document) > 0 || changed || added > 0;
    });
    if (merged) {
        try {
            EkFile::Delete(pendingPath);
        } catch (const EkException&) {
            // Another program was faster, or it stays and adds nothing the next time.
        }
    }
    return damaged;
}
