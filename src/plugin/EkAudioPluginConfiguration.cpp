/*
 * Keeps the user's preferences and the start state in two small XML documents, and finds the help
 * texts. Each getter loads its document anew and picks one value from it, with a default where
 * nothing is stored. Each setter wraps its change in a function, which Edit applies to the
 * document on disk. No copy stays in memory, so a getter also sees what other instances have
 * written. An empty folder name switches the document off: reading then gives an empty one, and
 * changes are dropped.
 */
#include "io/EkFile.h"
#include "io/EkResourceSet.h"
#include "io/EkStdFileStream.h"
#include "io/EkStoreContext.h"
#include "plugin/EkAudioPlugin.h"
#include "values/EkUnit.h"

namespace {

// Load gives an empty document this root name and Edit passes the same one on, so both agree on
// it.
constexpr EkString root = u"Configuration";
// These keys stand in the users' files; under a renamed key, the value stored before is no longer
// found.
constexpr EkString defaultSettings = u"DefaultSettings", editorMode = u"EditorMode",
                   tabletMode = u"TabletMode", surround = u"Surround", confirmation = u"ConfirmationEnabled";

// Despite its name this document belongs to the one product: it lies in dataFolder. The one shared
// by the maker's plug-ins comes from PluginPath.
EkString GlobalPath(const EkPluginSurroundings& around) {
    return around.dataFolder.IsEmpty() ? EkString()
                                       : CombinePath(around.dataFolder, u"GlobalConfiguration.xml");
}

EkString PluginPath(const EkPluginSurroundings& around) {
    return around.makerFolder.IsEmpty() ? EkString()
                                        : CombinePath(around.makerFolder, u"EkPluginConfiguration.xml");
}

EkXMLItem Load(const EkString& path) {
    try {
        EkXMLItem configuration;
        // Only a document that loaded completely is returned. After a failure the half-filled
        // object is dropped and the empty one below takes its place.
        if (!path.IsEmpty() && EkFile::Exists(path) && configuration.LoadFromFile(path)) return configuration;
    } catch (const EkException&) {
        // Damaged: it counts as empty, and the next change keeps it under another name.
    }
    return EkXMLItem(root);
}

// Without a path the change is never called, so callers can't rely on its side effects. Exceptions
// aren't caught here, unlike in Load: a failed write reaches the caller.
void Edit(const EkString& path, const EkAudioPlugin::ConfigurationChange& change) {
    if (path.IsEmpty()) return;
    EkFile::EditDocument(path, root, [&](EkXMLItem& configuration) {
        change(configuration);
        return true;
    });
}

// Any number but 0 counts as on; `missing` is the answer only when the attribute isn't there at
// all.
bool GetSwitch(const EkXMLItem& configuration, const EkString& key, bool missing) {
    const EkString* const text = configuration.FindAttribute(key);
    return text ? TextToInteger(*text) != 0 : missing;
}

// The returned function holds a reference to the key, so the key must outlive it. The callers pass
// the constants above; a temporary key would be gone before the change runs.
EkAudioPlugin::ConfigurationChange SetSwitch(const EkString& key, bool on) {
    return [&key, on](EkXMLItem& configuration) { configuration.SetAttributeInteger(key, on); };
}

// Products of the same name in other spellings share their size.
EkString SizeKey(const EkAudioPlugin& plugin) {
    return EkString(u"DefaultSize") + plugin.GetNameWithoutBlanks();
}

} // namespace

EkString EkPluginSurroundings::LoadDocumentation(std::u16string_view id) const {
    const auto read = [](EkStream& stream) {
        std::string text(size_t(stream.GetSize()), ' ');
        stream.ReadRequired(text.data(), int64_t(text.size()));
        // Zero bytes become line breaks, so the text has none inside it.
        std::replace(text.begin(), text.end(), '\0', '\n');
        return EkString::FromUTF8(text);
    };
    const EkString path = CombinePath(documentationFolder, EkString(id) + u".txt");
    const EkString resource = EkString(u"help/") + id;
    // The user's own file comes first. When reading it throws, the resource isn't tried either and
    // the result is empty.
    try {
        if (!documentationFolder.IsEmpty() && EkFile::Exists(path)) {
            EkStdFileStream file(path, EkFileMode::Read);
            return read(file);
        }
        if (resources && resources->HasResource(resource))
            return read(resources->GetResource(resource).GetStream());
    } catch (const EkException&) { // nobody has to do without the window because of its help
    }
    return {};
}

