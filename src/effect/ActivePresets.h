#pragma once

#include "foundation/EkList.h"
#include "foundation/EkString.h"

class EkXMLItem;

// Ready-made settings that the maker ships in a file: with them the editor has a simple face.
class ActivePresets {
  public:
    struct Entry {
        EkString name, data; // the digits of a document, compressed or plain
    };
    EkList<Entry> entries;

    // What of the file can be read; nothing without one.
    void Load(const EkString& path);
    // False for an index without entry. Throws for damaged data.
    bool Read(int index, EkXMLItem& settings) const;
};
