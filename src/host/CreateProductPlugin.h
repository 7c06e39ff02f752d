#pragma once

#include "editor/EditorHolder.h"

#include <memory>

// What each instance is made around.
std::unique_ptr<EkAudioPlugin> CreateProductPlugin();
// Null: the instance has no editor, and hosts show controls of their own.
std::unique_ptr<EditorHolder> CreateProductEditor(EkAudioPlugin& plugin);
