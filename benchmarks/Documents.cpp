/*
 * Builds two large XML documents in memory and times how long each takes to parse from text. The
 * reference inflates a compressed copy of the same document, in pieces that are thrown away. Text
 * and compressed copy are made once beforehand, so writing them is not in the figures.
 */
#include "Benchmark.h"
#include "io/EkMemoryStream.h"
#include "io/EkXMLItem.h"
#include "io/EkZLibStream.h"

#include <random>
#include <string>

namespace {

// Reading a document against inflating the same text, which is what reading a compressed one costs anyway.
void CompareWithInflating(const char* what, double most, const EkXMLItem& document) {
    EkMemoryStream compressed;
    document.SaveCompressed(compressed);
    const std::string text = document.WriteToText(EkXMLLayout::Compact);
    const auto parse = [&] {
        EkXMLItem read;
        read.LoadFromText(text);
    };
    const auto inflate = [&] {
        // Each run reads the stream to its end, so the next has to start from the front again.
        compressed.Seek(0);
        EkZLibStream inflated(compressed, EkZLibStream::Direction::Inflate);
        char part[16384];
        while (inflated.Read(part, sizeof part) > 0) {
        }
    };
    Compare(what, most, parse, inflate);
}

const Benchmark attributes("io.ParseAttributes", [] {
    EkXMLItem document(u"settings");
    for (int i = 0; i < 8000; ++i) {
        EkXMLItem& item = document.AppendSubItem(u"parameter");
        // 8,000 items of 30 attributes make the 240,000, with values from 0 to 9.999.
        for (int j = 0; j < 30; ++j)
            item.SetAttributeReal(u"attribute" + EkString::FromInteger(j),
                                  (i * 31 + j * 7919) % 10000 * 0.001);
    }
    CompareWithInflating("240,000 attributes, inflating", 5, document);
});

const Benchmark presets("io.ParsePresets", [] {
    EkXMLItem document(u"presets");
    std::mt19937 random(1);
    // 1,000 presets of 5,000 random bytes carry 5 MB, before they are written as text.
    std::vector<uint8_t> bytes(5000);
    for (int i = 0; i < 1000; ++i) {
        for (uint8_t& byte : bytes) byte = uint8_t(random());
        document.AppendSubItem(u"preset").SetBinaryValue(bytes, false);
    }
    CompareWithInflating("1,000 presets, inflating", 1, document);
});

} // namespace
