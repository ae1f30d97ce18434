#pragma once

#include <map>
#include <set>

#include "engine/scene/Component.h"

/// Its children are the places of the map's pick-ups, numbered from 1 in their names: "Point1", "Point2"...
class BonusPoints : public engine::Component {
    ENGINE_CLASS(BonusPoints)
public:
    /// Stands for no point.
    static constexpr int kNoPoint = 0;

    inline static engine::Handle<BonusPoints> instance;

    /// kNoPoint when all are occupied, or the map has none.
    static int GetFreeRandomPointIndex();
    /// In front of the own vehicle, if possible.
    static int GetTutorialFreeRandomPointIndex();
    /// An engine::Error for an unknown number.
    static engine::Vector3 GetPointPosition(int index);
    static void LockPoint(int index);
    static void UnlockPoint(int index);

protected:
    void OnCreate() override;

private:
    static constexpr float TUTORIAL_BONUS_RANGE_COS = 0.5f;

    static std::vector<int> FreePoints();

    std::map<int, engine::Handle<engine::SceneObject>> points;
    std::set<int> occupied;
};
