/*
 * Finds, changes and saves the definition behind a look. A configuration names a definition and
 * holds four colours and two scale factors. Apply writes these into the manifest, and
 * StyleData::Load then computes the data from it, so Apply has to run first. OpenLook chooses
 * among the candidates and MakeLook builds a complete look aside. StoreConfiguration is the way
 * back: it turns the present look into a configuration that the other methods use to carry
 * settings over or restore them.
 */
#include "foundation/EkException.h"
#include "foundation/EkFormatter.h"
#include "foundation/Translate.h"
#include "io/EkFile.h"
#include "io/EkResourceSet.h"
#include "io/EkStdFileStream.h"
#include "styles/EkTexturedStyle.h"
#include "styles/StyleData.h"

#include <cmath>

// Which definition is in use, and how the user has changed it.

namespace {

// From maincolor0 to maincolor3, the same in a configuration and in a manifest.
EkString GetColorName(int index) { return FormatText(u"maincolor{0}", index); }

// Names come from a file; they must not lead elsewhere.
bool IsFileName(const EkString& name) {
    // An empty name fails too, which makes OpenLook skip a configuration that names no style.
    return !name.IsEmpty() && std::u16string_view(name).find_first_of(u"/\\") == std::u16string_view::npos;
}

// The definition holds the configuration, so it is saved along. Factors that nobody could work with would
// leave no menu to repair them.
void Apply(const EkXMLItem& configuration, EkXMLItem& definition) {
    // A colour that the configuration lacks stays as the definition has it.
    for (int i = 0; i < 4; ++i)
        if (const EkString* const color = configuration.FindAttribute(GetColorName(i)))
            definition.SetAttribute(GetColorName(i), *color);
    for (const char16_t* const name : {u"ResizeX", u"ResizeY"}) {
        const EkString* const text = configuration.FindAttribute(name);
        const double factor = text ? TextToReal(*text) : 1;
        // The factors are always written, unlike the colours: a missing one or 0 becomes 1, 0.5
        // becomes 0.8 and 3 becomes 2. Whoever wants to keep the present scale must pass it along.
        definition.SetAttributeReal(name, factor == 0 ? 1
                                                      : std::clamp(factor, EkTexturedStyle::smallestScale,
                                                                   EkTexturedStyle::largestScale));
    }
}

// What a user sees who has never chosen anything.
void SetMakersChoice(EkXMLItem& configuration) {
    // Style and factors are left out, so OpenLook takes the default name and Apply a scale of 1.
    static constexpr std::u16string_view colors[] = {u"D2CEA77C", u"407392FF", u"E7C18138", u"F4D81DFF"};
    for (int i = 0; i < 4; ++i) configuration.SetAttribute(GetColorName(i), EkString(colors[i]));
}

std::unique_ptr<EkResourceSet> Read(EkStream& stream) {
    auto definition = std::make_unique<EkResourceSet>();
    definition->Load(stream);
    return definition;
}

std::unique_ptr<EkResourceSet> ReadFile(const EkString& path) {
    EkStdFileStream file(path, EkFileMode::Read);
    return Read(file);
}

} // namespace

// Damaged files are passed over here, so that the program gets a look at all. It throws only if
// the built-in definition is missing or can't be loaded.
EkTexturedStyle::EkTexturedStyle(StyleSources sources, const EkString& configurationFile)
    : sources(std::move(sources)) {
    EkXMLItem configuration;
    try {
        configuration.LoadFromFile(configurationFile);
    } catch (const EkException&) { // there is none before the first change
        SetMakersChoice(configuration);
    }
    look = OpenLook(configuration, false);
}

EkTexturedStyle::~EkTexturedStyle() = default;

// If none of the folders exists it names the last one, and without any folders it is empty.
EkString EkTexturedStyle::GetFolder() const {
    for (const EkString& folder : sources.folders)
        if (EkFile::IsAccessibleDirectory(folder)) return folder;
    return sources.folders.empty() ? EkString() : sources.folders.back();
}

// The bundle goes before the file beside it. With neither there is nothing left to fall back on,
// hence the exception.
std::unique_ptr<EkResourceSet> EkTexturedStyle::OpenBuiltIn() const {
    if (sources.bundle && sources.bundle->HasResource(u"ekstyle"))
        return Read(sources.bundle->GetResource(u"ekstyle").GetStream());
    if (EkFile::Exists(sources.fileBeside)) return ReadFile(sources.fileBeside);
    throw EkException(Translate(u"No style definition has been found."));
}

