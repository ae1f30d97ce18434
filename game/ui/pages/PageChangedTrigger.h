#pragma once

#include "engine/base/ActionList.h"
#include "engine/content/Template.h"
#include "game/app/Dispatcher.h"

/// Runs configured calls when certain windows open or close.
class PageChangedTrigger : public engine::Component {
    ENGINE_CLASS(PageChangedTrigger)
public:
    struct PageTrigger {
        ENGINE_RECORD(PageTrigger)
        /// Takes screen ids; empty for none. A window that is both counts as opened.
        void HandlePages(std::string_view newPage, std::string_view oldPage);

        std::string name;  // for documentation only
        std::vector<std::shared_ptr<engine::Template>> pages;
        engine::ActionList<> onOpen, onClose;
    };

protected:
    void OnCreate() override;

private:
    void OnPageChanged(EventId, EventInfo* info);

    std::vector<PageTrigger> pageTriggers;
    Dispatcher::Subscriptions subscriptions;
};
