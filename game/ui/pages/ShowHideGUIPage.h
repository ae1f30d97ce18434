#pragma once

#include "engine/scene/SceneObject.h"
#include "game/app/Dispatcher.h"

/// A page that goes to its default position and hides once the texts are loaded.
class ShowHideGUIPage : public engine::Component {
    ENGINE_CLASS(ShowHideGUIPage)
public:
    void MoveToDefaultPosition() { GetObject().SetLocalPosition(defaultPagePosition); }
    void MoveToDefaultPositionAndShow();
    void Hide() { GetObject().SetActive(false); }

protected:
    void OnCreate() override;

private:
    void OnLocalizationLoaded(EventId, EventInfo*);

    engine::Vector3 defaultPagePosition;  // local
    Dispatcher::Subscriptions subscriptions;
};