// Works on a definition of its own and touches no present look, so a failure here costs the caller
// nothing. The definition is kept with the data, because later changes are applied to its
// manifest.
EkTexturedStyle::Look EkTexturedStyle::MakeLook(EkString name, std::unique_ptr<EkResourceSet> definition,
                                                const EkXMLItem& configuration) {
    Apply(configuration, definition->GetManifest());
    std::unique_ptr<StyleData> data = StyleData::Load(*definition);
    return {std::move(name), std::move(definition), std::move(data)};
}

// The named definition, else the one for all, else the built-in one.
EkTexturedStyle::Look EkTexturedStyle::OpenLook(const EkXMLItem& configuration, bool passesDamage) const {
    const EkString folder = GetFolder();
    // The look gets the name under which it was found, so after a fallback it is called Default
    // and not what the configuration asked for.
    for (const EkString& name : {configuration.GetAttributeOrDefault(u"Style"), EkString(defaultName)}) {
        const EkString path = CombinePath(folder, name + u".ekrf");
        // A missing file just leads to the next candidate, even with passesDamage; that flag
        // concerns files that exist but can't be loaded.
        if (!IsFileName(name) || !EkFile::Exists(path)) continue;
        try {
            return MakeLook(name, ReadFile(path), configuration);
        } catch (const EkException&) {
            if (passesDamage) throw;
        }
    }
    return MakeLook(defaultName, OpenBuiltIn(), configuration);
}

// The definition in use isn't read again: it may come from elsewhere.
void EkTexturedStyle::LoadConfiguration(const EkXMLItem& configuration) {
    const EkString name = configuration.GetAttributeOrDefault(u"Style");
    // Upper and lower case don't matter, and a configuration without a name means the definition
    // in use.
    if (!name.IsEmpty() && CompareTextNoCase(name, look.name) != 0) {
        look = OpenLook(configuration, true);
        return;
    }
    // The manifest is changed in place below, so its settings are noted first. They cover
    // everything that Apply writes.
    EkXMLItem before;
    StoreConfiguration(before);
    try {
        Apply(configuration, look.definition->GetManifest());
        // Assigned only once loading has succeeded. After a failure the old data is still there,
        // and only the manifest has to be set back.
        look.data = StyleData::Load(*look.definition);
    } catch (...) {
        Apply(before, look.definition->GetManifest());
        throw;
    }
}

// The new definition takes over the name, colours and scale of the present look. The look is
// assigned when MakeLook is done, so an exception leaves the old one.
void EkTexturedStyle::LoadResources(EkStream& stream) {
    EkXMLItem configuration;
    StoreConfiguration(configuration);
    look = MakeLook(look.name, Read(stream), configuration);
}

void EkTexturedStyle::SetMainColors(const std::array<EkColor, 4>& colors) {
    EkXMLItem configuration;
    // Starts from the present settings, as Apply would otherwise set the scale back to 1. The name
    // stays the same too, so LoadConfiguration changes the definition in use and opens no other.
    StoreConfiguration(configuration);
    for (size_t i = 0; i < colors.size(); ++i)
        configuration.SetAttribute(GetColorName(int(i)), colors[i].ToText());
    LoadConfiguration(configuration);
}

// Reads what is in effect from the data, not the text in the manifest. The attribute names must be
// those that Apply looks for.
void EkTexturedStyle::StoreConfiguration(EkXMLItem& configuration) const {
    configuration.SetAttribute(u"Style", look.name);
    for (size_t i = 0; i < look.data->mainColors.size(); ++i)
        configuration.SetAttribute(GetColorName(int(i)), look.data->mainColors[i].ToText());
    configuration.SetAttributeReal(u"ResizeX", look.data->scaleX);
    configuration.SetAttributeReal(u"ResizeY", look.data->scaleY);
}

// The manifest already contains the applied colours and factors, so they are saved with the
// definition.
void EkTexturedStyle::SaveResources(EkStream& stream) const { look.definition->Save(stream); }

std::array<EkColor, 4> EkTexturedStyle::GetMainColors() const { return look.data->mainColors; }
double EkTexturedStyle::GetScaleX() const { return look.data->scaleX; }
double EkTexturedStyle::GetScaleY() const { return look.data->scaleY; }
const EkString& EkTexturedStyle::GetName() const { return look.name; }
