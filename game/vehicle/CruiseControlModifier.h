#pragma once

class MainBattleStateModel;

namespace VehicleOptions {

/// A filter on an input axis.
class IValueModifier {
public:
    virtual ~IValueModifier() = default;
    virtual float ModifyValue(float value) = 0;
};

/// Holds full throttle while cruise control is on. A firm backward input switches it off.
class CruiseControlModifier : public IValueModifier {
public:
    static constexpr float DISABLING_THRESHOLD = -0.5f;

    explicit CruiseControlModifier(MainBattleStateModel& mainBattleStateModel)
        : mainBattleStateModel(mainBattleStateModel) {}

    float ModifyValue(float value) override;

private:
    MainBattleStateModel& mainBattleStateModel;
};

}  // namespace VehicleOptions
