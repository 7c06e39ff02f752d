#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

// A plug-in as a host sees it, whichever format it was loaded through.
// Everything that goes wrong while loading throws std::runtime_error.
class Plugin {
  public:
    virtual ~Plugin() = default;

    virtual std::string GetName() = 0;
    virtual int GetInputCount() = 0;
    virtual int GetOutputCount() = 0;

    virtual int GetParameterCount() = 0;
    virtual std::string GetParameterName(int index) = 0;
    // The current value as the plug-in shows it, without units.
    virtual std::string GetParameterText(int index) = 0;
    // 0 to 1.
    virtual double GetParameter(int index) = 0;
    virtual void SetParameter(int index, double value) = 0;

    // Ready for blocks of up to so many frames.
    virtual void Start(double rate, int longestBlock) = 0;
    virtual void Stop() = 0;
    virtual void Process(const float* const* inputs, float* const* outputs, int frames) = 0;
    // In samples, as told to the host.
    virtual int GetLatency() = 0;

    virtual std::vector<uint8_t> SaveState() = 0;
    virtual bool LoadState(const std::vector<uint8_t>& state) = 0;
};

// The shared object stays loaded as long as the plug-in lives.
std::unique_ptr<Plugin> LoadVst2(const std::string& path);
std::unique_ptr<Plugin> LoadVst3(const std::string& path);

// Sets a parameter by its name to the value that the plug-in shows as `text`, or as the number nearest to it.
void SetParameterByName(Plugin& plugin, const std::string& name, const std::string& text);
