#include "Benchmark.h"
#include "io/EkMemoryStream.h"
#include "io/EkXMLItem.h"
#include "io/EkZLibStream.h"

#include <random>
#include <string>

namespace {

// Reading a document against inflating the same text, which is what reading a compressed one costs anyway.
Benchmark::Pair ParseAgainstInflate(const EkXMLItem& document) {
    EkMemoryStream compressed;
    document.SaveCompressed(compressed);
    return {[text = document.WriteToText(EkXMLLayout::Compact)] {
                EkXMLItem read;
                read.LoadFromText(text);
                Use(read);
            },
            [compressed]() mutable {
                compressed.Seek(0);
                EkZLibStream inflated(compressed, EkZLibStream::Direction::Inflate);
                char part[16384];
                while (inflated.Read(part, sizeof part) > 0) Use(part);
            }};
}

const Benchmark attributes("io.parse 240,000 attributes", "inflating the same text", 5, [] {
    EkXMLItem document(u"settings");
    for (int i = 0; i < 8000; ++i) {
        EkXMLItem& item = document.AppendSubItem(u"parameter");
        for (int j = 0; j < 30; ++j)
            item.SetAttributeReal(u"attribute" + EkString::FromInteger(j),
                                  (i * 31 + j * 7919) % 10000 * 0.001);
    }
    return ParseAgainstInflate(document);
});

const Benchmark presets("io.parse 1,000 presets", "inflating the same text", 1, [] {
    EkXMLItem document(u"presets");
    std::mt19937 random(1);
    std::vector<uint8_t> bytes(5000);
    for (int i = 0; i < 1000; ++i) {
        for (uint8_t& byte : bytes) byte = uint8_t(random());
        document.AppendSubItem(u"preset").SetBinaryValue(bytes, false);
    }
    return ParseAgainstInflate(document);
});

} // namespace
