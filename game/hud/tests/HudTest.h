// A real battle in which the bots stand still, so that only the test makes things happen.
#pragma once

#include <gmock/gmock.h>

#include "engine/scene/World.h"
#include "game/battle/BattleController.h"
#include "game/model/IProfile.h"
#include "game/playtest/Playtest.h"
#include "game/playtest/Screen.h"
#include "game/vehicle/VehicleController.h"

struct HudTest : testing::Test {
    /// `setup` are script lines before the start.
    void EnterBattle(const std::string& setup = "", const std::string& mode = "Deathmatch") {
        test.Run("data options GameData/maxInactivityTime 600\n" + setup + "\nstart\nmode " + mode +
                 "\ninclude parts/enter-battle");
        const bool isFull = test.Host().RunUntil([] {
            for (const auto& bot : BattleController::vehicles->GetBotVehicles())
                bot->SetEnabled(false);  // before it can fire
            return BattleController::vehicles->IsCompletelyFilled();
        });
        ASSERT_TRUE(isFull);
    }

    static VehicleController& Me() { return *BattleController::MyVehicle(); }
    static VehicleController& Bot(std::size_t index) {
        return *BattleController::vehicles->GetBotVehicles().at(index);
    }
    template <class T>
    static T& Find() {
        return *engine::World::Current().Find<T>(true);
    }
    /// The texts of the visible elements that a selector matches.
    static std::vector<std::string> Texts(std::string_view selector) {
        std::vector<std::string> texts;
        for (const engine::SceneObject* element : playtest::FindElements(selector))
            texts.push_back(playtest::TextOf(*element));
        return texts;
    }

    playtest::Playtest test;
};
