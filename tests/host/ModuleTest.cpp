/*
 * Treats the built module as its hosts and the system see it: which names it exports, what stays
 * in the process after it has gone, and whether it survives an exit or an unload with instances
 * alive. Cases that end the process run in a child, whose exit code tells the step that failed.
 * The rest covers its services, the bundle of resources written by the build, and the help texts.
 */
#include "BuiltModule.h"
#include "Plugin.h"
#include "host/EkDynamicLibrary.h"
#include "io/EkFile.h"
#include "io/EkMemoryStream.h"
#include "io/EkXMLItem.h"
#include "support/Becomes.h"
#include "support/Folders.h"
#include "support/Texts.h"

#include <gtest/gtest.h>

#include <dlfcn.h>
#include <malloc.h>

#include <algorithm>
#include <array>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <set>
#include <thread>
#include <unistd.h>

namespace {

// Linux keeps one entry per thread in this folder.
long CountThreads() {
    const std::filesystem::directory_iterator threads("/proc/self/task");
    return std::distance(begin(threads), end(threads));
}

// Files and stacks, without the heap, which may grow.
std::multiset<std::string> ReadMappings() {
    // A file is usually mapped in several pieces, so names repeat and their number counts too.
    // Cutting each line at the first slash drops the address range, which may differ from one load
    // to the next, and skips lines without a path.
    std::multiset<std::string> names;
    std::ifstream maps("/proc/self/maps");
    for (std::string line; std::getline(maps, line);)
        if (const size_t name = line.find('/'); name != line.npos) names.insert(line.substr(name));
    return names;
}

// The highest sample that comes out of a steady 0.5.
float Play(Plugin& plugin) {
    // Input and output are the same arrays, so the plug-in works in place. Only the left channel
    // is judged.
    std::array<float, 64> left, right;
    const float* const inputs[] = {left.data(), right.data()};
    float* const outputs[] = {left.data(), right.data()};
    left.fill(0.5f);
    right.fill(0.5f);
    plugin.Process(inputs, outputs, int(left.size()));
    return *std::max_element(left.begin(), left.end());
}

// Reads until the command closes its output, then checks its exit code. For a pipeline the shell
// reports that of the last command.
std::string ReadOutput(const std::string& command) {
    std::string output;
    FILE* const pipe = popen(command.c_str(), "r");
    for (int character; (character = fgetc(pipe)) != EOF;) output += char(character);
    EXPECT_EQ(pclose(pipe), 0) << command;
    return output;
}

} // namespace

// Hosts have hundreds of plug-ins in one process: any other name could meet theirs.
TEST(Module, ShowsOnlyItsEntries) {
    // The quotes keep the space in the module's path together. Each line end becomes a space, also
    // the last, hence the one at the end of the expected text.
    EXPECT_EQ(
        ReadOutput("nm -D --defined-only --format=just-symbols '" + builtModule + "' | sort | tr '\\n' ' '"),
        "EkDynamicsAudioEffectPluginInterface EkLibraryDLLInitialize EkLimiterAudioEffectPluginInterface "
        "ExitDll GetPluginFactory InitDll ModuleEntry ModuleExit VSTPluginMain main ");
}

