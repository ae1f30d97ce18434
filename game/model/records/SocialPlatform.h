#pragma once

#include "engine/base/Enum.h"

/// The social networks; Undefined for a player who is logged in nowhere.
ENGINE_ENUM(SocialPlatform, Undefined = 0, Facebook = 1, Vkontakte = 2, Odnoklassniki = 3, Mail = 4)
