/*
 * Builds resource files in memory and checks how EkResourceSet reads, writes and refuses them.
 * File joins three words (7, manifest length, data length), the manifest and the data, and offsets
 * in the manifest count from the start of that data. One test reads such a file, adds an entry and
 * passes the set through Save and Load; the others feed in entries outside the data and randomly
 * changed files, where EkException is the only accepted failure.
 */
#include "io/EkResourceSet.h"
#include "foundation/EkException.h"

#include <gtest/gtest.h>

#include <random>
#include <string>

namespace {

std::span<const uint8_t> Bytes(std::string_view text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

// Low byte first on every machine: Word(300) gives 2C 01 00 00.
std::string Word(size_t value) {
    std::string bytes;
    for (int i = 0; i < 4; ++i) bytes += char(value >> (8 * i));
    return bytes;
}

std::string File(const std::string& manifest, const std::string& data) {
    return Word(7) + Word(manifest.size()) + Word(data.size()) + manifest + data;
}

// resourceEq and RESOURCE count as resources, xresource does not. The places fit the data "..abc"
// + packed: logo takes bytes 2 to 4, packed bytes 5 to 16 of 17.
const std::string manifest =
    "<solution>\n<resources><xresource id=\"no\" filename=\"x\"/>"
    "<resourceEq id=\"logo\" offset=\"2\" size=\"3\"/>"
    "<RESOURCE id=\"packed\" offset=\"5\" size=\"12\" compressed=\"1\"/></resources></solution>";
const std::string packed("\x78\xDA\xAB\xA8\xA8\xA8\x00\x00\x04\xB4\x01\xE1", 12); // "xxxx"

} // namespace

TEST(EkResourceSet, ReadsAndWritesTheFormat) {
    const std::string file = File(manifest, "..abc" + packed);
    EkMemoryStream source{std::string_view(file)};
    EkResourceSet set;
    // The set points into the bytes of source, so source is declared first and outlives it.
    set.AttachMemory(source);
    ASSERT_EQ(set.GetResources().size(), 2u);
    EXPECT_FALSE(set.HasResource(u"no"));
    EXPECT_THROW(set.GetResource(u"no"), EkException);
    // Without a copy, and from the start each time.
    EXPECT_EQ(set.GetResource(u"LOGO").GetUncompressedStream().GetCurrentPointer(),
              source.GetBytes().data() + file.size() - packed.size() - 3);
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(set.GetResource(u"packed").GetStream().ReadAllAsText(false), u"xxxx");
    EXPECT_THROW(set.GetResource(u"packed").GetUncompressedStream(), EkException);

    EkXMLItem added(u"resource");
    added.SetAttribute(u"id", u"new");
    added.SetAttribute(u"hotx", u"3");
    set.Add(added, Bytes("12"));
    for (const auto form : {EkResourceSet::Manifest::Plain, EkResourceSet::Manifest::Compressed}) {
        EkMemoryStream saved;
        set.Save(saved, form);
        saved.Seek(0);
        EkResourceSet copy;
        copy.Load(saved);
        EXPECT_EQ(copy.GetResource(u"new").GetStream().ReadAllAsText(false), u"12");
        EXPECT_EQ(copy.GetResource(u"new").GetElement().GetAttributeOrDefault(u"hotx"), u"3");
        EXPECT_EQ(copy.GetResource(u"logo").GetStream().ReadAllAsText(false), u"abc");
        // Both forms are saved with a first byte of 0, while File starts with 7; Load takes
        // either.
        EXPECT_EQ(saved.GetBytes()[0], 0);
    }
}

TEST(EkResourceSet, RefusesEntriesOutsideTheData) {
    // The data has 5 bytes. In turn: one byte too long, empty but starting behind the end, a
    // negative offset, an end that would overflow int64_t when added up, and no size at all.
    for (const char* place :
         {"offset=\"0\" size=\"6\"", "offset=\"6\" size=\"0\"", "offset=\"-1\" size=\"1\"",
          "offset=\"4\" size=\"9223372036854775807\"", "offset=\"0\""}) {
        const std::string file =
            File(std::string("<a><resources><resource id=\"x\" ") + place + "/></resources></a>", "12345");
        EkMemoryStream source{std::string_view(file)};
        EkResourceSet set;
        EXPECT_THROW(set.Load(source), EkException) << place;
        EXPECT_TRUE(set.GetResources().empty());
        EXPECT_TRUE(set.GetManifest().GetItems().empty());
    }
}

TEST(EkResourceSet, SurvivesDamage) {
    const std::string whole = File(manifest, "..abc" + packed);
    // The fixed seed gives the same files in each run, so a failure can be repeated.
    std::mt19937 random(1);
    int loaded = 0;
    for (int i = 0; i < 10000; ++i) {
        // Every fourth file is first cut to a random length, which may be 0; the check for empty
        // below keeps the remainder from dividing by zero.
        std::string file = whole.substr(0, i % 4 ? whole.size() : random() % whole.size());
        for (size_t changes = random() % 4 + 1; changes > 0 && !file.empty(); --changes)
            file[random() % file.size()] = char(random());
        EkMemoryStream source{std::string_view(file)};
        EkResourceSet set;
        try {
            if (i % 2)
                set.Load(source);
            else
                set.AttachMemory(source);
            for (const auto& resource : set.GetResources()) resource->GetStream().ReadAllAsHex(false);
            ++loaded;
        } catch (const EkException&) {
        }
    }
    // Without this the test would also pass if every file were refused.
    EXPECT_GT(loaded, 100);
}
