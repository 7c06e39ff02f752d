/*
 * Makes and removes temporary folders and moves whole files between disk and strings, with
 * failures thrown as exceptions, except while removing.
 */
#include "support/Folders.h"

#include <cstdlib>
#include <fstream>
#include <iterator>
#include <stdexcept>

TemporaryFolder::TemporaryFolder() {
    // mkdtemp writes the final name over the six X, so it needs a string that can be changed.
    std::string name = (std::filesystem::temp_directory_path() / "brantel-XXXXXX").string();
    if (!mkdtemp(name.data())) throw std::runtime_error("cannot make a temporary folder");
    folder = name;
}

TemporaryFolder::~TemporaryFolder() {
    std::error_code ignored;
    std::filesystem::remove_all(folder, ignored);
}

std::string ReadFile(const std::filesystem::path& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file) throw std::runtime_error("cannot read " + path.string());
    return {std::istreambuf_iterator<char>(file), {}};
}

void WriteFile(const std::filesystem::path& path, const std::string& contents) {
    std::ofstream file(path, std::ios::binary);
    file << contents;
    // Writing is buffered: a full disk may show only here. A file that did not open fails here
    // too.
    if (!file.flush()) throw std::runtime_error("cannot write " + path.string());
}
