#pragma once

#include "io/EkXMLItem.h"

#include <functional>

// The file with all presets of one kind, which all instances and hosts share. Nothing of it is kept in
// memory.
class PresetStore {
  public:
    // For the presets of "Brantel" it is "Brantelpresets.xml" in the maker's folder.
    explicit PresetStore(const EkString& name);
    const EkString& GetPath() const { return path; }

    // What it holds; an empty document when there is no file yet. Throws for a damaged one.
    EkXMLItem Read() const;

    // Changes the store while nobody else can. `change` gets what the file holds now and says whether to
    // write it; when it throws, the file stays as it is. It neither asks the user nor calls an owner nor the
    // network: others wait meanwhile. Returns where a damaged store has been put, otherwise nothing.
    using Change = std::function<bool(EkXMLItem& root)>;
    EkString Edit(const Change& change) const;

  private:
    EkString root, path;
    // Others, such as an installer, put presets here. They are merged into the store once there is one.
    EkString pendingPath;
};
