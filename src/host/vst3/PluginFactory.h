#pragma once

#include <pluginterfaces/base/ipluginbase.h>

// The one object through which VST 3 hosts find and make the plug-in.
Steinberg::IPluginFactory* GetFactory();
