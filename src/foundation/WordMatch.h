#pragma once

#include "foundation/EkList.h"

#include <algorithm>
#include <limits>

// How well the words of two texts match, for EkString::WordMatchScore and for whoever compares one text with
// many and keeps their words.

// Letters only. A number belongs to the word before it, so that "Band 2" stays one word.
EkStringList SplitIntoWords(const EkString& text);

// Long common runs count more than single words. `isSame` respects the case, `isAlike` does not.
template <class Words, class Same, class Alike>
int ScoreWords(const Words& own, const Words& others, Same&& isSame, Alike&& isAlike) {
    constexpr int full = std::numeric_limits<int>::max();
    size_t common = 0;
    for (const auto& word : own)
        common += std::any_of(others.begin(), others.end(),
                              [&](const auto& candidate) { return isSame(word, candidate); });
    if (own.empty() || common >= own.size() || common >= others.size()) return full;

    int64_t score = 0;
    for (size_t i = 0; i < own.size(); ++i)
        for (size_t j = 0; j < others.size();) {
            size_t run = 0;
            while (i + run < own.size() && j + run < others.size() && isAlike(own[i + run], others[j + run]))
                ++run;
            score += int64_t(run * run);
            j += std::max<size_t>(run, 1);
        }
    return int(std::min<int64_t>(score, full));
}
