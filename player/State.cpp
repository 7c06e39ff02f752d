/*
 * Edits a plug-in's state as text: GetDocument unpacks the saved state, SetAttribute changes the
 * string, and Load hands it back uncompressed. Both setters read the state afresh and throw when
 * the plug-in refuses the result, so no document is kept between calls.
 */
#include "State.h"

#include <zlib.h>

#include <stdexcept>

std::string GetDocument(Plugin& plugin) {
    const std::vector<uint8_t> state = plugin.SaveState();
    std::string document(64 << 10, 0);
    // uncompress reports a buffer that is too small, so 64 KiB, 256 KiB, 1 MiB and so on are
    // tried. It overwrites size, which is therefore set anew.
    for (;; document.resize(document.size() * 4)) {
        uLongf size = document.size();
        const int result =
            uncompress(reinterpret_cast<Bytef*>(document.data()), &size, state.data(), state.size());
        if (result == Z_BUF_ERROR) continue;
        if (result != Z_OK) throw std::runtime_error("the state is not compressed");
        document.resize(size);
        return document;
    }
}

bool LoadDocument(Plugin& plugin, const std::string& document) {
    return plugin.LoadState({document.begin(), document.end()});
}

namespace {

void SetAttribute(std::string& document, const std::string& name, const std::string& value) {
    const size_t root = document.find("<settings"), end = document.find('>', root);
    // The leading space keeps a name from matching the end of a longer one. A hit past the root's
    // '>' belongs to another element and counts as absent.
    const size_t place = document.find(" " + name + "=\"", root);
    if (place > end) {
        document.insert(end, " " + name + "=\"" + value + "\"");
    } else {
        const size_t first = place + name.size() + 3;
        document.replace(first, document.find('"', first) - first, value);
    }
}

void Load(Plugin& plugin, const std::string& document) {
    if (!LoadDocument(plugin, document)) throw std::runtime_error("the plug-in refuses its own state");
}

} // namespace

void SetSetting(Plugin& plugin, const std::string& name, const std::string& value) {
    std::string document = GetDocument(plugin);
    SetAttribute(document, name, value);
    Load(plugin, document);
}

void SetBandCount(Plugin& plugin, int count) {
    std::string document = GetDocument(plugin);
    SetAttribute(document, "BandCount", std::to_string(count));
    // Five limits separate six bands, so count must not exceed 6.
    const std::string limits[] = {"2", "2.5", "3", "3.5", "4"}; // decades of Hz
    for (int i = 0; i < count - 1; ++i) SetAttribute(document, "Limit" + std::to_string(i), limits[i]);
    const size_t first = document.find("<band0"), end = document.find("</band0>");
    const std::string band = document.substr(first + 6, end - first - 6);
    for (int i = 1; i < count; ++i) {
        const std::string name = "band" + std::to_string(i);
        // A band found only after the first <Preset counts as absent, and a copy goes in before
        // band0.
        if (document.find("<" + name) > document.find("<Preset"))
            document.insert(first, "<" + name + band + "</" + name + ">");
    }
    Load(plugin, document);
}
