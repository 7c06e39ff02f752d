#pragma once

#include "foundation/EkList.h"
#include "foundation/EkString.h"
#include "io/EkAttributeList.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

class EkMemoryStream;
class EkStream;

// What a document from outside may cost. Beyond it loading fails with "Invalid file contents. ".
struct EkXMLLimits {
    int64_t bytes = 64 << 20; // after inflating
    int64_t elements = 4'000'000;
    int64_t attributes = 4'000'000;
    int depth = 256;
};
// For what hosts hand over and for single presets.
inline constexpr EkXMLLimits EkStateLimits{16 << 20, 100'000, 400'000, 256};

// Compact documents have one line for each element below the root.
enum class EkXMLLayout { Indented, Compact };

// An element of a document, which is simply its root: a name, one text, attributes and the sub-items it owns.
// Names are compared without case and accents. Text that stands between sub-items is part of the one text, in
// which every run of blanks is a single space; attribute values keep all their characters.
//
//     EkXMLItem settings(u"settings");
//     settings.SetAttributeReal(u"gain", -0.5);
//     settings.GetOrAddSubItem(u"band").SetAttribute(u"name", bandName);
//     settings.SaveToFile(path);
//     for (EkXMLItemIterator presets(store, u"preset"); EkXMLItem* preset = presets.Next();) ...
class EkXMLItem {
  public:
    using Items = std::vector<std::unique_ptr<EkXMLItem>>;

    explicit EkXMLItem(EkString name = {}) : name(std::move(name)) {}
    // Moving takes the contents; each item keeps its place in its own tree.
    EkXMLItem(EkXMLItem&& other) noexcept { TakeContents(other); }
    EkXMLItem& operator=(EkXMLItem&& other) noexcept;
    // A deep copy; the other may be part of this item.
    EkXMLItem& Copy(const EkXMLItem& other);

    const EkString& GetName() const { return name; }
    void SetName(EkString text) { name = std::move(text); }
    const EkString& GetText() const { return text; }
    void SetText(EkString value) { text = std::move(value); }
    // Joined to the text that is there by a space.
    void AppendText(EkString more);
    EkXMLItem* GetParent() const { return parent; }

    const EkAttributeList& GetAttributes() const { return attributes; }
    // Null when there is none. Valid until an attribute is added or removed.
    const EkString* FindAttribute(std::u16string_view attribute) const { return attributes.Find(attribute); }
    EkString GetAttributeOrDefault(std::u16string_view attribute, const EkString& missing = {}) const {
        return attributes.Get(attribute, missing);
    }
    const EkString& GetRequiredAttribute(std::u16string_view attribute) const;
    // Looks the attribute up and remembers it for GetAttribute.
    bool HasAttribute(std::u16string_view attribute);
    const EkString& GetAttribute() const;

    void SetAttribute(std::u16string_view attribute, EkString value);
    void SetAttributes(EkAttributeList list);
    void SetAttributeInteger(std::u16string_view attribute, int64_t value);
    void SetAttributeUInt64(std::u16string_view attribute, uint64_t value);
    // Twelve significant digits: "-0.5".
    void SetAttributeReal(std::u16string_view attribute, double value);
    // Six decimals: "1.500000".
    void SetAttributeFloat(std::u16string_view attribute, float value);
    void RemoveAttribute(std::u16string_view attribute);

    // In document order.
    const Items& GetItems() const { return items; }
    // The first one with the name; null when there is none.
    EkXMLItem* FindSubItem(std::u16string_view item) const;
    EkXMLItem* FindSubItemWithAttribute(std::u16string_view item, std::u16string_view attribute,
                                        std::u16string_view value) const;
    EkXMLItem& GetRequiredSubItem(std::u16string_view item) const;
    EkXMLItem& GetOrAddSubItem(std::u16string_view item);
    // Looks the sub-item up and remembers it for GetSubItem.
    bool HasSubItem(std::u16string_view item);
    EkXMLItem& GetSubItem() const;

