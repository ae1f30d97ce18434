/*
 * Keeps the screens of one kind findable by id and drops them when they are destroyed. Registering
 * gives the screen its id and subscribes to its ScreenDestroyed event; that event and an explicit
 * unregistration both end in ProcessScreenUnregister, so a derived layer can extend one pair of
 * methods for all cases.
 */
#pragma once

#include <map>

#include "engine/base/Log.h"
#include "engine/interface/UIRect.h"
#include "game/ui/windows/UIScreenController.h"

/// A registry of the screens of one kind, by id.
template <class Screen>
class UILayer : public engine::Component {
public:
    void RegisterScreen(const std::string& id, Screen& screen) {
        // The first registration stays in place; a duplicate is logged and its screen is left
        // untouched.
        if (registeredScreens.contains(id))
            engine::LogError("[UILayer] Screen controller is already registered for id: {0}", id);
        else
            ProcessScreenRegister(id, screen);
    }
    void UnregisterScreen(const std::string& id, Screen& screen) {
        if (registeredScreens.contains(id))
            ProcessScreenUnregister(id, screen);
        else
            engine::LogError("[UILayer] Screen controller isn't registered for id: {0}", id);
    }
    bool IsScreenRegistered(const std::string& id) const { return registeredScreens.contains(id); }
    /// Null when there is none.
    Screen* GetScreenById(const std::string& id) const {
        const auto found = registeredScreens.find(id);
        return found == registeredScreens.end() ? nullptr : found->second.Get();
    }

protected:
    virtual void ProcessScreenRegister(const std::string& id, Screen& screen) {
        // OnScreenDestroyed finds the entry through ScreenId(), so the screen's id has to equal
        // the key.
        screen.SetScreenId(id);
        registeredScreens[id] = screen;
        screen.ScreenDestroyed.Add(this, &UILayer::OnScreenDestroyed);
    }
    virtual void ProcessScreenUnregister(const std::string& id, Screen& screen) {
        screen.ScreenDestroyed.Remove(this, &UILayer::OnScreenDestroyed);
        registeredScreens.erase(id);
    }
    const std::map<std::string, engine::Handle<Screen>>& RegisteredScreens() const {
        return registeredScreens;
    }

private:
    void OnScreenDestroyed(UIScreenController& screen) {
        const std::string id = screen.ScreenId();
        // The cast holds because only ProcessScreenRegister subscribes this handler, and it takes
        // a Screen.
        if (IsScreenRegistered(id)) ProcessScreenUnregister(id, static_cast<Screen&>(screen));
    }

    std::map<std::string, engine::Handle<Screen>> registeredScreens;
};
