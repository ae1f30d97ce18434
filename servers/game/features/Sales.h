#pragma once

#include "servers/game/Catalogue.h"

/// The options' "DiscountOfferItems" at that time (in seconds since 1970): what they always offer, the weekend's sale, and the
/// switches of the season. See sales.json.
engine::Value OffersAt(const Catalogue& catalogue, double now);
