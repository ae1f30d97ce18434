#pragma once

#include "engine/scene/Component.h"

namespace Vequor::Loading {

/// Sets the state of the ActivationScript on the same object by ping: 1 is good, 2 normal, 3 bad.
class PingIndicator : public engine::Component {
    ENGINE_CLASS(PingIndicator)
public:
    void SetPing(int milliseconds);

protected:
    void OnStart() override;

private:
    void Show(int state);

    int pingGood = 100, pingNormal = 250;
    int state = 0;  // no ping yet
};

}  // namespace Vequor::Loading
