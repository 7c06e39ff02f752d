/*
 * Checks every #include in the .h and .cpp files below src/ against the dependencies that
 * CMakeLists.txt permits. The table of rooms is read once, before any test runs, and Fault judges
 * a single include against it, answering with a message or an empty text. One test walks the
 * source tree with Fault; the other feeds it invented includes to prove that it can object at all.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <set>
#include <sstream>
#include <string>

namespace {

using Rooms = std::set<std::string>;

// Who may include whom, with all that a room uses through others, as the room(...) lines of CMakeLists.txt
// say.
std::map<std::string, Rooms> ReadRooms() {
    std::ifstream text(std::filesystem::path(PROJECT_FOLDER) / "CMakeLists.txt");
    std::map<std::string, Rooms> rooms;
    for (std::string line; std::getline(text, line);) {
        if (!line.starts_with("room(")) continue;
        std::istringstream words(line.substr(5, line.find(')') - 5));
        std::string room;
        words >> room;
        Rooms& uses = rooms[room];
        for (std::string used; words >> used;) {
            uses.insert(used);
            // Copies what the used room has gathered so far, so its own line must come earlier.
            // With room(a), room(b a) and room(c b), c gets b and a. rooms[used] may add an entry,
            // but a std::map does not move its elements, so uses stays valid.
            uses.insert(rooms[used].begin(), rooms[used].end());
        }
    }
    return rooms;
}

const std::map<std::string, Rooms> allowed = ReadRooms();

// Libraries of the system that only one place may see.
const std::map<std::string, std::string> libraries = {
    {"xcb/", "gui/x11/"},        {"xkbcommon/", "gui/x11/"}, {"X11/", "gui/x11/"},
    {"ft2build.h", "graphics/"}, {"png.h", "graphics/"},     {"FLAC/", "dsp/"},
    {"mpg123.h", "dsp/"},        {"fftw3.h", "dsp/"},        {"pluginterfaces/", "host/"},
};

std::string RoomOf(const std::string& path) { return path.substr(0, path.find('/')); }

// The first thing wrong with an include in a file below src/, or an empty text.
std::string Fault(const std::string& file, const std::string& included, bool ownHeader) {
    // Angle brackets are checked against the library list alone, so an unlisted header such as
    // <string> passes.
    if (!ownHeader) {
        for (const auto& [library, place] : libraries)
            if (included.starts_with(library) && !file.starts_with(place))
                return file + " includes <" + included + ">, which belongs to " + place;
        return {};
    }
    const std::string from = RoomOf(file), to = RoomOf(included);
    if (included.find('/') == std::string::npos) return file + " includes \"" + included + "\" not from src/";
    if (from == to || (allowed.contains(from) && allowed.at(from).contains(to))) return {};
    return file + " includes \"" + included + "\": " + from + " may not use " + to;
}

} // namespace

TEST(Layers, IncludesStayWithinTheTable) {
    const std::filesystem::path source = std::filesystem::path(PROJECT_FOLDER) / "src";
    const std::regex include(R"(^\s*#\s*include\s*([<"])([^">]+)[">])");
    int files = 0;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(source)) {
        if (!entry.is_regular_file()) continue;
        if (entry.path().extension() != ".h" && entry.path().extension() != ".cpp") continue;
        ++files;
        // Relative to src/, so that the path starts with the name of its room.
        const std::string file = std::filesystem::relative(entry.path(), source).string();
        std::ifstream text(entry.path());
        for (std::string line; std::getline(text, line);) {
            std::smatch match;
            if (std::regex_search(line, match, include)) {
                EXPECT_EQ(Fault(file, match[2], match[1] == "\""), "");
            }
        }
    }
    // A folder without sources would otherwise pass with nothing checked.
    EXPECT_GT(files, 0);
}

TEST(Layers, SeededFaultsAreSeen) {
    EXPECT_NE(Fault("dsp/Filter.cpp", "gui/EkControl.h", true), "");
    EXPECT_NE(Fault("gui/EkControl.cpp", "plugin/EkPlugin.h", true), "");
    EXPECT_NE(Fault("controls/EkButton.cpp", "plugin/EkPlugin.h", true), "");
    EXPECT_NE(Fault("editor/EkEditor.cpp", "xcb/xcb.h", false), "");
    EXPECT_EQ(Fault("gui/EkControl.cpp", "values/EkValue.h", true), "");
}
