#pragma once

#include "foundation/EkList.h"
#include "foundation/Ownership.h"

// What other parts of the system attach to a control, a window or a bitmap, each under its own tag.
class EkExtensionTable {
  public:
    // In place of what the tag had.
    void Insert(uint32_t tag, EkTypedReference value) {
        if (EkTypedReference* const old = Find(tag))
            *old = std::move(value);
        else
            entries.push_back({tag, std::move(value)});
    }

    void Remove(uint32_t tag) {
        std::erase_if(entries, [tag](const Entry& entry) { return entry.tag == tag; });
    }

    // Null when there is none.
    EkTypedReference* Find(uint32_t tag) {
        for (Entry& entry : entries)
            if (entry.tag == tag) return &entry.value;
        return nullptr;
    }

  private:
    struct Entry {
        uint32_t tag;
        EkTypedReference value;
    };
    EkList<Entry> entries; // few
};
