/*
 * Keeps a state number and an on/off view of it. In the base class the two are independent values,
 * while ActivationScript derives the on/off value from the number, so that both setters go through
 * SetState and its range check.
 */
#pragma once

#include "engine/scene/Component.h"

/// Only stores the state; subclasses display it.
class ActivationScriptBase : public engine::Component {
    ENGINE_CLASS(ActivationScriptBase)
public:
    int State() const { return state; }
    virtual void SetState(int value) { state = value; }
    virtual bool Activated() const { return activated; }
    virtual void SetActivated(bool on) { activated = on; }

protected:
    int state = 0;

private:
    bool activated = false;
};

/// Tints images according to its state.
class ActivationScript : public ActivationScriptBase {
    ENGINE_CLASS(ActivationScript)
public:
    struct ElementState {
        ENGINE_RECORD(ElementState)
        engine::Handle<engine::SceneObject> go;
        bool colorEnabled = true;
        engine::Color color;
    };
    struct ElementStateArray {
        ENGINE_RECORD(ElementStateArray)
        std::string description;  // for logs
        std::vector<ElementState> elementsArray;
    };

    void SetState(int value) override;
    // With the default numbers, state 1 is on and 0 is off; a further state such as 2 also counts
    // as not activated.
    bool Activated() const override { return state == activeState; }
    void SetActivated(bool on) override { SetState(on ? activeState : inactiveState); }
    std::string StateString() const;
    void Init();

protected:
    void OnCreate() override { Init(); }

private:
    void UpdateStateObjects();

    std::vector<ElementStateArray> states;
    // Indexes into states. Only initState is clamped; an activeState or inactiveState outside the
    // list makes SetActivated leave the state as it is.
    int activeState = 1, inactiveState = 0, initState = 0;
    bool isInited = false;
};
