#pragma once

#include "plugin/EkPlugin.h"

#include <functional>
#include <memory>

// The host side of one effect module: owns the module, sends it commands, and takes what it has to say.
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

    EkPluginHost() = default;
    EkPluginHost(const EkPluginHost&) = delete;
    EkPluginHost& operator=(const EkPluginHost&) = delete;
    virtual ~EkPluginHost();

    const EkString& GetName() const { return name; }
    EkPluginInfo& GetInfo() const { return *info; }
    EkPlugin* GetInstance();
    intptr_t Send(EkPlugin::Command command, EkServiceArguments& arguments);

    // A panel that shows the module.
    void AttachPanel(void* panel);
    void DetachPanel(void* panel);

    // Called with the first argument of the module's notice.
    std::function<void(intptr_t)> onNotice[noticeCount];

  protected:
    // What the module asks; -1 for what is not known.
    virtual intptr_t HostDispatch(int32_t command, EkServiceArguments& arguments);
    virtual intptr_t QueryHostValue(intptr_t /*value*/) { return -1; }

  private:
    friend class EkPluginSystem;
    enum class Status { Created, NoFunction = 4, NoInstance = 5, NoInfo = 6 };
    Status Open(EkPluginInterfaceFunction moduleFunction, const EkString& moduleName);

    EkPluginInterfaceFunction function = nullptr;
    EkPlugin* instance = nullptr;
    EkPluginInfo* info = nullptr;
    EkString name;
};

class EkAudioEffectPluginHost : public EkPluginHost {
  public:
    EkAudioEffectPlugin& GetEffect() { return static_cast<EkAudioEffectPlugin&>(*GetInstance()); }
    int QueryEffectOption();
    void SendProcessUpdate();
};

class EkPluginSystem {
  public:
    // Makes a module and its host. 0, or what went wrong: 4 without a function, 5 when no instance came, 6
    // when it has no information; `host` is then null.
    static int CreatePlugin(EkPluginInterfaceFunction function, const EkString& name,
                            std::unique_ptr<EkAudioEffectPluginHost>& host);
};
