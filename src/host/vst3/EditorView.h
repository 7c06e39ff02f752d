#pragma once

#include "foundation/EkVector2DT.h"
#include "host/vst3/EkAudioPluginVST3Adapter.h"
#include "host/vst3/RunLoopPump.h"

#include <pluginterfaces/gui/iplugview.h>

// What a host puts into its window to have the editor there. Hosts make one just to see whether there is an
// editor, and may have two at a time; the editor itself is in one of them.
class EditorView final : public Steinberg::IPlugView {
    using tresult = Steinberg::tresult;
    using int16 = Steinberg::int16;
    using uint32 = Steinberg::uint32;
    using FIDString = Steinberg::FIDString;
    using ViewRect = Steinberg::ViewRect;

  public:
    EditorView(EkAudioPluginVST3Adapter& adapter, HostEditor& editor) : adapter(&adapter), editor(editor) {}

    tresult PLUGIN_API queryInterface(const Steinberg::TUID id, void** object) override;
    uint32 PLUGIN_API addRef() override { return ++references; }
    uint32 PLUGIN_API release() override;

    tresult PLUGIN_API isPlatformTypeSupported(FIDString type) override;
    tresult PLUGIN_API attached(void* parent, FIDString type) override;
    tresult PLUGIN_API removed() override;
    tresult PLUGIN_API onWheel(float) override { return Steinberg::kResultFalse; }
    tresult PLUGIN_API onKeyDown(Steinberg::char16 character, int16 key, int16) override;
    tresult PLUGIN_API onKeyUp(Steinberg::char16 character, int16 key, int16) override;
    tresult PLUGIN_API getSize(ViewRect* size) override;
    tresult PLUGIN_API onSize(ViewRect* size) override;
    tresult PLUGIN_API onFocus(Steinberg::TBool) override { return Steinberg::kResultFalse; }
    tresult PLUGIN_API setFrame(Steinberg::IPlugFrame* wanted) override;
    tresult PLUGIN_API canResize() override { return Steinberg::kResultTrue; }
    tresult PLUGIN_API checkSizeConstraint(ViewRect* rect) override;

    // Asks the host.
    bool Resize(EkPoint size);
    // Takes the editor out, and lets go of the host.
    void Leave();

  private:
    ~EditorView() = default;
    tresult OnKey(bool down, Steinberg::char16 character, int16 key);
    void StopPump();

    std::atomic<uint32> references{1};
    const Steinberg::IPtr<EkAudioPluginVST3Adapter> adapter;
    HostEditor& editor;
    Steinberg::IPtr<Steinberg::IPlugFrame> frame;
    Steinberg::IPtr<RunLoopPump> pump; // while the host's loop runs the editor
};