EkXMLItem EkAudioPlugin::LoadGlobalConfiguration() const { return Load(GlobalPath(surroundings)); }
EkXMLItem EkAudioPlugin::LoadPluginConfiguration() const { return Load(PluginPath(surroundings)); }

void EkAudioPlugin::EditGlobalConfiguration(const ConfigurationChange& change) const {
    Edit(GlobalPath(surroundings), change);
}
void EkAudioPlugin::EditPluginConfiguration(const ConfigurationChange& change) const {
    Edit(PluginPath(surroundings), change);
}

bool EkAudioPlugin::GetSurround() const { return GetSwitch(LoadPluginConfiguration(), surround, false); }
// Changes only the stored preference; the buses of this instance stay as they are.
void EkAudioPlugin::SetSurround(bool on) const { EditPluginConfiguration(SetSwitch(surround, on)); }

bool EkAudioPlugin::GetConfirmationEnabled() const {
    return GetSwitch(LoadPluginConfiguration(), confirmation, true);
}
void EkAudioPlugin::SetConfirmationEnabled(bool on) const {
    EditPluginConfiguration(SetSwitch(confirmation, on));
}

bool EkAudioPlugin::LoadTabletMode(bool present) const {
    return GetSwitch(LoadPluginConfiguration(), tabletMode, present);
}
void EkAudioPlugin::SaveTabletMode(bool on) const { EditPluginConfiguration(SetSwitch(tabletMode, on)); }

EkEditorMode EkAudioPlugin::GetEditorMode() const {
    // Held in a local variable because `name` points into it.
    const EkXMLItem configuration = LoadGlobalConfiguration();
    const EkString* const name = configuration.FindAttribute(editorMode);
    return name ? ParseEnum<EkEditorMode>(*name) : defaultEditorMode;
}
void EkAudioPlugin::SetEditorMode(EkEditorMode mode) const {
    EditGlobalConfiguration(
        [&](EkXMLItem& configuration) { configuration.SetAttribute(editorMode, GetEnumName(mode)); });
}

EkPoint EkAudioPlugin::GetDefaultSize() const {
    constexpr int margin = 31;
    EkPoint size = TextToPoint(LoadGlobalConfiguration().GetAttributeOrDefault(SizeKey(*this)));
    // Only the width is limited, and only while an editor is open to ask: with a work area 1920
    // wide, a stored 2500 becomes 1889.
    if (editorLink && editorLink->IsOpen()) size.x = std::min(size.x, editorLink->GetWorkArea().x - margin);
    return size;
}
void EkAudioPlugin::SetDefaultSize(EkPoint size) const {
    EditGlobalConfiguration(
        [&](EkXMLItem& configuration) { configuration.SetAttribute(SizeKey(*this), PointToText(size)); });
}
void EkAudioPlugin::SetDefaultSizeToCurrent() const {
    if (editorLink && editorLink->IsOpen()) SetDefaultSize(editorLink->GetSize());
}
void EkAudioPlugin::ResetDefaultSize() const {
    EditGlobalConfiguration([&](EkXMLItem& configuration) { configuration.RemoveAttribute(SizeKey(*this)); });
}

void EkAudioPlugin::SetDefaultSettingsToCurrent() {
    // Saved first: saving takes a lock of this plug-in, and whoever holds that may wait for the file.
    EkXMLItem settings(u"Settings");
    Store(EkStoreContext::Saving(settings));
    EditGlobalConfiguration([&](EkXMLItem& configuration) {
        configuration.GetOrAddSubItem(defaultSettings).SetXMLValue(settings, true);
    });
}

bool EkAudioPlugin::LoadDefaultSettings() {
    const EkXMLItem configuration = LoadGlobalConfiguration();
    const EkXMLItem* const stored = configuration.FindSubItem(defaultSettings);
    // Nothing stored leaves the present state untouched.
    if (!stored) return false;
    EkXMLItem settings;
    try {
        if (!stored->GetXMLValue(settings, true, EkStateLimits)) return false;
        Store(EkStoreContext::Loading(settings));
    } catch (const EkException&) {
        return false; // damaged: a new instance starts without them
    }
    return true;
}
