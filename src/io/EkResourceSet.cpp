#include "io/EkResourceSet.h"

#include "foundation/EkException.h"
#include "foundation/EkFormatter.h"
#include "foundation/Translate.h"
#include "io/EkMLParser.h"
#include "io/EkStdFileStream.h"

#include <algorithm>
#include <array>

namespace {

constexpr size_t headerSize = 12;
using Header = std::array<uint8_t, headerSize>;

uint32_t Word(const Header& header, size_t index) {
    uint32_t value = 0;
    for (size_t i = 0; i < 4; ++i) value |= uint32_t(header[4 * index + i]) << (8 * i);
    return value;
}

Header MakeHeader(uint64_t manifest, uint64_t data) {
    if (std::max(manifest, data) > UINT32_MAX) EkMLParser::Fail();
    Header header{};
    for (size_t i = 0; i < 4; ++i) {
        header[4 + i] = uint8_t(manifest >> (8 * i));
        header[8 + i] = uint8_t(data >> (8 * i));
    }
    return header;
}

// What the element says of its place, refused when it is not all within the data.
EkSharedBuffer Bytes(const EkXMLItem& element, const EkSharedBuffer& data) {
    const int64_t offset = TextToInteger(element.GetRequiredAttribute(u"offset"));
    const int64_t size = TextToInteger(element.GetRequiredAttribute(u"size"));
    const auto available = int64_t(data.GetSize());
    if (offset < 0 || offset > available || size < 0 || size > available - offset) EkMLParser::Fail();
    return data.GetPart(size_t(offset), size_t(size));
}

} // namespace

EkResource::EkResource(const EkXMLItem& element, EkSharedBuffer bytes)
    : element(element),
      id(element.GetRequiredAttribute(u"id")),
      compressed(TextToInteger(element.GetAttributeOrDefault(u"compressed")) != 0) {
    data.SetBuffer(std::move(bytes));
}

EkStream& EkResource::GetStream() {
    data.Seek(0);
    if (!compressed) return data;
    inflated.Open(data, EkZLibStream::Direction::Inflate);
    return inflated;
}

EkMemoryStream& EkResource::GetUncompressedStream() {
    if (compressed)
        throw EkException(Translate(u"Attempt to attach compressed resource using memory-stream."));
    data.Seek(0);
    return data;
}

void EkResourceSet::Clear() {
    resources.clear();
    manifest = EkXMLItem(manifest.GetName());
    data = {};
}

void EkResourceSet::AttachMemory(EkMemoryStream& stream) {
    Clear();
    Header header;
    stream.ReadRequired(header.data(), headerSize);
    const std::span<const uint8_t> rest = stream.GetBytes().subspan(size_t(stream.GetPosition()));
    const uint64_t manifestSize = Word(header, 1), dataSize = Word(header, 2);
    if (manifestSize + dataSize > rest.size()) EkStream::ThrowReadError();

    EkMemoryStream document(rest.first(manifestSize));
    manifest.LoadCompressedOrPlain(document);
    data = stream.GetBuffer().GetPart(size_t(stream.GetPosition()) + manifestSize, dataSize);
    try {
        BuildIndex();
    } catch (const EkException&) {
        Clear();
        throw;
    }
}

void EkResourceSet::Load(EkStream& stream) {
    EkMemoryStream memory;
    Header header;
    Clear();
    stream.ReadRequired(header.data(), headerSize);
    memory.Write(header.data(), headerSize);
    // In pieces: what the header says may be far more than there is.
    uint8_t part[65536];
    for (uint64_t left = uint64_t(Word(header, 1)) + Word(header, 2); left > 0;) {
        const auto piece = int64_t(std::min<uint64_t>(left, sizeof part));
        stream.ReadRequired(part, piece);
        memory.Write(part, piece);
        left -= uint64_t(piece);
    }
    memory.Seek(0);
    AttachMemory(memory);
}

void EkResourceSet::LoadFromFile(const EkString& path) {
    Clear();
    EkStdFileStream file(path, EkFileMode::Read);
    Load(file);
}

void EkResourceSet::BuildIndex() {
    resources.clear();
    EkXMLItemIterator elements(manifest.GetOrAddSubItem(u"resources"), u"resource");
    while (const EkXMLItem* element = elements.NextPrefixed())
        resources.push_back(std::make_unique<EkResource>(*element, Bytes(*element, data)));
}

void EkResourceSet::Save(EkStream& stream, Manifest form) const {
    EkMemoryStream document;
    if (form == Manifest::Compressed)
        manifest.SaveCompressed(document);
    else
        manifest.Write(document, EkXMLLayout::Compact);
    const Header header = MakeHeader(document.GetBytes().size(), data.GetSize());
    stream.Write(header.data(), headerSize);
    stream.Write(document.GetBytes().data(), document.GetSize());
    stream.Write(data.GetData(), int64_t(data.GetSize()));
}

void EkResourceSet::Add(const EkXMLItem& element, std::span<const uint8_t> bytes) {
    EkXMLItem& entry = manifest.GetOrAddSubItem(u"resources").AppendSubItem(element.GetName());
    entry.Copy(element);
    entry.SetAttributeInteger(u"offset", int64_t(data.GetSize()));
    entry.SetAttributeInteger(u"size", int64_t(bytes.size()));
    std::vector<uint8_t>& all = data.MakeUnique();
    all.insert(all.end(), bytes.begin(), bytes.end());
    BuildIndex();
}

EkResource* EkResourceSet::Find(std::u16string_view id) const {
    for (const auto& resource : resources)
        if (CompareTextNoCase(resource->GetId(), id) == 0) return resource.get();
    return nullptr;
}

EkResource& EkResourceSet::GetResource(std::u16string_view id) const {
    if (EkResource* const found = Find(id)) return *found;
    throw EkException(FormatText(Translate(u"Cannot find requested resource ({0})."), id));
}
