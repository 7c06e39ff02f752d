#include "io/EkMLParser.h"
#include "io/EkMemoryStream.h"
#include "io/EkXMLItem.h"
#include "io/Failure.h"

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
            if (!current || CompareTextNoCase(current->GetName(), name) != 0)
                Fail(u"Invalid closing element name.");
            --depth;
            current = current->GetParent();
            return current == nullptr;
        }
        if (++depth > limits.depth || ++elements > limits.elements) Fail();
        current = current ? &current->AppendSubItem(std::make_unique<EkXMLItem>(name)) : &root;
        current->SetName(name);
        current->SetAttributes(std::move(attributes));
        return false;
    }

    bool OnText(EkString text) override {
        text.Trim();
        if (text.IsEmpty()) return false;
        if (!current) throw EkException(Message(u"Text outside of any element."));
        current->AppendText(std::move(text));
        return false;
    }

    EkXMLItem& root;
    EkXMLItem* current = nullptr;
    const EkXMLLimits& limits;
    int64_t elements = 0;
    int depth = 0;
};

std::string ReadAll(EkStream& stream, int64_t limit) {
    std::string bytes;
    char part[16384];
    for (int64_t count; (count = stream.Read(part, sizeof part)) > 0;) {
        bytes.append(part, size_t(count));
        if (int64_t(bytes.size()) > limit) EkMLParser::Fail();
    }
    return bytes;
}

} // namespace

bool EkXMLItem::Parse(std::string_view document, const EkXMLLimits& limits) {
    EkXMLItem root;
    TreeBuilder builder(root, limits);
    if (!builder.Parse(document)) return false;
    if (builder.IsInside()) EkMLParser::Fail(u"No ending delimiter found.");
    if (!root.name.IsEmpty())
        TakeContents(root);
    else if (name.IsEmpty())
        throw EkException(Message(u"The XML does not contain any elements."));
    return true;
}

bool EkXMLItem::LoadFromText(std::string_view document, const EkXMLLimits& limits) {
    ClearContents();
    if (int64_t(document.size()) > limits.bytes) EkMLParser::Fail();
    return Parse(document, limits);
}

bool EkXMLItem::Load(EkStream& stream, const EkXMLLimits& limits) {
    ClearContents();
    return Parse(ReadAll(stream, limits.bytes), limits);
}
