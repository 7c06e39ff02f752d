#include "Plugin.h"

#include <strings.h>

#include <charconv>
#include <cmath>
#include <limits>
#include <optional>
#include <stdexcept>

namespace {

std::optional<double> Number(const std::string& text) {
    const char* start = text.c_str() + (text.starts_with('+') ? 1 : 0);
    double value;
    if (std::from_chars(start, text.c_str() + text.size(), value).ec != std::errc()) return std::nullopt;
    return value;
}

int FindParameter(Plugin& plugin, const std::string& name) {
    for (int i = 0; i < plugin.GetParameterCount(); ++i)
        if (strcasecmp(plugin.GetParameterName(i).c_str(), name.c_str()) == 0) return i;
    std::string known;
    for (int i = 0; i < std::min(plugin.GetParameterCount(), 40); ++i)
        known += "\n  " + plugin.GetParameterName(i);
    throw std::runtime_error("there is no parameter \"" + name + "\". The first ones are:" + known);
}

} // namespace

void SetParameterByName(Plugin& plugin, const std::string& name, const std::string& text) {
    const int index = FindParameter(plugin, name);
    const std::optional<double> wanted = Number(text);
    double best = -1, nearest = std::numeric_limits<double>::infinity();
    // How far the shown text is from the wanted one; the format has no way from a text to a value.
    const auto distance = [&](double value) {
        plugin.SetParameter(index, value);
        const std::string shown = plugin.GetParameterText(index);
        if (strcasecmp(shown.c_str(), text.c_str()) == 0) return -1.0;
        const std::optional<double> number = Number(shown);
        return wanted && number ? std::abs(*number - *wanted) : std::numeric_limits<double>::infinity();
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
        from = best - step;
        step /= 250;
    }
    plugin.SetParameter(index, best < 0 ? before : best);
    if (best < 0) throw std::runtime_error("\"" + name + "\" never shows \"" + text + "\"");
}
