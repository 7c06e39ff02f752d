/*
 * Keeps bytes in an element's text as hexadecimal digits, deflated first on request, and reads
 * them back. The text does not record whether it was compressed, so a reader must pass the same
 * flag as the writer. Whole XML documents take the same way, written to memory first and loaded
 * from there.
 */
#include "foundation/EkException.h"
#include "foundation/Translate.h"
#include "io/EkMLParser.h"
#include "io/EkMemoryStream.h"
#include "io/EkXMLItem.h"
#include "io/EkZLibStream.h"
#include "io/Hexadecimal.h"

#include <algorithm>

// Binary values: bytes as the text of an element.

void EkXMLItem::SetBinaryValue(std::span<const uint8_t> bytes, bool compressed) {
    if (!compressed) {
        text = BytesToHex(bytes);
        return;
    }
    EkMemoryStream target;
    EkZLibStream compressor(target, EkZLibStream::Direction::Deflate);
    compressor.Write(bytes.data(), int64_t(bytes.size()));
    // Must come before GetBytes, or the end of the compressed data would be absent from the text.
    compressor.Finish();
    text = BytesToHex(target.GetBytes());
}

void EkXMLItem::SetBinaryValueFromStream(EkStream& stream, bool compressed) {
    EkMemoryStream bytes;
    // Takes the stream from its beginning, wherever its position was.
    stream.Seek(0);
    CopyStream(stream, bytes);
    SetBinaryValue(bytes.GetBytes(), compressed);
}

void EkXMLItem::GetBinaryValue(EkMemoryStream& target, bool compressed, int64_t limit) const {
    const std::vector<uint8_t> bytes = BytesFromHex(text);
    const int64_t start = target.GetPosition();
    if (compressed) {
        EkMemoryStream source{std::span(bytes)};
        EkZLibStream inflated(source, EkZLibStream::Direction::Inflate);
        uint8_t part[16384];
        for (int64_t count; (count = inflated.Read(part, sizeof part)) > 0;) {
            // Tested before the part is written, so target never receives more than limit bytes
            // from a compressed value.
            if (inflated.GetPosition() > limit) EkMLParser::Fail();
            target.Write(part, count);
        }
    } else
        target.Write(bytes.data(), int64_t(bytes.size()));
    // Goes back to where the value begins, so that the caller can read it at once, as GetXMLValue
    // does.
    target.Seek(start);
}

void EkXMLItem::GetBinaryValueInto(std::span<uint8_t> buffer, bool compressed) const {
    if (!compressed) {
        // Decodes no more digits than buffer has room for: 4 bytes take the first 8. A shorter
        // text leaves the rest of buffer as it was, whereas a compressed value below has to fill
        // it or throws.
        const std::vector<uint8_t> bytes = BytesFromHex(text.View().substr(0, 2 * buffer.size()));
        std::copy(bytes.begin(), bytes.end(), buffer.begin());
        return;
    }
    const std::vector<uint8_t> bytes = BytesFromHex(text);
    EkMemoryStream source{std::span(bytes)};
    EkZLibStream inflated(source, EkZLibStream::Direction::Inflate);
    if (inflated.Read(buffer.data(), int64_t(buffer.size())) < int64_t(buffer.size()))
        throw EkException(Translate(u"Value doesn't have correct format."));
}

void EkXMLItem::SetXMLValue(const EkXMLItem& document, bool compressed) {
    EkMemoryStream bytes;
    document.Write(bytes);
    SetBinaryValue(bytes.GetBytes(), compressed);
}

bool EkXMLItem::GetXMLValue(EkXMLItem& document, bool compressed, const EkXMLLimits& limits) const {
    EkMemoryStream bytes;
    GetBinaryValue(bytes, compressed, limits.bytes);
    return document.Load(bytes, limits);
}
