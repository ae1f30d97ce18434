#pragma once

#include <algorithm>
#include <cstddef>
#include <utility>
#include <vector>

/// A reentrant handler list in subscription order; the same handler may be in it several times. Handlers may
/// be added and removed during a call: each one that stays is called once, and so are those added meanwhile.
template <class Handler>
class HandlerList {
public:
    void Add(const Handler& handler) { handlers.push_back(handler); }
    /// Removes the first occurrence.
    void Remove(const Handler& handler) {
        const auto known = std::find(handlers.begin(), handlers.end(), handler);
        if (known == handlers.end()) return;
        const std::ptrdiff_t index = known - handlers.begin();
        handlers.erase(known);
        for (Pass* pass = innermost; pass; pass = pass->outer) {
            if (index < pass->next) --pass->next;
        }
    }
    std::size_t Count() const { return handlers.size(); }

    /// Passes each handler to `call`, which may re-enter the list.
    template <class Call>
    void ForEach(Call&& call) {
        Pass pass(*this);
        while (pass.next < std::ssize(handlers)) {
            const Handler handler = handlers[pass.next++];
            call(handler);
        }
    }

private:
    struct Pass {
        explicit Pass(HandlerList& list) : list(list), outer(std::exchange(list.innermost, this)) {}
        ~Pass() { list.innermost = outer; }
        Pass(const Pass&) = delete;

        HandlerList& list;
        Pass* const outer;
        std::ptrdiff_t next = 0;
    };

    std::vector<Handler> handlers;
    Pass* innermost = nullptr;  // of the iterations in progress
};
