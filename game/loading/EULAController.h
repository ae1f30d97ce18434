#pragma once

#include "engine/scene/Component.h"

namespace Http {
class IManager;
}

/// The licence agreement. The loading flow goes on, and takes the dialog away, once the server has the player's word.
class EULAController : public engine::Component {
    ENGINE_CLASS(EULAController)
public:
    void OnBtnAcceptClick();

private:
    engine::Handle<engine::SceneObject> dialogBox;
    Http::IManager* http = nullptr;
};
