/*
 * Creates a kit only when its id is on the list of the given level, and returns nullptr otherwise.
 */
#include "game/economy/kits/BankKitsFactory.h"

#include <algorithm>
#include <iterator>

namespace BankKits {
namespace {

constexpr std::string_view NEWBIE_KITS[] = {"vequor.vip_kit", "vequor.gold_kit", "vequor.vehicle_kit"};
constexpr std::string_view PRO_KITS[] = {"vequor.gold_kit", "vequor.silver_kit", "vequor.vehicle_next_kit",
                                         "vequor.vehicle_after_next_kit"};

class KnownKit : public Kit {
public:
    KnownKit(std::string_view id, engine::Value description) : id(id), description(std::move(description)) {}
    const std::string& ID() const override { return id; }

private:
    // An own copy, since the id arrives as a string_view that may not outlive the call.
    const std::string id;
    const engine::Value description;
};

template <std::size_t size>
bool Has(const std::string_view (&kits)[size], std::string_view id) {
    return std::find(std::begin(kits), std::end(kits), id) != std::end(kits);
}

}  // namespace

// Any level but Newbie is checked against PRO_KITS. So vequor.silver_kit gives nullptr for Newbie
// and a KnownKit for Pro.
std::shared_ptr<Kit> Factory::Get(Type level, std::string_view id, const engine::Value& kitObject) {
    if (level == Type::Newbie ? !Has(NEWBIE_KITS, id) : !Has(PRO_KITS, id)) return nullptr;
    return std::make_shared<KnownKit>(id, kitObject);
}

}  // namespace BankKits
