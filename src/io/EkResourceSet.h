#pragma once

#include "foundation/EkSharedBuffer.h"
#include "io/EkMemoryStream.h"
#include "io/EkXMLItem.h"
#include "io/EkZLibStream.h"

#include <memory>
#include <span>
#include <vector>

// One entry of a resource set.
class EkResource {
  public:
    EkResource(const EkXMLItem& element, EkSharedBuffer bytes);

    const EkString& GetId() const { return id; }
    // In the manifest, with whatever else it says of the entry. Valid as long as the set.
    const EkXMLItem& GetElement() const { return element; }

    // The contents from their start, inflated if need be.
    EkStream& GetStream();
    // Throws for a compressed entry. Whoever keeps its buffer keeps the bytes of the whole set.
    EkMemoryStream& GetUncompressedStream();

  private:
    const EkXMLItem& element;
    EkString id;
    bool compressed;
    EkMemoryStream data;
    EkZLibStream inflated;
};

// Named binary resources in one block of bytes. All numbers are little-endian with 32 bits:
//
//     0, length of the manifest, length of the data, manifest, data
//
// The manifest is an XML document, plain or zlib data. Each element below "resources" whose name begins with
// "resource" has an "id", the "offset" and "size" of its bytes in the data, and "compressed" when they are
// zlib data.
class EkResourceSet {
  public:
    EkResourceSet() = default;
    EkResourceSet(const EkResourceSet&) = delete;
    EkResourceSet& operator=(const EkResourceSet&) = delete;

    void Clear();
    // Copies nothing: memory that the stream only borrows must outlive the set. The set starts at the
    // stream's position. After any failure to load the set is empty.
    void AttachMemory(EkMemoryStream& stream);
    void Load(EkStream& stream);
    void LoadFromFile(const EkString& path);

    enum class Manifest { Plain, Compressed };
    void Save(EkStream& stream, Manifest form = Manifest::Compressed) const;

    // Appends an entry with what the element says of it; its name must begin with "resource". Ends the use of
    // all entries so far.
    void Add(const EkXMLItem& element, std::span<const uint8_t> bytes);

    // Ids are compared without case and accents.
    bool HasResource(std::u16string_view id) const { return Find(id) != nullptr; }
    EkResource& GetResource(std::u16string_view id) const;
    const std::vector<std::unique_ptr<EkResource>>& GetResources() const { return resources; }
    EkXMLItem& GetManifest() { return manifest; }
    const EkXMLItem& GetManifest() const { return manifest; }

  private:
    EkResource* Find(std::u16string_view id) const;
    void BuildIndex();

    EkXMLItem manifest{u"solution"};
    EkSharedBuffer data; // what the offsets refer to
    std::vector<std::unique_ptr<EkResource>> resources;
};
