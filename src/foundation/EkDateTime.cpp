/*
 * Reads the system clock into calendar fields, turns these into text and back, and counts days and
 * seconds from them. The day number is the base of the second count, which in turn is the base of
 * the microseconds. No time zone is stored, so a local and a UTC time give different counts for
 * the same moment.
 */
#include "foundation/EkDateTime.h"

#include "foundation/EkException.h"
#include "foundation/EkFormatter.h"

#include <algorithm>
#include <ctime>

namespace {

// convert is localtime_r or gmtime_r, which fill the caller's record instead of a shared one.
EkDateTime FromClock(tm* (*convert)(const time_t*, tm*)) {
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    tm parts{};
    convert(&now.tv_sec, &parts);
    EkDateTime result;
    result.hour = uint8_t(parts.tm_hour);
    result.minute = uint8_t(parts.tm_min);
    result.second = uint8_t(std::min(parts.tm_sec, 59)); // 60 in a leap second
    result.microseconds = int32_t(now.tv_nsec / 1000);
    // tm counts years from 1900 and months from 0.
    result.date = {int16_t(parts.tm_year + 1900), uint8_t(parts.tm_mon + 1), uint8_t(parts.tm_mday)};
    return result;
}

} // namespace

int EkDate::GetDayNumber() const {
    constexpr int daysBefore[] = {0, 31, 59, 90, 120, 151, 181, 212, 243, 273, 304, 334};
    const bool leap = year > 0 && year % 4 == 0 && (year % 100 != 0 || year % 400 == 0);
    // A month out of range counts as the nearest one: 0 as January, 13 as December. From 128 on
    // the cast makes it negative, so 200 counts as January too.
    const int index = std::clamp(int(int8_t(month)), 1, 12) - 1, years = year - 1;
    // The leap day counts from March on. 2000-03-01 gives 0 + 59 + 1 + 365 * 1999 + 499 - 19 + 4 =
    // 730179.
    return day - 1 + daysBefore[index] + (leap && index > 1) + 365 * years + years / 4 - years / 100 +
           years / 400;
}

EkString EkDate::ToText() const { return FormatText(u"{0:04}-{1:02}-{2:02}", year, month, day); }

EkDateTime EkDateTime::NowLocal() { return FromClock(localtime_r); }
EkDateTime EkDateTime::NowUTC() { return FromClock(gmtime_r); }

EkDateTime EkDateTime::Parse(std::u16string_view text) {
    EkString trimmed(text);
    trimmed.Trim();
    // Trimmed first, since a leading space would otherwise be taken for the one between date and
    // time.
    const int space = trimmed.FindChar(u' ');
    if (space < 0) throw EkException(u"Invalid datetime format.");
    EkDateTime result;
    EkTextScan(u"{0:04}-{1:02}-{2:02}", trimmed.Substring(0, space))
        .ReadInteger(result.date.year)
        .ReadInteger(result.date.month)
        .ReadInteger(result.date.day);
    EkTextScan(u"{0:02}:{1:02}:{2:02}.{3}", trimmed.Substring(space + 1))
        .ReadInteger(result.hour)
        .ReadInteger(result.minute)
        .ReadInteger(result.second)
        .ReadInteger(result.microseconds);
    return result;
}

int64_t EkDateTime::ToSeconds() const {
    // Widened before the multiplication: the days of a present date times 86400 exceed 32 bits.
    return int64_t(date.GetDayNumber()) * 86400 + hour * 3600 + minute * 60 + second;
}

EkString EkDateTime::TimeToText(bool withMicroseconds) const {
    return withMicroseconds ? FormatText(u"{0:02}:{1:02}:{2:02}.{3}", hour, minute, second, microseconds)
                            : FormatText(u"{0:02}:{1:02}:{2:02}", hour, minute, second);
}

EkString EkDateTime::ToText() const { return date.ToText() + u" " + TimeToText(); }

// Shows the two largest units and cuts off the rest: 93784 seconds are 1 day, 2 hours, 3 minutes
// and 4 seconds, and only the days and hours appear.
EkString DurationToText(int64_t seconds) {
    const int64_t days = seconds / 86400, hours = seconds / 3600 % 24, minutes = seconds / 60 % 60;
    if (days > 0) return FormatText(Translate(u"{0} days, {1} hours"), days, hours);
    if (hours > 0) return FormatText(Translate(u"{0} hours, {1} min"), hours, minutes);
    return FormatText(Translate(u"{0} min, {1} sec"), minutes, seconds % 60);
}
