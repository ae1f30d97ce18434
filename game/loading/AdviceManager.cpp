#include "game/loading/AdviceManager.h"

#include "engine/base/Log.h"
#include "game/ui/localization/Localizer.h"
#include "game/util/CollectionExtensions.h"

ENGINE_MEMBERS(AdviceManager, engine::Component) {
    members.Field("advices", &AdviceManager::advices);
}

std::string AdviceManager::GetRandomAdvice() const {
    if (advices.empty()) {
        engine::LogError("Can't get advice, some var not defined. advices = not null, advices.Count = 0");
        return {};
    }
    return Localizer::GetText("advice_" + std::to_string(CollectionExtensions::GetRandomItem(advices)));
}
