/*
 * Appends messages to one label through a static entry point that forwards to the registered
 * panel. Log works only after some panel's OnCreate has run; before that the message is replaced
 * by an error in the engine log.
 */
#include "game/app/developer/DebugPanel.h"

#include "engine/interface/Label.h"

ENGINE_MEMBERS(DebugPanel, engine::Component) {
    members.Required("wrapper", &DebugPanel::wrapper);
    members.Required("listLog", &DebugPanel::listLog);
    members.Operation("Clear", &DebugPanel::Clear);
    members.Operation("Toggle", &DebugPanel::Toggle);
}

void DebugPanel::OnCreate() {
    // A later panel neither takes over the messages nor activates its wrapper.
    if (Instance) return;
    Instance = this;
    wrapper->SetActive(true);
}

void DebugPanel::Log(std::string_view message) {
    if (!Instance) return engine::LogError("Instance = NULL. Cant Log to DebugPanel!");
    Instance->listLog->SetText(engine::Format("{0}{1}\n", Instance->listLog->GetText(), message));
}

void DebugPanel::Clear() {
    listLog->SetText("");
}

void DebugPanel::Toggle() {
    wrapper->SetActive(!wrapper->IsActive());
}
