/*
 * Exercises the preset manager and its store on real files: stepping through folders, saving from
 * two processes, a damaged store, a file waiting to be merged, finding elements again and mixing.
 * The fixture gives each test a manager whose owner keeps a single word, and deletes the store
 * afterwards so that no test sees the presets of another. Tests fill the file whole with Write or
 * preset by preset with Save, which goes through the store's Edit, and read the outcome mostly
 * from the owner's word or from Names.
 */
#include "presets/EkPresetManager.h"

#include "foundation/EkException.h"
#include "io/EkFile.h"
#include "presets/PresetElements.h"
#include "support/Folders.h"

#include <gtest/gtest.h>

#include <sys/wait.h>

namespace {

// Keeps one word, and refuses "broken".
struct Word : PresetOwner, EkEventTarget {
    void SavePreset(EkXMLItem& preset) override { preset.SetAttribute(u"word", word); }
    // Throws before anything is assigned, so a refused preset leaves the word and the count as
    // they were.
    void LoadPreset(EkXMLItem& preset) override {
        if (preset.GetRequiredAttribute(u"word") == u"broken") throw EkException(u"broken");
        word = preset.GetRequiredAttribute(u"word");
        ++loaded;
    }
    EkString word;
    int loaded = 0;
};

struct Presets : testing::Test {
    Presets() { EkFile::CreatePath(EkFile::GetDirectoryPart(manager.store.GetPath())); }
    ~Presets() override { Drop(manager.store.GetPath()); }
    // Saving over an unreadable store leaves a second file beside it, which has to go too.
    static void Drop(const EkString& path) {
        for (const EkString& file : {path, path + u".damaged"})
            if (EkFile::Exists(file)) EkFile::Delete(file);
    }

    void Write(std::string_view document) {
        EkXMLItem store;
        store.LoadFromText(document);
        store.SaveToFile(manager.store.GetPath());
    }
    void Save(const EkString& name) {
        manager.store.Edit([&](EkXMLItem& root) {
            root.AppendSubItem(u"preset").SetAttribute(u"name", name);
            return true;
        });
    }
    // Reads the store afresh, so presets that Read itself brings in are included. A space follows
    // each name, also the last.
    std::string Names() {
        std::string names;
        const EkXMLItem store = manager.store.Read();
        for (const EkXMLItem* const preset : CollectPresetElements(store))
            names += preset->GetAttributeOrDefault(u"name").ToUTF8() + " ";
        return names;
    }

    Word owner;
    EkPresetManager manager{owner, u"Word"};
};

} // namespace

// A folder's own presets come before those of its subfolders, wherever they stand in the document,
// which gives a, b, c, d, e. From a, six steps lead to b, c, d and e, then wrap around to a and b.
TEST_F(Presets, AreSteppedThroughFolderByFolder) {
    Write("<x><preset name=\"a\" word=\"a\"/>"
          "<Directory Name=\"F\"><Directory><preset name=\"d\" word=\"d\"/></Directory>"
          "<preset name=\"c\" word=\"c\"/></Directory>"
          "<preset name=\"b\" word=\"b\"/><Directory Name=\"H\"><preset name=\"e\" "
          "word=\"e\"/></Directory></x>");
    std::string heard;
    for (int i = 0; i < 6; ++i) {
        manager.Step(1);
        heard += owner.word.ToUTF8();
    }
    EXPECT_EQ(heard, "bcdeab");

    // One that cannot be read doesn't hold up the others.
    manager.store.Edit([](EkXMLItem& root) {
        // Packing moves the content of the presets into their text, so replacing the text of c
        // leaves it named and in place but unreadable.
        CompressPresets(root);
        for (EkXMLItem* const preset : CollectPresetElements(root))
            if (preset->GetAttributeOrDefault(u"name") == u"c") preset->SetText(u"1234");
        return true;
    });
    EXPECT_THROW(manager.LoadPresetByOffset(1), EkException);
    EXPECT_EQ(owner.word, u"b");
    manager.Step(1);
    EXPECT_EQ(owner.word, u"d");

    // One step back from -1 is -2, which wraps to -2 + 5 = 3, the index of d.
    manager.SetPresetIndex(-1);
    manager.Step(-1);
    EXPECT_EQ(owner.word, u"d"); // the last but one
}

TEST_F(Presets, OfSeveralProcessesAddUp) {
    for (int i = 0; i < 50; ++i) Save(u"old" + EkString::FromInteger(i));
    const auto save = [&](const EkString& prefix) {
        for (int i = 0; i < 100; ++i) Save(prefix + EkString::FromInteger(i));
        return 0;
    };
    const pid_t child = fork();
    // _exit skips the destructors. Otherwise the child would delete the store that the parent is
    // still filling.
    if (child == 0) _exit(save(u"a"));
    save(u"b");
    // The child must be done before counting: 50 + 100 + 100 presets are there only if neither
    // process overwrote a save of the other.
    waitpid(child, nullptr, 0);
    EXPECT_EQ(manager.GetPresetCount(), 250);
}

