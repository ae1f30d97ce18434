// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/ui/binding/IModelBase.h"

/// Which tutorials the player has done.
class ITutorialsModel : public virtual IModelBase {
public:
    virtual bool BattleTutorialCompleted() const = 0;
    virtual bool AllTutorialsCompleted() const = 0;
};
