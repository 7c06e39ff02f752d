/*
 * Writes an element tree as XML, indented or compact, plain or deflated, to a stream, a string or
 * a file. Write checks the names of the whole tree before Writer puts out its first byte, so a bad
 * name leaves no half-written document. Writer gathers UTF-16 text in buffer, and Flush encodes it
 * and passes it to the stream. The Flush at the end of Write is needed for what is still held
 * there.
 */
#include "foundation/EkEncoding.h"
#include "foundation/EkException.h"
#include "foundation/Translate.h"
#include "io/EkFile.h"
#include "io/EkMLParser.h"
#include "io/EkMemoryStream.h"
#include "io/EkXMLItem.h"
#include "io/EkZLibStream.h"

#include <algorithm>

namespace {

// Text lines of an indented document break at the first blank from here on.
constexpr size_t lineLength = 60;
// Levels below this one keep 32 tabs, so that very deep trees do not swell with indentation.
constexpr int deepestIndentation = 32;

class Writer {
  public:
    Writer(EkStream& stream, const EkString& encoding)
        : stream(stream), codec(EkEncoding::FindCodec(encoding)) {
        // Goes straight to the stream, past buffer, and so has to be written before the first
        // Flush.
        codec.WriteSignature(stream);
        buffer += u"<?xml version=\"1.0\" encoding=\"";
        buffer += encoding.View();
        buffer += u"\"?>\n";
    }

    void WriteIndented(const EkXMLItem& item, int depth) {
        buffer.append(size_t(depth), u'\t');
        WriteStart(item);
        if (IsEmpty(item)) {
            buffer += u"/>\n";
            return;
        }
        buffer += u">\n";
        if (!item.GetText().IsEmpty()) WriteLines(EscapeMarkup(item.GetText()), depth + 1);
        for (const auto& child : item.GetItems())
            WriteIndented(*child, std::min(depth + 1, deepestIndentation));
        buffer.append(size_t(depth), u'\t');
        WriteEnd(item);
        buffer += u'\n';
    }

    void WriteCompact(const EkXMLItem& item, int depth) {
        WriteStart(item);
        if (IsEmpty(item))
            buffer += u"/>";
        else {
            buffer += u'>';
            AppendEscapedMarkup(buffer, item.GetText());
            for (const auto& child : item.GetItems()) WriteCompact(*child, depth + 1);
            WriteEnd(item);
        }
        // Only the root and its children end with a line break; everything deeper stays on the
        // line of the child that holds it.
        if (depth < 2) buffer += u'\n';
    }

    void Flush() {
        std::string bytes;
        codec.Append(bytes, buffer);
        stream.Write(bytes.data(), int64_t(bytes.size()));
        buffer.clear();
    }

  private:
    // Attributes do not count: an item that has nothing else is written as a single self-closing
    // tag.
    static bool IsEmpty(const EkXMLItem& item) { return item.GetItems().empty() && item.GetText().IsEmpty(); }

    void WriteStart(const EkXMLItem& item) {
        // Keeps buffer from growing with the document. Since it happens only ahead of a tag, text
        // is never cut inside a surrogate pair, whose halves could not be encoded apart.
        if (buffer.size() > 32768) Flush();
        buffer += u'<';
        buffer += item.GetName().View();
        for (const EkAttribute& attribute : item.GetAttributes()) {
            buffer += u' ';
            buffer += attribute.name.View();
            buffer += u"=\"";
            AppendEscapedMarkup(buffer, attribute.value);
            buffer += u'"';
        }
    }

    void WriteEnd(const EkXMLItem& item) {
        buffer += u"</";
        buffer += item.GetName().View();
        buffer += u'>';
    }

    void WriteLines(std::u16string_view text, int depth) {
        for (size_t start = 0; start <= text.size();) {
            // The search begins 60 characters into the line, so words are not split and a line may
            // run longer. In a text of 130 characters with a blank at 64, the first line takes 0
            // to 63 and the next starts at 65. If no blank follows, find returns npos and min
            // makes it the end of the text.
            const size_t end = std::min(text.find(u' ', start + lineLength), text.size());
            buffer.append(size_t(depth), u'\t');
            buffer += text.substr(start, end - start);
            buffer += u'\n';
            // Skips the blank that the line break replaces. After the last line this is size + 1,
            // which ends the loop.
            start = end + 1;
        }
    }

    EkStream& stream;
    const EkEncoding::Codec& codec;
    std::u16string buffer;
};

// What the parser takes for a name when it reads the document back.
bool IsName(std::u16string_view name) {
    const auto breaks = [](char16_t c) { return c <= u' ' || IsMarkupDelimiter(c) || c == u'\uFEFF'; };
    // A leading '?' would make the tag look like a declaration, not an element.
    return !name.empty() && name[0] != u'?' && std::none_of(name.begin(), name.end(), breaks);
}

} // namespace

// Goes through the tree with its attributes and throws at the first unusable name. The message
// speaks of empty names but also stands for those with a blank or a markup delimiter in them.
void EkXMLItem::CheckNames(const EkXMLItem& item) {
    const auto& attributes = item.attributes;
    if (!IsName(item.name) ||
        !std::all_of(attributes.begin(), attributes.end(),
                     [](const EkAttribute& attribute) { return IsName(attribute.name); }))
        throw EkException(Translate(u"XML entity cannot have empty name."));
    for (const auto& child : item.items) CheckNames(*child);
}

void EkXMLItem::Write(EkStream& stream, EkXMLLayout layout, const EkString& encoding) const {
    CheckNames(*this);
    Writer writer(stream, encoding);
    if (layout == EkXMLLayout::Indented)
        writer.WriteIndented(*this, 0);
    else
        writer.WriteCompact(*this, 0);
    writer.Flush();
}

std::string EkXMLItem::WriteToText(EkXMLLayout layout) const {
    EkMemoryStream stream;
    Write(stream, layout);
    // The size is passed along because the bytes carry no terminating zero.
    return {reinterpret_cast<const char*>(stream.GetBytes().data()), stream.GetBytes().size()};
}

void EkXMLItem::SaveCompressed(EkStream& stream, const EkString& encoding) const {
    EkZLibStream compressor(stream, EkZLibStream::Direction::Deflate);
    Write(compressor, EkXMLLayout::Compact, encoding);
    // Write's own Flush only reaches the compressor; this brings the rest of the compressed data
    // and its checksum into stream.
    compressor.Finish();
}

void EkXMLItem::SaveToFile(const EkString& path, EkXMLLayout layout, const EkString& encoding) const {
    EkFile::Replace(path, [&](EkStream& file) { Write(file, layout, encoding); });
}

// LoadFromFile reads both this and the output of SaveToFile, as it tries to inflate first and
// falls back to plain text.
void EkXMLItem::SaveCompressedToFile(const EkString& path, const EkString& encoding) const {
    EkFile::Replace(path, [&](EkStream& file) { SaveCompressed(file, encoding); });
}
