// The list of the profile's kits, whose entries open their info pages.
#pragma once

#include "engine/interface/Label.h"
#include "engine/interface/UIImage.h"
#include "game/economy/bank/BankTab.h"
#include "game/economy/kits/Kits.h"
#include "game/ui/binding/adapters/BuiltInAdapters.h"

class PriceRenderer;
class UIFrame;

namespace BankKits {

/// An entry. It counts down to its kit's end and then removes itself.
class KitBehaviour : public engine::Component {
    ENGINE_CLASS(KitBehaviour)
public:
    /// `detailsPage` is the window with its KitInfoPage.
    void Initialize(std::shared_ptr<KitData> shown, std::shared_ptr<engine::Template> detailsPage);
    void OpenDetails();

private:
    void OnTimerTick(EventId = EventId::Manual, EventInfo* = nullptr);

    engine::Handle<engine::Label> lblTitle, lblTimeRemains;
    engine::Handle<PriceRenderer> priceRenderer;  // for currency kits
    engine::Handle<engine::UIImage> preview;      // for vehicle kits
    std::shared_ptr<SpriteEntityToStageUISpriteAdapterOptions> atlases;
    std::shared_ptr<KitData> kit;
    std::shared_ptr<engine::Template> page;
    UIFrame* uiFrame = nullptr;
    Dispatcher::Subscriptions subscriptions;
};

}  // namespace BankKits

/// The list ends at the first kit that isn't offered now.
class KitsBankTab : public BankTab {
    ENGINE_CLASS(KitsBankTab)
public:
    struct KitTemplate {
        ENGINE_RECORD(KitTemplate)
        std::string name;  // the kit's key
        BankKits::Type type = {};
        engine::TemplateOf<BankKits::KitBehaviour> entryTemplate;
        std::shared_ptr<engine::Template> detailsPageTemplate;
    };

protected:
    void OnCreate() override;
    void FillTab() override;

private:
    const KitTemplate* GetKitTemplate(BankKits::Type type, std::string_view name) const;

    std::vector<KitTemplate> kitTemplates;
};
