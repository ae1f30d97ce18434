#pragma once

/// Puts prices into texts.
class PriceLocalizationAgent {};
