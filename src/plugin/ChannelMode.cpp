/*
 * Keeps one row of treatment and labels for each channel mode and finds it by the number of the
 * mode, so the rows have to stand in the order of the enumeration.
 */
#include "plugin/ChannelMode.h"

// clang-format off
static constexpr ChannelMode modes[] = {
    {false, false, false, 2, u"Left + Right", u"L+R", u"Default setting for stereo (or mono) processing."},
    {false, false, false, 1, u"Left", u"L", u"Processes the left channel only."},
    {false, true,  false, 1, u"Right", u"R", u"Processes the right channel only."},
    {true,  false, false, 1, u"Mid", u"M", u"Processes mono content."},
    {true,  true,  false, 1, u"Side", u"S", u"Processes stereo content."},
    {true,  false, false, 2, u"Mid + Side", u"M+S", u"Processes mono & stereo contents separately."},
    {false, false, true,  2, u"Left + Right (neg)", u"L+R-", u"Processes both channels, but inverts the right one."},
    {false, false, false, 8, u"Surround", u"7.1", u"Surround processing of up to 8 channels."},
};
// clang-format on

const ChannelMode& ChannelMode::Get(EkChannelMode mode) {
    // A negative number becomes a huge size_t, so one comparison sends everything out of range to
    // the first row.
    const auto index = size_t(mode);
    return modes[index < std::size(modes) ? index : 0];
}
