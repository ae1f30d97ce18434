// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include <string_view>

/// The strip at the top of the HUD.
class TopPanelValues {
public:
    static void SetEarnedGold(int) {}
    static void SetEarnedSilver(int) {}
    static void SetNickName(std::string_view) {}
};
