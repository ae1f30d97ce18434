/*
 * Checks that ShopItemStorage asks for its items on first use and then keeps them, using a storage
 * that counts how often it is asked.
 */
#include <gtest/gtest.h>

#include "engine/scene/SceneObject.h"
#include "engine/scene/World.h"
#include "game/hangar/shops/ShopItemStorage.h"

struct Trinket {
    int Id() const { return id; }
    int id = 0;
};

class TrinketStorage : public ShopItemStorage<Trinket> {
    ENGINE_CLASS(TrinketStorage)
public:
    int productions = 0;

private:
    std::vector<std::shared_ptr<Trinket>> GetItems() override {
        ++productions;
        // The ids are out of order on purpose of the lookup: id 3 sits at index 1, while 1 is a
        // valid index but no item's id, so it must give null.
        return {std::make_shared<Trinket>(Trinket{7}), std::make_shared<Trinket>(Trinket{3})};
    }
};
ENGINE_MEMBERS(TrinketStorage, engine::Component) {}

TEST(ShopItemStorage, ProducesItsItemsOnceWhenTheyAreFirstNeeded) {
    engine::World world;
    auto& storage = engine::SceneObject::Create("Storage").Add<TrinketStorage>();
    EXPECT_EQ(storage.productions, 0);
    EXPECT_EQ(storage.GetItemById(3), storage.Items().at(1));
    EXPECT_EQ(storage.GetItemById(1), nullptr);
    EXPECT_EQ(storage.productions, 1);
}
