#pragma once

#include "engine/scene/Component.h"

namespace Http {
class IManager;
}

/// The licence agreement dialog. The loading flow closes it and continues once the server has recorded the acceptance.
class EULAController : public engine::Component {
    ENGINE_CLASS(EULAController)
public:
    void OnBtnAcceptClick();

private:
    engine::Handle<engine::SceneObject> dialogBox;
    Http::IManager* http = nullptr;
};
