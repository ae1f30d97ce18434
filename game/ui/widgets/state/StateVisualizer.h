// Shows groups of objects by a set of flags. A feature derives a component for its own enumeration:
//
//     using VisualStateOfClan = VisualState<ClanVisualState>;    // a field std::vector<VisualStateOfClan> States
//     void ClanStateVisualizer::SetState(ClanVisualState state) { StateVisualizer::SetState(state, States); }
#pragma once

#include <algorithm>

#include "game/ui/widgets/ObjectList.h"
#include "game/util/MiscTools.h"

/// Objects that are active exactly while all the flags are set.
template <engine::NamedEnum T>
struct VisualState {
    static const engine::ClassInfo& Class() {
        static const engine::ClassInfo& info = engine::Members<VisualState>::Declare(
            "VisualState", nullptr, [](engine::Members<VisualState>& members) {
                members.Field("states", &VisualState::states);
                members.Field("sceneObjectsToSetActive", &VisualState::sceneObjectsToSetActive);
            });
        return info;
    }

    std::vector<T> states;
    ObjectList sceneObjectsToSetActive;
};

class StateVisualizer : public engine::Component {
    ENGINE_CLASS(StateVisualizer)
public:
    /// An object that is listed twice ends as the later entry says.
    template <class T>
    static void SetState(T state, const std::vector<VisualState<T>>& visualStates) {
        for (const VisualState<T>& visual : visualStates) {
            const bool isSatisfied =
                std::ranges::all_of(visual.states, [&](T flag) { return engine::Has(state, flag); });
            MiscTools::SetObjectsActivity(visual.sceneObjectsToSetActive, isSatisfied);
        }
    }
};
