/*
 * Checks that the plug-in depends on its surroundings where it should and nowhere else: a settings
 * file in the data folder changes new instances, while a foreign locale, an unusable home and a
 * full disk change nothing. Use takes one instance through setting, saving, restoring and playing,
 * and returns what came out, so that runs in good and bad surroundings can be compared.
 */
#include "BuiltModule.h"
#include "Loop.h"
#include "State.h"
#include "support/Folders.h"

#include <gtest/gtest.h>

#include <sys/resource.h>

#include <clocale>
#include <csignal>

namespace {

struct Outcome {
    std::string state, text;
    std::vector<float> sound;
};

// What a host gets from an instance that is set, played, saved and restored.
Outcome Use(decltype(&LoadVst2) load) {
    const auto first = load(builtModule), second = load(builtModule);
    SetParameterByName(*first, "Ceiling", "-1.5");
    second->LoadState(first->SaveState());
    second->Start(48000, 512);
    // Made by the first call only, so every later run hears the same input.
    static const Sound music = MakeSwells(48000, 2);
    Loop loop(*second, music, 512);
    loop.Play(50);
    return {GetDocument(*second), second->GetParameterText(14), loop.GetBlock()[0]};
}

} // namespace

TEST(Surroundings, NewInstancesStartAsTheUserWants) {
    const TemporaryFolder folder;
    setenv("XDG_DATA_HOME", folder.path().c_str(), 1);
    const auto settings = folder.path() / "Harvonel" / "Harvonel Brantel";
    std::filesystem::create_directories(settings);
    WriteFile(settings / "GlobalConfiguration.xml", "<Configuration DefaultBandCount='5'/>");
    for (const auto load : {LoadVst2, LoadVst3})
        EXPECT_NE(GetDocument(*load(builtModule)).find("BandCount=\"5\""), std::string::npos);
}

TEST(Surroundings, MayBeAgainstIt) {
    const TemporaryFolder folder;
    const std::string locale = "de_DE.UTF-8", file = folder.path() / "file";
    // Has to run before the surroundings change, as these are what the later outcomes are measured
    // by.
    const Outcome expected[] = {Use(LoadVst2), Use(LoadVst3)};
    EXPECT_EQ(atof(expected[0].text.c_str()), -1.5);

    // A host that writes decimal commas, a home that is no folder, and a disk that is full.
    ASSERT_EQ(std::system(("localedef -i de_DE -f UTF-8 " + (folder.path() / locale).string()).c_str()), 0);
    setenv("LOCPATH", folder.path().c_str(), 1);
    ASSERT_TRUE(std::setlocale(LC_ALL, locale.c_str()));
    WriteFile(file, "");
    for (const char* name : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME"})
        setenv(name, (file + "/home").c_str(), 1);
    // A write beyond the size limit raises this signal, which would end the process. Ignored, it
    // lets the write fail with an error instead.
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    // Only the soft limit becomes zero; the hard one stays, so that the old limit can be set again
    // below.
    const rlimit full{0, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    const Outcome outcome[] = {Use(LoadVst2), Use(LoadVst3)};
    setrlimit(RLIMIT_FSIZE, &before);
    std::setlocale(LC_ALL, "C");

    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(outcome[i].state, expected[i].state);
        EXPECT_EQ(outcome[i].text, expected[i].text);
        EXPECT_EQ(outcome[i].sound, expected[i].sound);
    }
}
