/*
 * Makes damaged variants of a good input, either byte by byte or along the structure of a
 * document. Both ways apply one to four changes in a row, each to the result of the one before.
 * Every choice comes from the one seeded generator, so the same seed and the same order of calls
 * give the same damage again.
 */
#include "support/Mutations.h"

#include <cstdlib>

int GetMutationCount(int usual) {
    const char* const wanted = std::getenv("MUTATIONS");
    return wanted ? std::atoi(wanted) : usual;
}

std::string Mutations::DamageBytes(std::string file) {
    for (size_t changes = 1 + Below(4); changes > 0; --changes) {
        // In an empty file both are 0, and the changes below then do nothing. A piece is at most
        // 64 bytes long and ends within the file.
        const size_t from = Below(file.size()), length = Below(std::min<size_t>(file.size() - from, 64) + 1);
        switch (Below(5)) {
        case 0:
            file.resize(from);
            break;
        case 1:
            file.erase(from, length);
            break;
        case 2:
            file.insert(Below(file.size()), file.substr(from, length));
            break;
        default:
            // Two bytes in three become random, one in six 0xFF and one in six zero.
            if (from < file.size()) file[from] = Below(3) ? char(random()) : Below(2) ? '\xFF' : '\0';
        }
    }
    return file;
}

std::string Mutations::DamageDocument(std::string document) {
    static const std::string numbers[] = {"-1",       "nan",    "inf",   "1e999", "-1e38", "1e-320",
                                          "99999999", "-65536", "2.5e9", "",      "0x7f",  "2147483648"};
    for (size_t changes = 1 + Below(4); changes > 0; --changes) {
        if (Below(8) > 0) { // the value of an attribute
            // From a random place on, the next attribute: in a="5" start is at the equals sign and
            // the value begins two further. If none follows, this change is lost.
            const size_t start = document.find("=\"", Below(document.size()));
            const size_t end = start == document.npos ? start : document.find('"', start + 2);
            if (end != document.npos)
                document.replace(start + 2, end - start - 2, numbers[Below(std::size(numbers))]);
            continue;
        }
        const size_t start = document.find('<', Below(document.size())), end = document.find('>', start);
        // Only an element that closes itself can be wrapped or repeated as one piece of text.
        if (end == document.npos || document[end - 1] != '/') continue;
        std::string element = document.substr(start, end + 1 - start);
        const std::string name = element.substr(1, element.find_first_of(" /") - 1);
        // Either up to 199 levels of the same element around it, or up to 9 doublings, which make
        // 512 copies.
        if (Below(2))
            for (size_t i = Below(200); i > 0; --i) element = "<" + name + ">" + element + "</" + name + ">";
        else
            for (size_t i = Below(10); i > 0; --i) element += element;
        document.replace(start, end + 1 - start, element);
    }
    return document;
}
