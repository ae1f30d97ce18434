#pragma once

#include "game/ui/binding/IModelBase.h"

/// Which tutorials the player has done.
class ITutorialsModel : public virtual IModelBase {
public:
    /// False until the hangar has found that no step is left.
    virtual bool AllTutorialsCompleted() const = 0;
    /// As of the last time that the hangar opened.
    virtual bool BattleTutorialCompleted() const = 0;
    virtual void SetAllTutorialsCompleted() = 0;
};