TEST_F(Presets, AreKeptWhenTheStoreIsDamaged) {
    Save(u"a");
    const std::string whole = ReadFile(manager.store.GetPath().ToUTF8()),
                      half = whole.substr(0, whole.size() / 2);
    // Cut off in the middle, the document can't be parsed. Loading reports that, while saving
    // begins a new store and keeps the old bytes beside it.
    WriteFile(manager.store.GetPath().ToUTF8(), half);
    EXPECT_THROW(manager.LoadPresetByIndex(0), EkException);
    Save(u"b");
    EXPECT_EQ(Names(), "b ");
    EXPECT_EQ(ReadFile((manager.store.GetPath() + u".damaged").ToUTF8()), half);
}

TEST_F(Presets, ThatWaitBesideTheFolderComeInOnce) {
    // The waiting file lies one folder above the store's own, hence the directory part taken
    // twice.
    const EkString path = manager.store.GetPath(),
                   pending = CombinePath(EkFile::GetDirectoryPart(EkFile::GetDirectoryPart(path)),
                                         u"Wordpresets.xml");
    const auto put = [&](const char* document) { WriteFile(pending.ToUTF8(), document); };
    put("<x><preset name=\"b\"/><preset name=\"C\"/><Directory Name=\"F\"><preset "
        "name=\"d\"/></Directory></x>");
    EXPECT_EQ(Names(), ""); // until there is a store
    EXPECT_TRUE(EkFile::Exists(pending));
    // With a store in place, reading merges the file: b is left out because B is there, so case
    // doesn't count, while C and the folder with d are added.
    Write("<x><preset name=\"A\"/><preset name=\"B\"/></x>");
    EXPECT_EQ(Names(), "A B C d ");
    EXPECT_FALSE(EkFile::Exists(pending));
    const EkXMLItem store = manager.store.Read();
    EXPECT_EQ(CollectPresetElements(store)[2]->GetAttributeOrDefault(u"ExchangeIndex"), u"0");

    // One without a name would be lost.
    put("<x><preset name=\"e\"/><preset/></x>");
    EXPECT_EQ(Names(), "A B C d ");
    EXPECT_TRUE(EkFile::Exists(pending));
    // Drop doesn't know this file, and it would come into the store of a later test.
    EkFile::Delete(pending);
}

TEST_F(Presets, AreFoundAgainInAChangedStore) {
    EkXMLItem before, now;
    before.LoadFromText(
        "<x><Directory Name=\"New\"/><Directory Name=\"New\"><preset v=\"1\"/><preset v=\"2\"/>"
        "<preset v=\"2\"/></Directory></x>");
    now.LoadFromText(
        "<x><preset v=\"3\"/><Directory Name=\"New\"/><Directory Name=\"Other\"/><Directory Name=\"New\">"
        "<preset v=\"2\"/><preset v=\"2\" ExchangeIndex=\"0\"/></Directory></x>");
    // A place is known by its content and its order among equals: the second v="2" is found as the
    // second one again, though its neighbours have changed and it has gained an ExchangeIndex.
    // v="1" is gone, so the result is null.
    const auto was = CollectPresetElements(before), is = CollectPresetElements(now);
    EXPECT_EQ(PresetPlace(*was[0]).Find(now), nullptr);
    EXPECT_EQ(PresetPlace(*was[2]).Find(now), is[2]);
    EXPECT_EQ(PresetPlace(*was[2]->GetParent()).Find(now), is[2]->GetParent());
    EXPECT_EQ(PresetPlace(before).Find(now), &now);
}

TEST_F(Presets, AreMixed) {
    const auto fill = [&](const char* folder, int count) {
        std::string document =
            "<x><preset name=\"z\" word=\"z\"/><Directory Name=\"" + std::string(folder) + "\">";
        for (int i = 0; i < count; ++i) document += "<preset name=\"a\" word=\"a\"/>";
        Write(document + "</Directory></x>");
        return manager.SmartRandom();
    };
    // A single preset in the folder is too few to mix. Twenty in "Randomizer Multi" give 20 * 20 =
    // 400. With neither folder the result is 2, as many as the whole store holds: z and one a.
    EXPECT_EQ(fill("Randomizer", 1), 0);
    EXPECT_EQ(fill("Randomizer", 3), 3);
    EXPECT_EQ(fill("Randomizer Multi", 20), 400);
    EXPECT_EQ(owner.word, u"a");
    EXPECT_EQ(fill("Other", 1), 2);
}
