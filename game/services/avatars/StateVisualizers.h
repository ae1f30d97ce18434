// The marks on avatars and clan rows. The states are flags.
#pragma once

#include "game/ui/widgets/state/StateVisualizer.h"

// None is 1, not 0, so it is a bit of its own and stays set when other flags are added: None |
// Online is 5.
ENGINE_ENUM(PlayerVisualState, None = 1, Self = 2, Online = 4, Offline = 8, Vip = 16)
ENGINE_ENUM(ClanVisualState, None = 1, Self = 2)
using VisualStateOfPlayer = VisualState<PlayerVisualState>;
using VisualStateOfClan = VisualState<ClanVisualState>;

class PlayerStateVisualizer : public StateVisualizer {
    ENGINE_CLASS(PlayerStateVisualizer)
public:
    // The assignment stores the state and passes the same value on. The base class has to be
    // named, since this method hides the one it calls.
    void SetState(PlayerVisualState state) { StateVisualizer::SetState(playerState = state, States); }

private:
    std::vector<VisualStateOfPlayer> States;
    PlayerVisualState playerState = PlayerVisualState::None;
};

class ClanStateVisualizer : public StateVisualizer {
    ENGINE_CLASS(ClanStateVisualizer)
public:
    void SetState(ClanVisualState state) { StateVisualizer::SetState(clanState = state, States); }

private:
    std::vector<VisualStateOfClan> States;
    ClanVisualState clanState = ClanVisualState::None;
};
