#pragma once

#include <cstdint>
#include <functional>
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
    // The host's track has so many channels. Before Start. False when the plug-in doesn't take them.
    virtual bool SetChannels(int count) = 0;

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
    // A MIDI message at the start of the next block.
    virtual void SendMidi(uint8_t status, uint8_t first, uint8_t second) = 0;
    virtual void Process(const float* const* inputs, float* const* outputs, int frames) = 0;
    // In samples, as told to the host.
    virtual int GetLatency() = 0;

    virtual std::vector<uint8_t> SaveState() = 0;
    virtual bool LoadState(const std::vector<uint8_t>& state) = 0;

    // ---- Editor, in a window of the host. All on one thread.

    struct Size {
        int width = 0, height = 0;
        bool operator==(const Size&) const = default;
    };

    virtual bool HasEditor() = 0;
    // Nothing when it can't be shown.
    virtual Size GetEditorSize() = 0;
    // `window` is the number of an X11 window.
    virtual bool OpenEditor(uintptr_t window) = 0;
    virtual void CloseEditor() = 0;
    // What a host does all the time while an editor is open, every 20 ms or so.
    virtual void RunEditor() = 0;
    // A key as both formats number it, or a character. True when the editor took it.
    virtual bool PressKey(int key, char16_t character) = 0;

    // What the plug-in asks of its host. Without an answer its editor keeps its size.
    std::function<bool(Size size)> onEditorResize;
    std::function<void(int index, double value)> onEdit;
};

// The shared object stays loaded as long as the plug-in lives.
std::unique_ptr<Plugin> LoadVst2(const std::string& path);
std::unique_ptr<Plugin> LoadVst3(const std::string& path);

// Sets a parameter by its name to the value that the plug-in shows as `text`, or as the number nearest to it.
// Gives what it shows then.
std::string SetParameterByName(Plugin& plugin, const std::string& name, const std::string& text);
