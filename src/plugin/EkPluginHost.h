#pragma once

#include "plugin/EkPlugin.h"

#include <functional>
#include <memory>

// The owner of one effect module: takes what that has to say.
class EkPluginHost {
  public:
    // What a module has to say, with no lock held and never on the audio thread.
    enum Notice : int32_t {
        GroupLoaded = 2,
        DropTemporaryParameters = 4, // afterwards nobody reaches them any more, and they may go
        RebuildParameters = 5,       // there are others
        AttachEditors = 6,           // the models have new ones
        BlockSizeChanged = 7,
    };
    static constexpr int noticeCount = 8; // 1 to 7 are in use

    explicit EkPluginHost(std::unique_ptr<EkPlugin> module, EkString name = {});
    EkPluginHost(const EkPluginHost&) = delete;
    EkPluginHost& operator=(const EkPluginHost&) = delete;
    virtual ~EkPluginHost();

    const EkString& GetName() const { return name; }
    EkPluginInfo& GetInfo() const { return instance->info; }
    EkPlugin* GetInstance() const { return instance.get(); }

    // Called with the first argument of the module's notice.
    std::function<void(intptr_t)> onNotice[noticeCount];

  protected:
    // What the module asks; -1 for what is not known.
    virtual intptr_t HostDispatch(int32_t command, EkServiceArguments& arguments);
    virtual intptr_t QueryHostValue(intptr_t /*value*/) { return -1; }

  private:
    std::unique_ptr<EkPlugin> instance;
    const EkString name;
};

class EkAudioEffectPluginHost : public EkPluginHost {
  public:
    explicit EkAudioEffectPluginHost(std::unique_ptr<EkAudioEffectPlugin> module, EkString name = {})
        : EkPluginHost(std::move(module), std::move(name)) {}
    EkAudioEffectPlugin& GetEffect() const { return static_cast<EkAudioEffectPlugin&>(*GetInstance()); }
};

class EkPluginSystem {
  public:
    // Makes a module by the function that its file exports. 0, or what went wrong: 4 without a function, 5
    // when no instance came, 6 when it has no information; `host` is then null.
    static int CreatePlugin(EkPluginInterfaceFunction function, const EkString& name,
                            std::unique_ptr<EkAudioEffectPluginHost>& host);
};
