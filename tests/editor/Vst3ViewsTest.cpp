/*
 * Checks how a VST 3 view answers a host that sizes, attaches, removes and releases it in various
 * orders. The fixture loads the module, makes one instance and plays the host with a frame, whose
 * event loop turns only while a test waits in Becomes. The tests look at a pixel of their window
 * to see whether the editor is there. When a view has ended, the frame's loop must be empty.
 */
#include "EmbeddedEditor.h"
#include "Vst3Frame.h"

namespace {

// What VST 3 hosts may do with views.
struct Vst3Views : EmbeddedEditor {
    vst3::IPtr<vst3::IPlugView> MakeView(vst3::IPlugFrame* frame) {
        auto view = vst3::owned(instance->controller->createView("editor"));
        EXPECT_EQ(view->setFrame(frame), vst3::kResultOk);
        return view;
    }
    static vst3::tresult Attach(vst3::IPlugView& view, const Window& window) {
        return view.attached(reinterpret_cast<void*>(uintptr_t(window.GetId())), "X11EmbedWindowID");
    }
    // Turns this frame's loop between looks at the condition, since the attached editor works
    // through the loop of its host.
    static bool Becomes(vst3::Frame& frame, const std::function<bool()>& condition) {
        return ::Becomes(condition, [&] { frame.loop.Turn(); });
    }

    // Declared before the instance and so destroyed after it: the instance's code lives in the
    // module.
    const vst3::Module loaded{module};
    std::unique_ptr<vst3::Instance> instance = std::make_unique<vst3::Instance>(loaded);
    vst3::Frame frame;
};

} // namespace

TEST_F(Vst3Views, AnswerStrictHosts) {
    EXPECT_EQ(instance->controller->createView("Editor"), nullptr);
    EXPECT_EQ(instance->controller->createView(nullptr), nullptr);
    const auto view = MakeView(&frame);
    EXPECT_EQ(view->isPlatformTypeSupported("X11EmbedWindowID"), vst3::kResultTrue);
    for (const char* const other : {"HWND", "x11embedwindowid", static_cast<const char*>(nullptr)})
        EXPECT_EQ(view->isPlatformTypeSupported(other), vst3::kResultFalse);
    EXPECT_EQ(view->canResize(), vst3::kResultTrue);

    // Nothing is made yet.
    vst3::ViewRect rect(10, 20, 50, 1000);
    EXPECT_EQ(view->checkSizeConstraint(&rect), vst3::kResultFalse);
    EXPECT_EQ(view->onSize(&rect), vst3::kResultFalse);
    EXPECT_EQ(view->removed(), vst3::kResultFalse);
    EXPECT_EQ(view->getSize(nullptr), vst3::kInvalidArgument);

    vst3::ViewRect size;
    EXPECT_EQ(view->getSize(&size), vst3::kResultOk);
    EXPECT_EQ(size.right, usualSize.width);
    // The rectangle is 40 wide and 980 high. The width grows to the usual one, counted from the
    // left edge at 10, while the height may stay.
    EXPECT_EQ(view->checkSizeConstraint(&rect), vst3::kResultOk);
    EXPECT_EQ(rect.right, 10 + usualSize.width);
    EXPECT_EQ(rect.bottom, 1000);

    Window window(50);
    view->setFrame(nullptr);
    EXPECT_EQ(Attach(*view, window), vst3::kResultFalse) << "nobody would run it";
    vst3::Frame without;
    without.hasLoop = false;
    view->setFrame(&without);
    EXPECT_EQ(Attach(*view, window), vst3::kResultFalse);
    view->setFrame(&frame);
    EXPECT_EQ(Attach(*view, window), vst3::kResultOk);
    EXPECT_FALSE(frame.loop.IsEmpty());
    EXPECT_EQ(view->removed(), vst3::kResultOk);
    EXPECT_EQ(view->removed(), vst3::kResultOk);
    EXPECT_TRUE(frame.loop.IsEmpty());
}

// Whatever comes first, nothing of the host's is called afterwards.
TEST_F(Vst3Views, LetGoInAnyOrder) {
    vst3::IPtr<vst3::IPlugView> view;
    const std::pair<const char*, std::function<void()>> ends[] = {
        {"released without a word", [&] { view = nullptr; }},
        {"frame first", [&] { view->setFrame(nullptr); }},
        {"component first", [&] { instance->component->terminate(); }},
        {"removed after the component",
         [&] {
             instance->component->terminate();
             view->removed();
         }},
        {"instance first", [&] { instance.reset(); }},
    };
    for (const auto& [what, end] : ends) {
        // Rows that terminate the component leave the instance alive, so it is only initialized
        // again; after a reset there has to be a new one.
        if (!instance) instance = std::make_unique<vst3::Instance>(loaded);
        instance->component->initialize(nullptr);
        Window window(50);
        view = MakeView(&frame);
        ASSERT_EQ(Attach(*view, window), vst3::kResultOk) << what;
        EXPECT_TRUE(Becomes(frame, [&] { return window.GetColor(10, 108) == tallerBrown; })) << what;
        end();
        EXPECT_TRUE(frame.loop.IsEmpty()) << what;
        // Some ends leave the view alive, and it may still hold the frame.
        view = nullptr;
        EXPECT_EQ(frame.references, 1) << what;
        // The step is empty: the window has to turn grey without another turn of the host's loop.
        EXPECT_TRUE(::Becomes([&] { return window.GetColor(10, 108) == hostGrey; }, [] {})) << what;
    }
}

// There is one editor. It goes where it was asked for last, and the other view can't close it.
TEST_F(Vst3Views, ShareOneEditor) {
    Window window(50), other(350);
    vst3::Frame otherFrame;
    const auto first = MakeView(&frame), second = MakeView(&otherFrame);
    ASSERT_EQ(Attach(*first, window), vst3::kResultOk);
    ASSERT_EQ(Attach(*second, other), vst3::kResultOk);
    EXPECT_TRUE(frame.loop.IsEmpty());
    // The first view has lost the editor by now, so its removal must leave the other window alone.
    EXPECT_EQ(first->removed(), vst3::kResultOk);
    EXPECT_TRUE(Becomes(otherFrame, [&] { return other.GetColor(10, 108) == tallerBrown; }));
    EXPECT_EQ(window.GetColor(10, 108), hostGrey);
}

TEST_F(Vst3Views, MayEndInsideACallToTheHost) {
    Window window(50);
    auto view = MakeView(&frame);
    ASSERT_EQ(Attach(*view, window), vst3::kResultOk);
    // Runs inside the plug-in's own call to the frame, so the view and the instance are gone
    // before that call returns. The module stays loaded, which keeps the code to return to.
    frame.onResize = [&](Plugin::Size) {
        EXPECT_EQ(view->removed(), vst3::kResultOk);
        view = nullptr;
        instance.reset();
        return false;
    };
    window.Press(100, 108);
    EXPECT_TRUE(Becomes(frame, [&] { return !instance; }));
    EXPECT_TRUE(frame.loop.IsEmpty());
    EXPECT_EQ(frame.references, 1);
}
