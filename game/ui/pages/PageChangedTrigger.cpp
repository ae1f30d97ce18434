/*
 * Listens for UIPageChanged and passes the ids of the opened and the previous window to every
 * trigger, which runs its calls for those it lists.
 */
#include "game/ui/pages/PageChangedTrigger.h"

#include "game/ui/windows/UIFrame.h"

ENGINE_MEMBERS(PageChangedTrigger::PageTrigger) {
    members.Field("name", &PageTrigger::name);
    members.Field("pages", &PageTrigger::pages);
    members.Field("onOpen", &PageTrigger::onOpen);
    members.Field("onClose", &PageTrigger::onClose);
}

ENGINE_MEMBERS(PageChangedTrigger, engine::Component) {
    members.Field("pageTriggers", &PageChangedTrigger::pageTriggers);
}

void PageChangedTrigger::OnCreate() {
    subscriptions.Add(EventId::UIPageChanged, {this, &PageChangedTrigger::OnPageChanged});
}

void PageChangedTrigger::OnPageChanged(EventId, EventInfo* info) {
    const auto pages = info->As<PageEvent>();
    for (PageTrigger& trigger : pageTriggers)
        trigger.HandlePages(pages.opened.ToText(), pages.before.ToText());
}

void PageChangedTrigger::PageTrigger::HandlePages(std::string_view newPage, std::string_view oldPage) {
    // Each listed page is checked by itself, in list order. With pages A and B, a change from A to
    // B runs onClose and then onOpen.
    for (const auto& page : pages) {
        const std::string& id = UIFrame::IdOf(page);
        if (id == newPage)
            onOpen();
        else if (id == oldPage)
            onClose();
    }
}
