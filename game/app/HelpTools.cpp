/*
 * Opens web pages, with a message to the player on failure, and builds bundle paths.
 */
#include "game/app/HelpTools.h"

#include "engine/base/Culture.h"
#include "engine/scene/Workers.h"
#include "engine/system/Device.h"
#include "game/model/Game.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/MessageBox.h"

void HelpTools::OpenURL(std::string_view url) {
    engine::OpenUrl(url, [] {
        // Moves to the main thread before touching the message box.
        engine::RunOnMainThread([] {
            if (MessageBox::Instance)
                MessageBox::Instance->Show(IMessageBox::Type::Info, Localizer::GetText("CantOpenPage"));
        });
    });
}

std::string HelpTools::GameBundle(std::string_view bundle) {
    // Built once, on the first call; the invariant culture keeps it independent of the device's
    // language.
    static const std::string folder =
        engine::Culture::Invariant().Lower(engine::NameOf(kThisInterface)) + "/";
    return folder + std::string(bundle);
}
