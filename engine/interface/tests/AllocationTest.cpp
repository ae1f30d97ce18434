// A frame of an interface that does not change takes no memory.
#include "engine/base/tests/Allocations.h"
#include "engine/interface/CanvasDrawing.h"
#include "engine/interface/InputField.h"
#include "engine/interface/Layout.h"
#include "engine/interface/ScrollView.h"
#include "engine/interface/tests/Screen.h"

namespace engine {
namespace {

using InterfaceMemory = ScreenTest;

// The scene mixes what could take memory in each frame: a layout, buttons, texts and a scroll
// view.
TEST_F(InterfaceMemory, ASteadyFrameDoesNotAllocate) {
    UIRect& list = AddRect({0, 0, 300, 400});
    list.GetObject().Add<VerticalLayout>();
    for (int i = 0; i < 10; ++i) {
        UIRect& row = UIRect::Create("Row", list);
        row.GetObject().Add<UIImage>();
        row.GetObject().Add<Button>();
        Label& label = UIRect::Create("Text", row).GetObject().Add<Label>();
        label.SetText("Row " + std::to_string(i));
    }
    ScrollView& view = AddWidget<ScrollView>({400, 0, 100, 100});
    // Content three times as high as the view leaves it something to scroll.
    view.SetContent(&AddRect({0, 0, 100, 300}, UIRect::Of(view.GetObject())));
    CanvasDrawing& drawing = root.Get<Canvas>()->Drawing();
    devices.MoveMouse({50, 50});  // rests on a row
    const auto frame = [&] {
        Frames();
        drawing.Update();
    };
    // Lets first-time work such as building the mesh and growing buffers finish before counting
    // starts.
    for (int i = 0; i < 60; ++i)
        frame();
    allocations = 0;
    // Ten frames are counted together, so an allocation in just one of them also fails the test.
    for (int i = 0; i < 10; ++i)
        frame();
    EXPECT_EQ(allocations, 0);
}

}  // namespace
}  // namespace engine
