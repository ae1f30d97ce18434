#pragma once

#include "engine/scene/Component.h"
#include "game/ui/widgets/IActivationScript.h"

/// Paints images by the number of its state.
class ActivationScript : public engine::Component, public IActivationScript {
    ENGINE_CLASS(ActivationScript)
public:
    struct ElementState {
        ENGINE_RECORD(ElementState)
        engine::Handle<engine::SceneObject> go;
        engine::Color color;
    };
    struct ElementStateArray {
        ENGINE_RECORD(ElementStateArray)
        std::string description;  // for logs
        std::vector<ElementState> elementsArray;
    };

    int State() const override { return state; }
    void SetState(int value) override;
    bool Activated() const { return state == activeState; }
    void SetActivated(bool on) { SetState(on ? activeState : inactiveState); }
    std::string StateString() const;
    void Init();

protected:
    void OnCreate() override { Init(); }

private:
    void UpdateStateObjects();

    std::vector<ElementStateArray> states;
    int activeState = 1, inactiveState = 0, initState = 0;
    int state = 0;
    bool isInited = false;
};
