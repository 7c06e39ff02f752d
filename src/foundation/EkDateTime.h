#pragma once

#include "foundation/EkString.h"

#include <cstdint>

// A day of the Gregorian calendar, also before 1582. Nothing checks the ranges.
struct EkDate {
    int16_t year = 1980;
    uint8_t month = 1, day = 1;

    // Days since 0001-01-01.
    int GetDayNumber() const;
    EkString ToText() const; // "2013-06-17"
};

// What the clock shows: for texts and for seeds. Intervals are measured with std::chrono::steady_clock, since
// clocks are set.
struct EkDateTime {
    uint8_t hour = 0, minute = 0, second = 0;
    int32_t microseconds = 0;
    EkDate date;

    static EkDateTime NowLocal();
    static EkDateTime NowUTC();
    // As ToText writes it. What is missing keeps the values of a new record; "9.25" seconds are 9 seconds and
    // 25 microseconds. Throws without a space between date and time.
    static EkDateTime Parse(std::u16string_view text);

    // Since 0001-01-01 00:00.
    int64_t ToSeconds() const;
    int64_t ToMicroseconds() const { return ToSeconds() * 1000000 + microseconds; }

    EkString TimeToText(bool withMicroseconds = false) const; // "14:05:09" or "14:05:09.250000"
    EkString ToText() const;                                  // "2013-06-17 14:05:09"
};

// "2 days, 1 hours", "3 hours, 0 min" or "5 min, 9 sec", translated.
EkString DurationToText(int64_t seconds);
