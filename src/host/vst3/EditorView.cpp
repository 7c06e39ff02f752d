/*
 * Shows the plug-in's editor in an X11 window that the host gives. Several views may share one
 * HostEditor, and adapter->editorView names the one that holds it: attached takes it over, Leave
 * gives it back. While a view holds the editor, a RunLoopPump made from the host's frame runs it,
 * so attached fails when it gets no pump. A new frame means a new pump. Sizes and keys go straight
 * to the editor.
 */
#include "host/vst3/EditorView.h"

#include "host/vst3/Enter.h"

#include <cstring>

using namespace Steinberg;

tresult EditorView::queryInterface(const TUID id, void** object) {
    if (!object) return kInvalidArgument;
    const bool isKnown =
        FUnknownPrivate::iidEqual(id, FUnknown::iid) || FUnknownPrivate::iidEqual(id, IPlugView::iid);
    *object = isKnown ? this : nullptr;
    if (!isKnown) return kNoInterface;
    addRef();
    return kResultOk;
}

uint32 EditorView::release() {
    const uint32 left = --references;
    // The view gives the editor back before it goes, or adapter->editorView would point to freed
    // memory. The count to return is a local for the same reason.
    if (left == 0) {
        Guarded("EkAudioPluginVST3Adapter::EkEditor::release", [this] { Leave(); });
        delete this;
    }
    return left;
}

tresult EditorView::isPlatformTypeSupported(FIDString type) {
    return type && std::strcmp(type, kPlatformTypeX11EmbedWindowID) == 0 ? kResultTrue : kResultFalse;
}

tresult EditorView::attached(void* parent, FIDString) {
    return Enter("EkAudioPluginVST3Adapter::EkEditor::attached", [&] {
        // The editor can be open in one window only, so the view that has it closes it first. This
        // also covers a second attached on the same view.
        if (adapter->editorView) adapter->editorView->Leave();
        adapter->editorView = this;
        if (editor.Open(reinterpret_cast<uintptr_t>(parent))) pump = RunLoopPump::Start(frame, editor);
        if (!pump) Leave(); // nothing would run the editor
        return pump != nullptr;
    });
}

tresult EditorView::removed() {
    return Enter("EkAudioPluginVST3Adapter::EkEditor::removed", [this] {
        // Read before Leave closes the editor.
        const bool isMade = editor.GetMinimalSize().has_value();
        Leave();
        return isMade;
    });
}

void EditorView::Leave() {
    // The pump stops first, so that it does not run an editor that is being closed. Views without
    // the editor end at the next line and leave the other view's editor alone.
    StopPump();
    if (adapter->editorView != this) return;
    adapter->editorView = nullptr;
    editor.Close();
}

void EditorView::StopPump() {
    if (pump) pump->Stop();
    pump = nullptr;
}

tresult EditorView::setFrame(IPlugFrame* wanted) {
    return Enter("EkAudioPluginVST3Adapter::EkEditor::setFrame", [&] {
        // A pump belongs to the frame it was started with. With a null frame the editor stays
        // open, but nothing runs it until the next frame comes.
        StopPump();
        frame = wanted;
        if (frame && adapter->editorView == this) pump = RunLoopPump::Start(frame, editor);
        return true;
    });
}

tresult EditorView::onKeyDown(char16 character, int16 key, int16) { return OnKey(true, character, key); }
tresult EditorView::onKeyUp(char16 character, int16 key, int16) { return OnKey(false, character, key); }

tresult EditorView::OnKey(bool down, char16 character, int16 key) {
    return Enter("EkAudioPluginVST3Adapter::EkEditor::onKey",
                 [&] { return editor.OnKey(down, key, character); });
}

// ---- Size ----

namespace {

// Both work in 64 bits, as the host's edges may lie anywhere: from 10 to 4 is 0, not -6, and
// 2147483000 plus 1000 ends at 2147483647.
int32 GetExtent(int32 first, int32 end) { return int32(std::clamp<int64>(int64(end) - first, 0, kMaxInt32)); }
int32 GetEnd(int32 first, int32 extent) { return int32(std::min<int64>(int64(first) + extent, kMaxInt32)); }

} // namespace

tresult EditorView::getSize(ViewRect* size) {
    if (!size) return kInvalidArgument;
    return Enter("EkAudioPluginVST3Adapter::EkEditor::getSize", [&] {
        const std::optional<EkPoint> now =
            adapter->editorView == this ? editor.GetGrantedSize() : editor.GetSize();
        if (now) *size = {0, 0, now->x, now->y};
        return now.has_value();
    });
}

tresult EditorView::onSize(ViewRect* size) {
    if (!size) return kInvalidArgument;
    return Enter("EkAudioPluginVST3Adapter::EkEditor::onSize", [&] {
        return editor.SetSize({GetExtent(size->left, size->right), GetExtent(size->top, size->bottom)});
    });
}

tresult EditorView::checkSizeConstraint(ViewRect* rect) {
    if (!rect) return kInvalidArgument;
    return Enter("EkAudioPluginVST3Adapter::EkEditor::checkSizeConstraint", [&] {
        const std::optional<EkPoint> least = editor.GetMinimalSize();
        if (!least) return false;
        // Only the right and bottom edges move: with left 10, right 200 and a least width of 300,
        // right becomes 310.
        rect->right = std::max(rect->right, GetEnd(rect->left, least->x));
        rect->bottom = std::max(rect->bottom, GetEnd(rect->top, least->y));
        return true;
    });
}

bool EditorView::Resize(EkPoint size) {
    // An own reference, since the host may call setFrame while it is still in resizeView.
    const IPtr<IPlugFrame> asked(frame);
    ViewRect rect(0, 0, size.x, size.y);
    return asked && asked->resizeView(this, &rect) == kResultOk;
}
