// What clients can ask. A feature has one file with its requests and a list of them, which stands in AllRequests:
//
//     void BuyTank(Call& call) {
//         const std::int64_t id = call.form.Number("id");
//         call.player->Pay(call.catalogue.Tank(id)["price"]);
//         ...
//     }
//     std::span<const Request> ShopRequests() {
//         static constexpr Request requests[] = {{"/shop/buyTank", Access::Player, BuyTank}};
//         return requests;
//     }
//
// Everything that one request changes is stored together with its answer, or not at all.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Value.h"
#include "engine/system/WebRequest.h"
#include "game/server/Error.h"

class Catalogue;
class Database;
class Player;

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
    std::string session;  // the stored name of the session; empty without one
    engine::Value answer = engine::Value::Table();

    // Only for those that browsers and other servers ask:
    int httpStatus = 200;
    std::string page = {};  // HTML, sent in place of the answer
};

enum class Access {
    Player,   // signed by a client, in a session
    Client,   // signed by a client, with a session or not
    Anybody,  // browsers and other servers
};

struct Request {
    std::string_view path;
    Access access;
    void (*run)(Call& call);
};

std::span<const Request> StartRequests();
std::span<const Request> PlayerRequests();
std::span<const Request> AccountRequests();
std::span<const Request> BattleRequests();
std::span<const Request> ShopRequests();

/// Null when nobody answers to that path.
const Request* FindRequest(std::string_view path);

/// Pays what is left to pay for battles whose end was never told: those that began before that time, but for the one in
/// that room.
void SettleBattles(const Call& call, double before, std::string_view exceptRoom = {});
