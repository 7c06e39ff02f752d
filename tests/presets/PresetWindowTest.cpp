/*
 * Drives the preset window, its dialogs and the preset menu as a user would, with simulated mouse,
 * keys and time, and compares the outcome as strings. The fixture is also the owner of the
 * presets: saving and loading one only moves the number in value. A test starts from the same
 * small store, acts on whichever window is on top, then reads the rows shown, the names stored or
 * the number loaded. Open has to come before Rows, which looks into the window that Open
 * remembered.
 */
#include "presets/PresetWindow.h"

#include "controls/EkButton.h"
#include "controls/EkEdit.h"
#include "controls/files/EkFileDialog.h"
#include "io/EkFile.h"
#include "presets/EkPresetManager.h"
#include "support/Folders.h"
#include "support/StubWindowSystem.h"

#include <gtest/gtest.h>

namespace {

// Tries the parent itself, then its children depth first, and gives null if none has the id.
// Callers use the result at once, so the id has to exist.
EkControl* Find(EkControl& parent, std::u16string_view id) {
    if (parent.GetId() == id) return &parent;
    for (EkControl* const child : parent.GetChildren())
        if (EkControl* const found = Find(*child, id)) return found;
    return nullptr;
}

struct PresetWindowTest : testing::Test, PresetOwner {
    PresetWindowTest() {
        editor->minimalClientSize = {300, 200};
        editor->Show();
        // The four presets have the values 1 to 4 and the indices 0 to 3. One name looks like
        // markup but has to show as plain text, and two folders share a name, so only their
        // position tells them apart.
        EkXMLItem store;
        store.LoadFromText(
            "<x><preset name=\"a\" v=\"1\"/><preset name=\"&lt;b&gt;5 &amp; 6\" v=\"2\"/>"
            "<Directory Name=\"New folder \"/><Directory Name=\"New folder \"><preset name=\"c\" "
            "v=\"3\"/><preset name=\"d\" v=\"4\"/></Directory></x>");
        manager.store.Edit([&](EkXMLItem& root) {
            root.Copy(store);
            return true;
        });
    }
    ~PresetWindowTest() override { EkFile::Delete(manager.store.GetPath()); }
    static void TearDownTestSuite() { EkWindows::Get().Close(); }

    void SavePreset(EkXMLItem& preset) override { preset.SetAttributeInteger(u"v", value); }
    void LoadPreset(EkXMLItem& preset) override {
        value = int(TextToInteger(preset.GetRequiredAttribute(u"v")));
    }

    EkWindow& GetTop() { return *EkWindows::Get().GetWindows().back(); }
    void Open() {
        manager.ShowPresetWindow(*editor);
        window = &GetTop();
        user.Pass(150);
    }
    // The button is sought within the named part because tree and listbox both have a delete. The
    // press lands 4 pixels inside its corner.
    void Click(std::u16string_view parent, std::u16string_view id) {
        EkControl* const button = Find(*Find(GetTop(), parent), id);
        user.MoveTo(GetTop().position + button->windowPosition + EkPoint{4, 4});
        user.Press(WindowInput::Left);
        user.Release(WindowInput::Left);
        user.Pass(150);
        user.Pass(150);
    }
    // Works for lower-case letters only: the key code is that of the capital, so x gives 120 - 97
    // + 65 = 88. The final Return confirms the input.
    void Type(std::u16string_view text) {
        for (const char16_t letter : text) {
            user.KeyDown(uint32_t(letter - 'a' + 'A'));
            user.Type(letter);
            user.KeyUp(uint32_t(letter - 'a' + 'A'));
        }
        PressKey(EkKey::Return);
    }
    void PressKey(uint32_t key) {
        user.KeyDown(key);
        user.KeyUp(key);
        user.Pass(150);
        user.Pass(150);
    }
    void ChooseFile(const EkString& name) {
        dynamic_cast<EkFileDialog&>(GetTop()).SetFileName(name);
        EkControl* const ok = Find(GetTop(), u"ok");
        ok->OnClick.Post({ok});
        user.Pass(150);
        user.Pass(150);
    }
    // What the window shows of a folder, the selected row in brackets.
    std::string Rows() {
        EkListBox& list = dynamic_cast<EkListBox&>(*Find(*window, u"listbox"));
        std::string rows;
        for (int i = 0; i < list.GetItemCount(); ++i) {
            const std::string text = list.GetItemText(i).ToUTF8();
            rows += (i == list.GetCurrentItem() ? "[" + text + "]" : text) + " ";
        }
        return rows;
    }
    std::string Store() {
        std::string names;
        EkXMLItem store = manager.store.Read();
        for (EkTreeWalker walker(store); const EkXMLItem* const item = walker.Next();)
            names += item->GetAttributeOrDefault(u"name").ToUTF8() + ";";
        return names;
    }
    // Members are built in this order, so the stub system stands before the first window is made.
    StubWindowSystem& user = StubWindowSystem::Open();
    std::unique_ptr<EkWindow> editor = std::make_unique<EkWindow>(nullptr, EkString(), EkString(u"Editor"));
    // No stored preset has a 9, so a load can't go unnoticed.
    int value = 9;
    EkPresetManager manager{*this, u"Window"};
    EkWindow* window = nullptr;
};

} // namespace

