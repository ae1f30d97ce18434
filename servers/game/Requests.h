// What clients can ask. A feature is one file, which nobody else needs to know:
//
//     /// {tankId}
//     void BuyTank(Call& call) {
//         const Value& tank = call.catalogue.Tank(call.form.Number("tankId"));
//         if (tank.IsNone() || call.player->Level() < tank["availabilityLevel"].ToInt())
//             throw Refusal{Http::Error::InternalInvalidParameters};
//         call.player->Pay(tank["price"]);
//         ...
//     }
//     const Requests shop{{"/shop/buyTank", Access::Player, BuyTank}};
//
// Everything that one request changes is stored together with its answer, or not at all. What it changes of the player
// reaches the client by itself.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Value.h"
#include "engine/system/WebRequest.h"
#include "game/server/Error.h"
#include "servers/game/Catalogue.h"
#include "servers/game/Database.h"
#include "servers/game/Player.h"

/// Raised by a request that can't be: nothing of it is done, and the client learns why.
struct Refusal {
    Http::Error error;
};

/// The fields of a form.
class Form {
public:
    explicit Form(std::string_view encoded);
    /// Empty when there is none.
    std::string_view operator[](std::string_view name) const;
    std::int64_t Number(std::string_view name) const;  // 0 when it is none
    std::vector<std::string_view> All(std::string_view name) const;
    /// Refuses what is no JSON table.
    engine::Value Json(std::string_view name) const;
    static engine::Value ToTable(std::string_view json);
    const engine::WebForm& Fields() const { return form; }

private:
    engine::WebForm form;
};

struct Call {
    const Form& form;
    Database& database;
    const Catalogue& catalogue;
    double now;           // in seconds since 1970
    Player* player;       // whose session it is; null when the request needs none
    std::string session;  // its stored name
    engine::Value answer = engine::Value::Table();

    // Only for those that browsers and other servers ask:
    int httpStatus = 200;
    std::string page = {};  // HTML, sent in place of the answer
};

enum class Access {
    Player,   // signed by a client, in a session
    Client,   // signed by a client, whoever plays
    Anybody,  // browsers and other servers
};

struct Request {
    std::string_view path;
    Access access;
    void (*run)(Call& call);
};

/// Offers them from the start of the program on.
class Requests {
public:
    Requests(std::initializer_list<Request> requests);
    /// Null when nobody answers to that path.
    static const Request* Find(std::string_view path);
};

/// Pays what is left to pay for battles whose end was never told: those that began before that time, but for that one.
void SettleBattles(const Call& call, double before, std::int64_t except = 0);
