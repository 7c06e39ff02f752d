#pragma once

#include "graphs/EkGraphEditor.h"
#include "gui/EkWindow.h"
#include "support/StubWindowSystem.h"

#include <gtest/gtest.h>

// A graph editor that fills a window of 600 x 300 pixels at 100, 100 on the screen.
struct GraphTest : testing::Test {
    GraphTest() {
        window.SetCaptionType(EkCaptionType::None);
        window.GetWindow().moveToScreenCenter = false;
        window.GetWindow().keepSizeWhereNotPlastic = true;
        window.autoDetectMinimalSize = false;
        window.SetClientControl(&editor);
    }
    ~GraphTest() override { EkWindows::Get().SetStyle(nullptr); }
    static void TearDownTestSuite() { EkWindows::Get().Close(); }

    void Show(EkPoint size = {600, 300}) {
        window.minimalSize = size;
        window.Show();
        window.SetWindowRect(EkRect::FromSize(100, 100, size.x, size.y));
        window.Activate();
        user.Pass(1000); // a press right after another window has closed is not meant for this one
    }
    // Positions are 0..1 of the graph area, from the lower left.
    EkPoint GetPixel(EkPointF place) const {
        const EkPointF pixel = editor.GetView().ToPixel(place);
        return {int(std::lround(pixel.x)), int(std::lround(pixel.y))};
    }
    void MoveTo(EkPointF place) { user.MoveTo(window.position + editor.windowPosition + GetPixel(place)); }
    void Press(EkPointF at, WindowInput::Button button = WindowInput::Left) {
        MoveTo(at);
        user.Press(button);
    }
    void Release(WindowInput::Button button = WindowInput::Left) {
        user.Release(button);
        user.Pass(10);
    }
    void DragTo(EkPointF from, EkPointF to) {
        Press(from);
        MoveTo(to);
        Release();
    }

    StubWindowSystem& user = StubWindowSystem::Open();
    EkWindow window{nullptr, {}, u"Title"};
    EkGraphEditor& editor = *new EkGraphEditor(&window, u"graph");
    EkEventTarget listener;
};
