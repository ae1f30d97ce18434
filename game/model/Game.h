// The titles of the game family.
#pragma once

#include "engine/base/Enum.h"

// clang-format off
/// Titles and store editions as a set: a title is one bit, an edition adds the store's.
ENGINE_ENUM(Game,
    Undefined = 0, Pelmora = 1, Velloa = 2, Durnik = 4, Fenlow = 8, Quastel = 16, Merrowin = 32, Velloa2 = 128,
    Pomble = 256, Lorvex = 4096, Trandel = 65536, Skellan = 1048576, Rotmire = 16777216,
    AmazonBuild = 131072, XiaomiBuild = 262144,
    PelmoraAmazon = 131073, QuastelAmazon = 131088, PombleAmazon = 131328, LorvexAmazon = 135168,
    SkellanAmazon = 1179648, TrandelAmazon = 196608, RotmireAmazon = 16908288, VelloaAmazon = 131074,
    DurnikAmazon = 131076, FenlowAmazon = 131080, MerrowinAmazon = 131104, Velloa2Amazon = 131200,
    VelloaXiaomi = 262146, Velloa2Xiaomi = 262272,
    Tanks = 403, Cars = 65540, Aircrafts = 1048584, All = 17895871)

/// A title as the key of tables, and as the name of its asset folders.
ENGINE_ENUM(Interface,
    Pelmora = 0, Quastel = 1, Pomble = 2, Lorvex = 3, Trandel = 4, Skellan = 5, Rotmire = 6, Velloa = 7,
    Durnik = 8, Fenlow = 9, Merrowin = 10, Velloa2 = 14)
// clang-format on

/// The title of this build.
inline constexpr Interface kThisInterface = Interface::Velloa2;
