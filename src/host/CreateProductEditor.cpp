#include "host/CreateProductPlugin.h"

// Alone in its file, so that a module of the tests can link one of its own.
std::unique_ptr<EditorHolder> CreateProductEditor(EkAudioPlugin&) { return nullptr; }
