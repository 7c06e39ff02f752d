/*
 * Sets a parameter to a wanted text by trying values and reading what the plug-in shows for each.
 * FindParameter gives the index or throws with up to twelve similar names; then up to three
 * passes, finer and finer, look for the nearest text. The parameter really moves during the search
 * and ends at the best value, or back at its old one with an exception.
 */
#include "Plugin.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <limits>
#include <optional>
#include <sstream>
#include <stdexcept>

namespace {

struct Number {
    double value;
    std::string rest; // a unit
};
std::optional<Number> ReadNumber(const std::string& text) {
    // from_chars takes a minus but no plus, so "+5 dB" is read from the 5 on: value 5, rest " dB".
    const char* const start = text.c_str() + (text.starts_with('+') ? 1 : 0);
    double value;
    const auto [end, error] = std::from_chars(start, text.c_str() + text.size(), value);
    if (error != std::errc()) return std::nullopt;
    return Number{value, end};
}

// How many words of the wanted name a parameter has.
int CountCommonWords(const std::string& name, const std::string& wanted) {
    std::istringstream words(wanted);
    int common = 0;
    for (std::string word; words >> word;) common += word != "-" && strcasestr(name.c_str(), word.c_str());
    return common;
}

int FindParameter(Plugin& plugin, const std::string& wanted) {
    std::vector<std::pair<int, std::string>> similar;
    for (int i = 0; i < plugin.GetParameterCount(); ++i) {
        const std::string name = plugin.GetParameterName(i);
        if (strcasecmp(name.c_str(), wanted.c_str()) == 0) return i;
        // Negative, so that the ascending sort puts names with more common words first; equal ones
        // keep the plug-in's order.
        similar.emplace_back(-CountCommonWords(name, wanted), name);
    }
    std::ranges::stable_sort(similar, {}, [](const auto& each) { return each.first; });
    similar.resize(std::min<size_t>(similar.size(), 12));
    std::string text = "there is no parameter \"" + wanted + "\". Similar ones are:";
    for (const auto& [score, name] : similar) text += "\n  " + name;
    throw std::runtime_error(text);
}

} // namespace

std::string SetParameterByName(Plugin& plugin, const std::string& name, const std::string& text) {
    const int index = FindParameter(plugin, name);
    const std::optional<Number> wanted = ReadNumber(text);
    double best = -1, nearest = std::numeric_limits<double>::infinity();
    // How far the shown text is from the wanted one; the format has no way from a text to a value.
    const auto distance = [&](double value) {
        plugin.SetParameter(index, value);
        const std::string shown = plugin.GetParameterText(index);
        // Below any real distance, so the same text wins over a near number and ends the passes.
        if (strcasecmp(shown.c_str(), text.c_str()) == 0) return -1.0;
        const std::optional<Number> number = ReadNumber(shown);
        // A wanted "4:1" would read as 4 with the rest ":1"; digits in the rest demand the exact
        // text.
        const bool isReadable =
            number && wanted && wanted->rest.find_first_of("0123456789.,") == std::string::npos;
        return isReadable ? std::abs(number->value - wanted->value) : std::numeric_limits<double>::infinity();
    };
    const double before = plugin.GetParameter(index);
    double from = 0, step = 1.0 / 500;
    for (int pass = 0; pass < 3 && nearest >= 0; ++pass) {
        for (int i = 0; i <= 500; ++i) {
            const double value = from + i * step;
            if (value < 0 || value > 1) continue;
            const double away = distance(value);
            if (away < nearest) {
                nearest = away;
                best = value;
            }
        }
        // Now from one step below the best value to one above: 0.4 gives 0.398 to 0.402 in steps
        // of 0.000008. With nothing found, best is -1 and the later passes skip all their values
        // as negative.
        from = best - step;
        step /= 250;
    }
    plugin.SetParameter(index, best < 0 ? before : best);
    if (best < 0) throw std::runtime_error("\"" + name + "\" never shows \"" + text + "\"");
    return plugin.GetParameterText(index);
}
