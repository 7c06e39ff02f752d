/*
 * Loads an XML tree from text, a stream or a file, plain or zlib compressed. All ways end in
 * LoadFromText, where the parser calls TreeBuilder for each element and text. The tree grows in a
 * separate root and is taken over only once the parse is complete. The old contents are cleared at
 * the start, so a failed load does not bring them back.
 */
#include "foundation/EkException.h"
#include "foundation/Translate.h"
#include "io/EkMLParser.h"
#include "io/EkMemoryStream.h"
#include "io/EkStdFileStream.h"
#include "io/EkXMLItem.h"
#include "io/EkZLibStream.h"

#include <optional>

namespace {

// Builds the tree of a document. The end of the root stops it: what follows is not read.
class TreeBuilder : public EkMLParser {
  public:
    TreeBuilder(EkXMLItem& root, const EkXMLLimits& limits) : root(root), limits(limits) {
        attributesLeft = limits.attributes;
    }

    bool IsInside() const { return current != nullptr; }

  private:
    bool OnElement(const EkString& name, EkAttributeList& attributes, bool closing) override {
        if (closing) {
            // Names match without regard to case; a closing tag with nothing open fails as well.
            if (!current || CompareTextNoCase(current->GetName(), name) != 0)
                Fail(u"Invalid closing element name.");
            --depth;
            // The root has no parent, so closing it makes current null, which ends the parse and
            // tells IsInside that the tree is whole.
            current = current->GetParent();
            return current == nullptr;
        }
        // depth falls again at each closing tag, while elements counts over the whole document. A
        // depth limit of 2 admits the root and its children and fails at a grandchild.
        if (++depth > limits.depth || ++elements > limits.elements) Fail();
        current = current ? &current->AppendSubItem(std::make_unique<EkXMLItem>(name)) : &root;
        current->SetName(name);
        current->SetAttributes(std::move(attributes));
        return false;
    }

    bool OnText(EkString text) override {
        text.Trim();
        // Blanks between tags come in as text too and are dropped here.
        if (text.IsEmpty()) return false;
        if (!current) throw EkException(Translate(u"Text outside of any element."));
        // Appended, because child elements can split an item's text into several pieces.
        current->AppendText(std::move(text));
        return false;
    }

    EkXMLItem& root;
    EkXMLItem* current = nullptr;
    const EkXMLLimits& limits;
    int64_t elements = 0;
    int depth = 0;
};

// One byte beyond the limit is enough to see that there is more.
std::string ReadAll(EkStream& stream, int64_t limit) {
    std::string bytes;
    char part[16384];
    // The size is tested before each read, so the result exceeds the limit by one part at most.
    // This also bounds what a small compressed source can grow to.
    for (int64_t count; int64_t(bytes.size()) <= limit && (count = stream.Read(part, sizeof part)) > 0;)
        bytes.append(part, size_t(count));
    return bytes;
}

// What the bytes inflate to; nothing unless they are zlib data whole to their checksum.
std::optional<std::string> Inflated(std::string_view bytes, int64_t limit) {
    EkMemoryStream source(bytes);
    EkZLibStream stream(source, EkZLibStream::Direction::Inflate);
    try {
        // Data that inflate beyond the limit are still returned, so that LoadFromText rejects them
        // for their size and they are not mistaken for plain text.
        return ReadAll(stream, limit);
    } catch (const EkException&) {
        return {};
    }
}

} // namespace

bool EkXMLItem::LoadFromText(std::string_view document, const EkXMLLimits& limits) {
    ClearContents();
    if (int64_t(document.size()) > limits.bytes) EkMLParser::Fail();
    EkXMLItem root;
    TreeBuilder builder(root, limits);
    if (!builder.Parse(document)) return false;
    if (builder.IsInside()) EkMLParser::Fail(u"No ending delimiter found.");
    // A document without elements leaves root nameless. That is an error only if this item has no
    // name either; otherwise the load succeeds with nothing in it.
    if (!root.name.IsEmpty())
        TakeContents(root);
    else if (name.IsEmpty())
        throw EkException(Translate(u"The XML does not contain any elements."));
    return true;
}

bool EkXMLItem::Load(EkStream& stream, const EkXMLLimits& limits) {
    ClearContents();
    return LoadFromText(ReadAll(stream, limits.bytes), limits);
}

bool EkXMLItem::LoadCompressedOrPlain(EkStream& stream, const EkXMLLimits& limits) {
    ClearContents();
    std::string bytes = ReadAll(stream, limits.bytes);
    // If inflating fails, the bytes stay as they were read and are parsed as plain XML.
    if (std::optional<std::string> inflated = Inflated(bytes, limits.bytes)) bytes = std::move(*inflated);
    return LoadFromText(bytes, limits);
}

bool EkXMLItem::LoadFromFile(const EkString& path, const EkXMLLimits& limits) {
    ClearContents();
    EkStdFileStream file(path, EkFileMode::Read);
    return LoadCompressedOrPlain(file, limits);
}
