// Tells the game server how a rewarded video ended. `screen` names the place that offered it.
#pragma once

#include "game/server/IManager.h"

/// The server pays the reward; `accepted` is called if it did.
void ReportVideoFinished(Http::IManager& http, std::string_view screen, Http::IManager::Callback accepted);
void ReportVideoCanceled(Http::IManager& http, std::string_view screen);
