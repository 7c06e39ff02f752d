#include "host/CreateProductPlugin.h"

namespace {

// Passes the sound on, until the limiter stands.
class PassingPlugin final : public EkAudioPlugin {
  public:
    PassingPlugin() {
        name = u"Brantel";
        for (const EkString& channel : {EkString(u"Left"), EkString(u"Right")}) {
            inputChannelNames.Add(channel);
            outputChannelNames.Add(channel);
        }
        receivesMIDI = true;
    }

  private:
    void Process(const float* const* inputs, float* const* outputs, int frames) override {
        for (int channel = 0; channel < GetFormat().engineChannels; ++channel)
            std::copy_n(inputs[channel], frames, outputs[channel]);
    }
};

} // namespace

std::unique_ptr<EkAudioPlugin> CreateProductPlugin() { return std::make_unique<PassingPlugin>(); }
