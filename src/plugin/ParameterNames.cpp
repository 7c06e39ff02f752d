/*
 * Looks up parameter names in stages, each more lenient than the one before: the exact name, the
 * name as older versions wrote it, then the one whose words match best. The constructor prepares a
 * table for each stage, so a search does not have to split or rewrite the stored names again.
 * Texts that are empty or longer than twice the longest name are turned away first.
 */
#include "plugin/ParameterNames.h"

#include "foundation/WordMatch.h"

namespace {

EkString WithoutDashes(EkString name) {
    // This goes first, since the next replacement would break up the dashes that it looks for:
    // "Osc - Shape - Shape" becomes "Osc Shape".
    name.ReplaceNoCase(u"- Shape - Shape", u"Shape");
    name.ReplaceNoCase(u" - ", u" ");
    return name;
}

// "Band 1 Gain (Input)" was what is "Band 1 Input Gain" now.
EkString MoveParenthesesForward(EkString name) {
    // Each round takes out one closing parenthesis, so the loop ends. In "Band 1 Gain (Input)" the
    // search runs back from the parenthesis to the capital G after a blank; "(Input)" goes with
    // the blank before it, and "Input " is inserted at the G.
    for (;;) {
        const int open = name.FindChar(u'('), close = open < 0 ? -1 : name.FindChar(u')', open);
        if (close < 0) return name;
        const EkString inside = name.Substring(open + 1, close - open - 1) + u" ";
        const auto isBlank = [&](int index) { return name[index] <= u' '; };
        int word = open - 1;
        while (word > 0 && !(name[word] >= u'A' && name[word] <= u'Z' && isBlank(word - 1))) --word;
        const int start = open > 0 && isBlank(open - 1) ? open - 1 : open;
        name.Delete(start, close - start + 1);
        name.Insert(std::max(word, 0), inside);
    }
}

} // namespace

ParameterNames::ParameterNames(std::vector<EkString> all) : names(std::move(all)) {
    const auto number = [](auto& table, const EkString& word) {
        // A new word gets the table's size as its number, 0 for the first; a known word keeps the
        // one it has.
        return table.try_emplace(word, int(table.size())).first->second;
    };
    for (int i = 0; i < int(names.size()); ++i) {
        byName.try_emplace(Get(i), i);
        byPlainName.try_emplace(WithoutDashes(Get(i)), i);
        constexpr size_t room = 2; // older names were longer
        longestName = std::max(longestName, room * size_t(Get(i).GetLength()));
        Words& own = words.emplace_back();
        for (const EkString& word : SplitIntoWords(Get(i)))
            own.push_back({number(sameWords, word), number(alikeWords, word)});
    }
}

int ParameterNames::Find(const Table& table, std::u16string_view name) {
    auto found = table.find(name);
    if (found == table.end()) found = table.find(EkString(u"Band 1 ") + name);
    return found == table.end() ? -1 : found->second;
}

int ParameterNames::FindOld(std::u16string_view name) const {
    if (!MayBeKnown(name)) return -1;
    const int index = Find(name);
    // Only the parentheses are moved here; dashes are not taken out of the text that is looked
    // for.
    return index >= 0 ? index : Find(byPlainName, MoveParenthesesForward(EkString(name)));
}

int ParameterNames::FindSimilar(std::u16string_view name) const {
    if (!MayBeKnown(name)) return -1;
    int best = FindOld(name);
    if (best >= 0) return best;
    const auto find = [](const auto& table, const EkString& word) {
        const auto found = table.find(word);
        return found == table.end() ? -1 : found->second;
    };
    Words own;
    for (const EkString& word : SplitIntoWords(MoveParenthesesForward(EkString(name))))
        own.push_back({find(sameWords, word), find(alikeWords, word)});
    const auto isSame = [](const Word& a, const Word& b) { return a.same == b.same; };
    const auto isAlike = [](const Word& a, const Word& b) { return a.alike == b.alike; };
    // Among equally similar names the first parameter comes last: it is the input gain, which every plug-in
    // has.
    int bestScore = 0;
    const int count = int(names.size());
    for (int i = 1; i <= count; ++i) {
        // With three names the order is 1, 2, 0. Only a higher score replaces the best, and if all
        // score 0 the result stays -1.
        const int score = ScoreWords(own, words[size_t(i % count)], isSame, isAlike);
        if (score > bestScore) {
            bestScore = score;
            best = i % count;
        }
    }
    return best;
}