TEST(Module, LeavesNothingBehind) {
    long threads = 0;
    std::multiset<std::string> mappings;
    size_t heap = 0;
    for (int i = 0; i < 1000; ++i) {
        {
            // Even rounds load VST3 and odd ones VST2. The instance goes at the end of the inner
            // block, before anything is measured.
            const auto plugin = (i % 2 ? LoadVst2 : LoadVst3)(builtModule);
            plugin->Start(48000, 64);
            Play(*plugin);
        }
        // After round 1 both formats have come and gone once, so what a first load leaves in the
        // process is part of the measure.
        if (i == 1) { // what the system's own libraries keep is there now
            threads = CountThreads();
            heap = mallinfo2().uordblks;
            mappings = ReadMappings();
        }
    }
    // The system lists a thread for a moment longer than anybody can wait for it.
    EXPECT_TRUE(Becomes([&] { return CountThreads() <= threads; }, [] {}));
    EXPECT_EQ(ReadMappings(), mappings);
    // The measure itself must not contain the module, or a library that never unloads would pass
    // the comparison above.
    for (const std::string& name : mappings) EXPECT_EQ(name.find("Harvonel"), name.npos) << name;
    // 998 rounds follow the measure, so a leak of little more than 100 bytes per round exceeds
    // this limit.
    EXPECT_LT(mallinfo2().uordblks, heap + 100'000);
}

TEST(Module, InstancesOfBothFormatsLiveAlone) {
    // Both orders are tried, as either format might lean on something that the other one has set
    // up or takes away with it.
    for (const bool endVst2First : {true, false}) {
        auto vst2 = LoadVst2(builtModule), vst3 = LoadVst3(builtModule);
        for (const auto& plugin : {vst2.get(), vst3.get()}) {
            plugin->Start(48000, 64);
            for (int block = 0; block < 100; ++block) Play(*plugin);
        }
        (endVst2First ? vst2 : vst3).reset();
        // The survivor, of the format that was not reset. It must still let the steady 0.5 through
        // and take its own state.
        Plugin& left = endVst2First ? *vst3 : *vst2;
        EXPECT_GT(Play(left), 0.4f);
        EXPECT_TRUE(left.LoadState(left.SaveState()));
    }
}

// Hosts call `exit` with instances alive and their audio threads at work.
TEST(Module, ProcessEndsWhileSoundRuns) {
    // The child starts the test program afresh instead of going on from a fork, so it does not
    // inherit a copy of a process whose other threads are gone.
    testing::FLAGS_gtest_death_test_style = "threadsafe";
    const auto playAndExit = [] {
        // Released on purpose: nobody destroys the instance, so it is alive when the process
        // exits.
        Plugin& plugin = *LoadVst2(builtModule).release();
        const std::vector<uint8_t> state = plugin.SaveState();
        EkMemoryStream stream{std::span(state)};
        EkXMLItem settings;
        settings.LoadCompressedOrPlain(stream);
        std::string text = settings.WriteToText();
        const std::string_view off = "LinearPhaseCrossover=\"0\""; // it uses what all instances share
        const size_t place = text.find(off);
        // The text found ends with the digit and a quote, so its size less 2 is the digit: of 24
        // characters, number 22 counted from 0.
        text[place + off.size() - 2] = '1';
        if (!plugin.LoadState({text.begin(), text.end()})) _exit(2);
        plugin.Start(48000, 64);
        // A latency other than 0 shows that the switch has taken effect. Without it the test would
        // pass without touching what is shared.
        if (plugin.GetLatency() == 0) _exit(3);
        std::thread([&] {
            for (;;) Play(plugin);
        }).detach();
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        // Unlike _exit, this runs exit handlers and static destructors, while the detached thread
        // is still inside of Process.
        exit(0);
    };
    // How far the thread has got at the exit differs from run to run, so one pass would say
    // little.
    for (int i = 0; i < 15; ++i) EXPECT_EXIT(playAndExit(), testing::ExitedWithCode(0), "");
}

// Scanners do.
TEST(Module, UnloadsWithAnInstanceAlive) {
    testing::FLAGS_gtest_death_test_style = "threadsafe";
    const auto abandon = [] {
        void* const library = dlopen(builtModule.c_str(), RTLD_NOW);
        const auto create = reinterpret_cast<void* (*)(void*)>(dlsym(library, "VSTPluginMain"));
        // The plus turns the lambda into a plain function pointer, which can be cast to what the
        // entry takes. It gives the same answer to every request.
        const auto answer = +[](void*, int32_t, int32_t, intptr_t, void*, float) -> intptr_t { return 2400; };
        if (!create(reinterpret_cast<void*>(answer))) _exit(2);
        dlclose(library);
        // RTLD_NOLOAD loads nothing and finds only what is still loaded. A null result shows that
        // dlclose has really removed the module.
        if (dlopen(builtModule.c_str(), RTLD_NOW | RTLD_NOLOAD)) _exit(3);
        // A thread left behind in the removed code would crash the child in this time.
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        std::filesystem::remove_all(std::getenv("HOME")); // of this process alone
        _exit(0);                                         // nobody frees the instance
    };
    EXPECT_EXIT(abandon(), testing::ExitedWithCode(0), "");
}

// As another module of the maker does it.
TEST(Module, AnswersServices) {
    EkDynamicLibrary library(EkString::FromUTF8(builtModule));
    EkServiceArguments arguments;
    // The handle in library keeps the module loaded while the plug-in of the first round comes and
    // goes, so the second round asks a module that has already lost its last instance.
    for (int round = 0; round < 2; ++round) {
        EXPECT_EQ(library.CallService(u"EKWINDOWSCREATESTYLE", arguments), 0);
        EXPECT_EQ(library.CallService(u"Anything", arguments), -1);
        LoadVst2(builtModule); // the last plug-in has gone, and the module still answers
    }
    // In a loaded library an unknown name is just null. Once the library is freed, even a name
    // that exists throws.
    EXPECT_EQ(library.GetFunction("nothing"), nullptr);
    library.Free();
    EXPECT_THROW(library.GetFunction("main"), EkException);
    EXPECT_THROW(library.CallService(u"Anything", arguments), EkException);
    EXPECT_THROW(EkDynamicLibrary(u"/nowhere.so"), EkException);
    // A library that is no module of the maker.
    EXPECT_THROW(EkDynamicLibrary(u"libm.so.6").CallService(u"Anything", arguments), EkException);
}

TEST(Module, BuildWritesResourcesThatOthersFind) {
    TemporaryFolder folder;
    const std::string bundle = (folder.path() / "bundle.ekrf").string();
    const std::string manifest = (folder.path() / "bundle.xml").string();
    WriteFile(folder.path() / "a.tga", "first");
    // The length is given because the text contains a zero byte, at which a plain literal would
    // end.
    WriteFile(folder.path() / "b.tga", std::string("sec\0nd", 6));
    WriteFile(folder.path() / "c.tga", "the third one");
    WriteFile(manifest, "<solution><resources><resource id=\"logo\" file=\"a.tga\"/>"
                        "<resourceEq id=\"peak\" file=\"b.tga\"/><xresource id=\"style\"/>"
                        "<resource id=\"last\" file=\"c.tga\"/></resources></solution>");
    ReadOutput(BUILD_FOLDER "/write_bundle " + manifest + " " + bundle);
    // A reader in another language checks the layout independently: three little-endian 32-bit
    // numbers, the manifest, then the data. Offsets count from the end of the manifest. The first
    // line printed has the leading number and the bytes left over, both 0. The xresource entry
    // names no file and is passed over.
    WriteFile(folder.path() / "read.py", R"(
import struct, sys, xml.etree.ElementTree as tree
data = open(sys.argv[1], "rb").read()
zero, manifest, size = struct.unpack("<III", data[:12])
print(zero, len(data) - 12 - manifest - size)
for each in tree.fromstring(data[12:12 + manifest]).find("resources"):
    if each.tag.startswith("resource"):
        start = 12 + manifest + int(each.get("offset"))
        print(each.tag, each.get("id"), data[start:start + int(each.get("size"))])
)");
    EXPECT_EQ(ReadOutput("python3 " + (folder.path() / "read.py").string() + " " + bundle),
              "0 0\nresource logo b'first'\nresourceEq peak b'sec\\x00nd'\nresource last b'the third one'\n");
}

TEST(Module, FindsHelpTexts) {
    const EkModule here;
    const EkPluginSurroundings around = here.GetSurroundings();
    const std::filesystem::path folder = EkFile::ToNative(around.documentationFolder);
    // Only the parent has to exist beforehand. The folder itself is made by the next line.
    EXPECT_TRUE(std::filesystem::is_directory(folder.parent_path()));
    std::filesystem::create_directories(folder);
    // 12 bytes with the zero in the middle. On loading, the two bytes of the accented letter
    // become one character and the zero becomes a line break.
    WriteFile(folder / "Brantel.txt", std::string("r\xC3\xA9glage\0fin", 12));
    EXPECT_EQ(around.LoadDocumentation(u"Brantel"), u"r\u00E9glage\nfin");
    // A missing text is empty and no error, also where the surroundings were never filled in.
    EXPECT_EQ(around.LoadDocumentation(u"Missing"), u"");
    EXPECT_EQ(EkPluginSurroundings().LoadDocumentation(u"Brantel"), u"");
}