TEST_F(PresetWindowTest, ShowsAndLoadsPresets) {
    Open();
    EXPECT_EQ(Rows(), "[a] <b>5 & 6 ");
    PressKey(EkKey::Down);
    PressKey(EkKey::Return);
    EXPECT_EQ(value, 2);
    EXPECT_EQ(manager.GetPresetIndex(), 1);
    // Two steps lead from index 1 to 3, which is d in the second folder, so the window has to open
    // on that folder.
    manager.Step(1);
    manager.Step(1);
    Open();
    EXPECT_EQ(Rows(), "c [d] ");
}

TEST_F(PresetWindowTest, ChangesTheStoreThatOthersChangeToo) {
    manager.SetPresetIndex(2);
    Open();
    manager.store.Edit([](EkXMLItem& root) {
        root.AppendSubItem(u"preset").SetAttribute(u"name", u"late");
        return true;
    });
    // The second of two folders with one name is the one that is selected.
    Click(u"tree", u"rename");
    // End moves behind the old name, which ends in a space; x then makes it "New folder x".
    user.KeyDown(EkKey::End);
    Type(u"x");
    EXPECT_EQ(Store(), "a;<b>5 & 6;New folder ;New folder x;c;d;late;");
    EXPECT_EQ(Rows(), "[c] d ");

    Click(u"tree", u"delete");
    PressKey(EkKey::Return);
    EXPECT_EQ(Store(), "a;<b>5 & 6;New folder ;late;");
    EXPECT_EQ(Rows(), "[a] <b>5 & 6 late ");

    // What is gone isn't replaced by something else.
    manager.store.Edit([](EkXMLItem& root) {
        CollectPresetElements(root)[0]->Delete();
        return true;
    });
    // The selected row still stands for the preset just removed. Deleting it must not hit the one
    // that moved up to index 0.
    Click(u"listbox", u"delete");
    PressKey(EkKey::Return);
    PressKey(EkKey::Return); // the message
    EXPECT_EQ(Rows(), "[<b>5 & 6] late ");
}

TEST_F(PresetWindowTest, AddsAndReplacesPresets) {
    Open();
    Click(u"listbox", u"add");
    PressKey(EkKey::Return);
    EXPECT_EQ(Store(), "a;<b>5 & 6;New folder ;New folder ;c;d;Preset 3;");
    // In the store the new preset stands behind c and d, yet its index follows those of the two
    // other presets outside the folders.
    EXPECT_EQ(manager.GetPresetIndex(), 2);
    EXPECT_FALSE(window->IsWindowVisible());

    manager.SetPresetIndex(0);
    value = 7;
    Open();
    Click(u"listbox", u"replace");
    PressKey(EkKey::Return);
    // Cleared so that the 7 can only come back from the store.
    value = 0;
    manager.LoadPresetByIndex(0);
    EXPECT_EQ(value, 7);
    EXPECT_EQ(Store().substr(0, 2), "a;");
}

TEST_F(PresetWindowTest, FoldersTravelAsFiles) {
    Open();
    Click(u"tree", u"export");
    ChooseFile(u"all");
    manager.SetPresetIndex(2); // in the second folder
    Open();
    Click(u"tree", u"import");
    ChooseFile(u"all.ekpresets");
    PressKey(EkKey::Return);
    // The import takes the place of the second folder's c and d. Those at the end belong to the
    // copy of that folder in the file.
    EXPECT_EQ(Store(), "a;<b>5 & 6;New folder ;New folder ;a;<b>5 & 6;New folder ;New folder ;c;d;");
    EXPECT_EQ(Rows(), "[a] <b>5 & 6 ");
    // Two presets outside and four imported ones make six, so this is index 5, the copied d.
    manager.LoadPresetByIndex(manager.GetPresetCount() - 1);
    EXPECT_EQ(value, 4);
}

TEST_F(PresetWindowTest, HasAMenuInFrontOfIt) {
    manager.ShowPresetMenu(*editor);
    user.Pass(150);
    PressKey(EkKey::Down);
    PressKey(EkKey::Return);
    EXPECT_EQ(value, 2);
    manager.ShowPresetMenu(*editor);
    user.Pass(150);
    for (int i = 0; i < 2; ++i) PressKey(EkKey::Down);
    PressKey(EkKey::Return); // "Add"
    // Typed text replaces the suggested name, which Return alone would accept.
    Type(u"new");
    EXPECT_EQ(Store(), "a;<b>5 & 6;New folder ;New folder ;c;d;new;");
}
