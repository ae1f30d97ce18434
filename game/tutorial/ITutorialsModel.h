#pragma once

#include "game/ui/IModelBase.h"

/// Which tutorials the player has done.
class ITutorialsModel : public virtual IModelBase {
public:
    virtual bool BattleTutorialCompleted() const = 0;
};
