/*
 * Hands the host a single static factory that describes one plug-in class and builds instances of
 * it. The three class descriptions come from the same record, so they cannot disagree.
 * createInstance joins a new plug-in and its editor in an adapter and passes on the context the
 * host has set by then, so setHostContext has to come first to matter for that instance. Reference
 * counting governs how long this context is kept, not the life of the factory.
 */
#include "host/vst3/PluginFactory.h"

#include "host/CreateProductPlugin.h"
#include "host/vst3/EkAudioPluginVST3Adapter.h"

using namespace Steinberg;

namespace {

// Projects store it.
constexpr TUID classIdentifier = INLINE_UID(0x3F8A1C52, 0x9D6E47B0, 0x48764272, 0x48764272);

const PClassInfo2& GetInfo() {
    static const PClassInfo2 info(classIdentifier, PClassInfo::kManyInstances, kVstAudioEffectClass,
                                  "Brantel", 0, Vst::PlugType::kFxDynamics, nullptr, "7.10", "VST 3.5.2");
    return info;
}

// Lives as long as the file is loaded; hosts count references all the same.
class PluginFactory final : public IPluginFactory3 {
  public:
    tresult PLUGIN_API queryInterface(const TUID id, void** object) override {
        if (!object) return kInvalidArgument;
        *object = nullptr;
        // One pointer serves all four, since each interface derives from the one before.
        for (const FUID* known :
             {&FUnknown::iid, &IPluginFactory::iid, &IPluginFactory2::iid, &IPluginFactory3::iid})
            if (FUnknownPrivate::iidEqual(id, *known)) *object = this;
        if (!*object) return kNoInterface;
        addRef();
        return kResultOk;
    }
    uint32 PLUGIN_API addRef() override { return ++references; }
    uint32 PLUGIN_API release() override {
        const uint32 left = --references;
        // At zero the object stays, being static; only the host's context is let go, and a later
        // GetFactory counts up from zero again.
        if (left == 0) hostContext = nullptr;
        return left;
    }

    tresult PLUGIN_API getFactoryInfo(PFactoryInfo* info) override {
        if (!info) return kInvalidArgument;
        *info = PFactoryInfo("Harvonel", "https://harvonel.example", "support@harvonel.example",
                             PFactoryInfo::kUnicode);
        return kResultOk;
    }
    int32 PLUGIN_API countClasses() override { return 1; }
    tresult PLUGIN_API getClassInfo(int32 index, PClassInfo* info) override {
        if (index != 0 || !info) return kInvalidArgument;
        const PClassInfo2& all = GetInfo();
        *info = PClassInfo(all.cid, all.cardinality, all.category, all.name);
        return kResultOk;
    }
    tresult PLUGIN_API getClassInfo2(int32 index, PClassInfo2* info) override {
        if (index != 0 || !info) return kInvalidArgument;
        *info = GetInfo();
        return kResultOk;
    }
    tresult PLUGIN_API getClassInfoUnicode(int32 index, PClassInfoW* info) override {
        if (index != 0 || !info) return kInvalidArgument;
        info->fromAscii(GetInfo());
        return kResultOk;
    }
    tresult PLUGIN_API setHostContext(FUnknown* context) override {
        hostContext = context;
        return kResultOk;
    }

    tresult PLUGIN_API createInstance(FIDString classId, FIDString interfaceId, void** object) override {
        if (!classId || !interfaceId || !object) return kInvalidArgument;
        *object = nullptr;
        if (!FUnknownPrivate::iidEqual(classId, classIdentifier)) return kNoInterface;
        // An exception while the parts are made must not reach the host, which gets kResultFalse
        // instead.
        return Guarded("PluginFactory::createInstance", tresult(kResultFalse), [&] {
            std::unique_ptr<EkAudioPlugin> plugin = CreateProductPlugin();
            std::unique_ptr<EditorHolder> editor = CreateProductEditor(*plugin);
            auto* const made =
                new EkAudioPluginVST3Adapter(std::move(plugin), std::move(editor), hostContext);
            const tresult result = made->queryInterface(interfaceId, object);
            // Gives up the reference held here: on success the one from queryInterface remains for
            // the host, on failure nothing keeps the adapter.
            made->release();
            return result;
        });
    }

  private:
    std::atomic<uint32> references{0};
    IPtr<FUnknown> hostContext; // as long as the host holds the factory
};

} // namespace

IPluginFactory* GetFactory() {
    static PluginFactory factory;
    // Each call hands out a reference that the host has to release.
    factory.addRef();
    return &factory;
}
