#include "engine/scene/SceneObject.h"
#include "game/economy/bank/Products.h"

/// Shows its object only where it concerns somebody.
class StoreVisibility : public engine::Component {
    ENGINE_CLASS(StoreVisibility)
public:
    ENGINE_NESTED_ENUM(While,
                       StoreOpen,      // the bank sells something
                       StoreClosed,    // it sells nothing
                       VipObtainable)  // the player is a VIP or can buy VIP time

protected:
    void OnCreate() override {
        if (!Holds()) GetObject().SetActive(false);
    }

private:
    bool Holds() const {
        switch (shownWhile) {
            case While::StoreOpen:
                return Bank::IsOpen(*bankModel);
            case While::StoreClosed:
                return !Bank::IsOpen(*bankModel);
            case While::VipObtainable:
                return Bank::IsVipObtainable(*bankModel, *profile);
        }
        return true;
    }

    While shownWhile = While::StoreOpen;
    IBankModel* bankModel = nullptr;
    IProfile* profile = nullptr;
};

ENGINE_MEMBERS(StoreVisibility, engine::Component) {
    members.Field("shownWhile", &StoreVisibility::shownWhile);
    members.Service(&StoreVisibility::bankModel);
    members.Service(&StoreVisibility::profile);
}