    EkXMLItem& AppendSubItem(std::u16string_view item);
    EkXMLItem& AppendSubItem(std::unique_ptr<EkXMLItem> item);
    // Appends deep copies of all sub-items of the other.
    void CopyItemsFrom(const EkXMLItem& other);
    void RemoveSubItems(std::u16string_view item);
    void ClearItems();
    // Makes a random mixture of this item and the other, which loses sub-items meanwhile. Sub-items are
    // matched by their names; without `recursive` a match is taken over whole or not at all.
    void RandomCrossover(EkXMLItem& other, bool recursive);
    // Takes this item out of its parent; null for a root.
    std::unique_ptr<EkXMLItem> Detach();
    // Removes this item from its parent, and with it everything below it.
    void Delete() { Detach(); }

    // Replaces everything by the document in the stream. False for a stream of nothing but blanks.
    // After a failure the item is empty but for its name.
    bool Load(EkStream& stream, const EkXMLLimits& limits = {});
    bool LoadCompressedOrPlain(EkStream& stream, const EkXMLLimits& limits = {});
    // Compressed or plain.
    bool LoadFromFile(const EkString& path, const EkXMLLimits& limits = {});
    bool LoadFromText(std::string_view document, const EkXMLLimits& limits = {});

    // A name that could not be read back throws before anything is written.
    void Write(EkStream& stream, EkXMLLayout layout = EkXMLLayout::Indented,
               const EkString& encoding = u"utf-8") const;
    std::string WriteToText(EkXMLLayout layout = EkXMLLayout::Indented) const;
    void SaveCompressed(EkStream& stream, const EkString& encoding = u"utf-8") const;
    // The old file stays until the new one is complete.
    void SaveToFile(const EkString& path, EkXMLLayout layout = EkXMLLayout::Indented,
                    const EkString& encoding = u"utf-8") const;
    void SaveCompressedToFile(const EkString& path, const EkString& encoding = u"utf-8") const;

    // The text as bytes: hexadecimal digits of them or of their zlib data. The text does not say which.
    void SetBinaryValue(std::span<const uint8_t> bytes, bool compressed);
    // From the start of the stream.
    void SetBinaryValueFromStream(EkStream& stream, bool compressed);
    // Writes the bytes and sets the target back to where they start. No value inflates beyond `limit` bytes.
    void GetBinaryValue(EkMemoryStream& target, bool compressed, int64_t limit = EkXMLLimits().bytes) const;
    // A compressed value must fill the buffer; a plain one fills what it can.
    void GetBinaryValueInto(std::span<uint8_t> buffer, bool compressed) const;
    // A whole document as the text of this item.
    void SetXMLValue(const EkXMLItem& document, bool compressed);
    bool GetXMLValue(EkXMLItem& document, bool compressed, const EkXMLLimits& limits = {}) const;

  private:
    void TakeContents(EkXMLItem& other) noexcept;
    void ClearContents();
    static void CheckNames(const EkXMLItem& item);

    EkXMLItem* parent = nullptr;
    EkString name, text;
    EkAttributeList attributes;
    Items items;
    const EkString* foundAttribute = nullptr; // by HasAttribute; null after any change
    EkXMLItem* foundItem = nullptr;           // by HasSubItem
};

using EkXMLDocument = EkXMLItem;

// Walks the sub-items that bear one name.
class EkXMLItemIterator {
  public:
    EkXMLItemIterator() = default;
    EkXMLItemIterator(const EkXMLItem& item, std::u16string_view name) { Begin(item, name); }

    void Begin(const EkXMLItem& owner, std::u16string_view itemName);
    // Null at the end.
    EkXMLItem* Next();
    // The next one whose name begins with the iterator's.
    EkXMLItem* NextPrefixed();
    EkXMLItem& GetItem() const;

  private:
    template <class Matches> EkXMLItem* Advance(Matches&& matches);

    const EkXMLItem* item = nullptr;
    EkXMLItem* current = nullptr;
    EkString name;
    size_t next = 0;
};

// Walks everything below an item, each element before its sub-items.
class EkTreeWalker {
  public:
    explicit EkTreeWalker(EkXMLItem& start) { Start(start); }

    void Start(EkXMLItem& start);
    // Null at the end.
    EkXMLItem* Next();
    // Removes the current item; the walk goes on with what followed it.
    void DeleteCurrent();
    EkXMLItem& GetItem() const;

  private:
    struct Level {
        EkXMLItem* item;
        size_t next;
    };
    std::vector<Level> levels;
    EkXMLItem* current = nullptr;
};
