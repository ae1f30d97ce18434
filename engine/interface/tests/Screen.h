// An interface on a screen of 1000 x 500 pixels, with a mouse and fingers.
#pragma once

#include <gtest/gtest.h>

#include "engine/input/Devices.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/InterfaceLoop.h"
#include "engine/interface/UIImage.h"
#include "engine/scene/World.h"

namespace engine {

// Base for tests of the interface. Members are built before the constructor body runs, so the
// canvas rectangle exists when the Canvas component joins it on the root. Input is set on
// "devices" and takes effect when Frames steps the world.
class ScreenTest : public testing::Test {
protected:
    ScreenTest() {
        devices.Reset();
        InterfaceLoop::SetScreenSize({1000, 500});
        // Advances the devices at the input stage of each step, so tests need not do it
        // themselves.
        world.Add(FrameStage::Input, {&devices, &Devices::NextFrame});
        root.Add<Canvas>();
    }

    void Frames(int count = 1) {
        for (int i = 0; i < count; ++i)
            world.Step(1.0 / 60);
    }

    /// An upright rectangle by its lower left corner on the screen.
    UIRect& AddRect(const Rect& area, UIRect* parent = nullptr, std::string_view name = "Rect") {
        UIRect& rect = UIRect::Create(name, parent ? *parent : canvas);
        // With a parent, the area counts from the parent's lower left corner: {50, 50} in a parent
        // at {10, 10} lies at {60, 60}.
        rect.SetAnchors({0, 0}, {0, 0});
        rect.SetPivot({0, 0});
        rect.SetSize(area.Size());
        rect.SetAnchoredPosition(area.Min());
        return rect;
    }
    template <class T>
    T& Add(const Rect& area, UIRect* parent = nullptr) {
        return AddRect(area, parent).GetObject().Add<T>();
    }
    /// With an image that the pointer hits.
    template <class T>
    T& AddWidget(const Rect& area, UIRect* parent = nullptr) {
        return Add<UIImage>(area, parent).GetObject().template Add<T>();
    }

    void Click(Vector2 at) {
        devices.MoveMouse(at);
        devices.Press(MouseButton::Left);
        Frames();
        devices.Release(MouseButton::Left);
        Frames();
    }
    void Drag(Vector2 from, Vector2 to, int frames = 10) {
        devices.TouchDown(1, from);
        Frames();
        for (int i = 1; i <= frames; ++i) {
            // The last step has a factor of 1, so the finger is at "to" before it is lifted.
            devices.TouchMove(1, Lerp(from, to, float(i) / float(frames)));
            Frames();
        }
        devices.TouchUp(1, to);
        Frames();
    }

    Devices& devices = Devices::Get();
    // Must stay above "root": members are built in this order, and objects are created without
    // naming a world.
    World world;
    SceneObject& root = SceneObject::Create("Interface");
    UIRect& canvas = root.Add<UIRect>();
};

}  // namespace engine
