// A message of the game server for the hangar, from the profile's "Notifications".
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/Enum.h"
#include "engine/base/Value.h"
#include "game/model/records/BankRecords.h"

namespace engine {
class Texture;
}

/// Names of enum values are read in any case; a missing or unknown one gives the first value.
namespace Vequor::Notifications::Models {

ENGINE_ENUM(Button, OK = 0, Close = 1, Acquire = 2, Action = 3)
ENGINE_ENUM(Type, URL = 0, Page = 1)
ENGINE_ENUM(Page, Shop = 0, Bank = 1, Map = 2)
ENGINE_ENUM(ShopTab, Tank = 0, Camouflage = 1, Decal = 2)

/// What a button of the kind Action does.
struct Action {
    Type type = {};
    std::string value;  // the URL, the id of a shop's item, or a product's name
    Page location = {};
    ShopTab tab = {};              // for Page::Shop
    ProductType productType = {};  // for Page::Bank
};

struct ActionButton {
    Button button = {};
    Action action;
};

struct Notification {
    static Notification Parse(const engine::Value& json);

    int id = 0;
    std::string header, text;
    std::string imageUri;  // a web URL, or empty
    std::vector<ActionButton> buttons;
    std::shared_ptr<engine::Texture> texture;  // null without an image
    bool loaded = false;                       // the image's download has succeeded or failed
};

}  // namespace Vequor::Notifications::Models
