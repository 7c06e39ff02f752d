#pragma once

#include "Plugin.h"

// The state is a compressed XML document. A plain one is loaded as well.
std::string GetDocument(Plugin& plugin);
bool LoadDocument(Plugin& plugin, const std::string& document);

// Changes what is no parameter, an attribute of the document's root: "BandCount", "upsampling"...
void SetSetting(Plugin& plugin, const std::string& name, const std::string& value);
// Further bands are like the first one, with limits half a decade apart.
void SetBandCount(Plugin& plugin, int count);
