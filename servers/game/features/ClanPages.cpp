// The player's own web page, and those on which clans are founded, found, joined and run. The game opens them with its
// session token; their forms post back to the same page.
#include "engine/base/Culture.h"
#include "engine/base/Format.h"
#include "game/model/SharedRules.h"
#include "servers/game/Ranking.h"
#include "servers/game/Requests.h"
#include "servers/game/features/Cards.h"
#include "servers/game/features/Clans.h"
#include "servers/game/features/Locale.h"

using engine::Format;
using engine::Value;

namespace {

constexpr int kClansListed = 30;

constexpr const char* kPage = R"(<!doctype html>
<html lang="{0}"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<meta name="referrer" content="no-referrer"><title>{1}</title>
<style>body {{ font: 18px sans-serif; max-width: 38em; margin: 2em auto; padding: 0 1em; background: #141b20; color: #f4f7f8 }}
h1, .emblem, a {{ color: #ffc43c }} small {{ color: #9fb0b8 }} .emblem {{ font-size: 1.5em }}
.notice {{ background: #7c1f14; padding: .6em 1em }} table {{ width: 100%; border-spacing: 0 4px }}
td {{ background: #26323a; padding: .5em .7em; overflow-wrap: anywhere }} td:last-child {{ text-align: right; white-space: nowrap }}
td form {{ display: inline }} input, button {{ font: inherit; padding: .4em .8em; margin: .2em 0; border: 0 }}
button {{ background: #ffb92e; color: #3b1d02; cursor: pointer }} label {{ margin-right: .5em; white-space: nowrap }}</style>
{2}</html>)";

std::string EscapeHtml(std::string_view text) {
    std::string escaped;
    for (const char c : text)
        escaped += std::string_view("&<>\"'").find(c) == std::string_view::npos ? std::string(1, c)
                                                                                : Format("&#{0};", int{c});
    return escaped;
}

/// One page for the player whose token came with the request. Everything that a player wrote goes through EscapeHtml.
class ClanPage {
public:
    explicit ClanPage(Call& call)
        : call(call),
          player(call.PlayerById(call.PlayerIdOfToken(call.form["token"]))),
          language(LanguageCode(call, player)) {
        if (call.http.method == "POST") Act();
    }

    bool IsInClan() const { return player["ClanInfo"].Size() > 0; }

    void ShowPlayer() {
        html += Format("<h1>{0}</h1><table>", EscapeHtml(player["NickName"].ToText()));
        const std::pair<const char*, std::int64_t> figures[] = {
            {"playerId", player.Id()},
            {"level", player.Level()},
            {"experience", player["Experience"].ToLong()},
            {"tanks", std::ssize(player["Tanks"].Members())}};
        for (const auto& [key, number] : figures)
            html += Format("<tr><td>{0}<td>{1}", Text(key), number);
        html += "</table><p>" + (IsInClan() ? Link("myClan", "myClan") : Link("searchClans", "clans"));
        Finish("account");
    }

    void ShowMyClan() {
        const Value clan = player["ClanInfo"];
        const bool isCommander = CommandedClan(call, player.Id()) != 0;
        html += Format("<h1>{0} {1}</h1><p>{2}</p><h2>{3} {4}</h2><table>", Emblem(clan["image"]),
                       EscapeHtml(clan["name"].ToText()), EscapeHtml(clan["slogan"].ToText()),
                       Text("members"), Size(clan));
        const Value members = call.database.Run(
            "SELECT player, rank FROM clanMembers WHERE clan = ? ORDER BY rank, joined", {clan["id"]});
        for (const Value& member : members.Items()) {
            std::string controls = isCommander ? Button("dismiss", member["player"]) : "";
            if (member["rank"].ToText() == "Commander") controls = Text("commander");
            AddPlayer(PlayerCard(call, member["player"].ToLong()), controls);
        }
        html += "</table>";
        const Value requests = ClanRequestsTo(call, player.Id());
        if (requests.Size() > 0) html += Format("<h2>{0}</h2><table>", Text("requests"));
        for (const Value& request : requests.Items())
            AddPlayer(request,
                      Button("approve", request["requestId"]) + " " + Button("reject", request["requestId"]));
        if (requests.Size() > 0) html += "</table>";
        html += "<p>" + Button("leave", clan["id"]) + "<p>" + Link("searchClans", "clans");
        Finish();
    }

    void ShowSearch() {
        const std::string_view query =
            call.form["name"].empty() || !call.form["action"].empty() ? call.pathTail : call.form["name"];
        html += Format(
            R"(<h1>{0}</h1><form action="/public/profile/searchClans">{1}<input name="name" value="{2}" aria-label="{3}"> <button>{3}</button></form>)",
            Text("clans"), Token(), EscapeHtml(query), Text("search"));
        const Value found = call.database.Run(
            "SELECT id FROM clans LEFT JOIN scores ON board = ?4 AND owner = id "
            "WHERE instr(nameKey, ?1) > 0 OR name = ?2 ORDER BY name = ?2 DESC, score DESC, id LIMIT ?3",
            {engine::Culture::Invariant().Lower(query), query, kClansListed, kClansBoard});
        const Value appliedTo =
            call.database.First("SELECT clan FROM clanRequests WHERE player = ?", {player.Id()})["clan"];
        html += found.Size() > 0 ? "<table>" : "<p>" + Text("nothingFound") + "<table>";
        for (const Value& row : found.Items()) {
            const Value clan = ClanCard(call, row["id"].ToLong());
            html +=
                Format("<tr><td>{0}<td><b>{1}</b><br><small>{2}</small><td>{3}<td>{4}", Emblem(clan["image"]),
                       EscapeHtml(clan["name"].ToText()), EscapeHtml(clan["slogan"].ToText()), Size(clan),
                       IsInClan()               ? ""
                       : row["id"] == appliedTo ? Text("applied")
                                                : Button("apply", row["id"]));
        }
        html += "</table>";
        if (IsInClan())
            html += "<p>" + Link("myClan", "myClan");
        else
            AddFoundingForm();
        Finish();
    }

private:
    /// A refusal is shown on the page, and rolls back only the action.
    void Act() {
        const std::string_view action = call.form["action"];
        const std::int64_t id = call.form.Number("id");
        try {
            Transaction savepoint(call.database);
            if (action == "found")
                FoundClan(call, player, call.form["name"], call.form["slogan"], call.form.Number("emblem"));
            if (action == "apply") ApplyToClan(call, player, id);
            if (action == "approve" || action == "reject")
                AnswerClanRequest(call, player, id, action == "approve");
            if (action == "dismiss") DismissFromClan(call, player, id);
            if (action == "leave" && id == ClanOf(call, player.Id())) LeaveClan(call, player);
            savepoint.Commit();
        } catch (const Refusal& refusal) {
            const std::string reason = Text(engine::NameOf(refusal.error));
            html += Format(R"(<p class="notice">{0}</p>)", reason.empty() ? Text("refused") : reason);
        }
    }

    void AddPlayer(const Value& card, const std::string& controls) {
        html += Format("<tr><td>{0} <small>{1} {2}</small><td>{3}", EscapeHtml(card["nickName"].ToText()),
                       Text("level"), std::max(SharedRules::LevelForExperience(card["score"].ToLong()), 1),
                       controls);
    }

    void AddFoundingForm() {
        html += Format(R"(<h2>{0}</h2><form method="post" action="/public/profile/myClan">{1})"
                       R"(<input name="name" required minlength="3" maxlength="20" placeholder="{2}"> )"
                       R"(<input name="slogan" maxlength="60" placeholder="{3}"><p>)",
                       Text("found"), Token(), Text("name"), Text("slogan"));
        for (int number = 1; number <= std::ssize(Emblems().Items()); ++number)
            html += Format(R"(<label><input type="radio" name="emblem" value="{0}"{1}> {2}</label> )", number,
                           number == 1 ? " checked" : "", Emblem(std::to_string(number)));
        html += Format(R"(<p><button name="action" value="found">{0}</button></form>)", Text("found"));
    }

    void Finish(std::string_view title = "clans") { call.page = Format(kPage, language, Text(title), html); }

    std::string Text(std::string_view key) const {
        return EscapeHtml(call.catalogue.File("clanPages")[key][language].ToText());
    }
    std::string Token() const {
        return Format(R"(<input type="hidden" name="token" value="{0}">)", EscapeHtml(call.form["token"]));
    }
    std::string Button(std::string_view action, const Value& id) const {
        return Format(
            R"(<form method="post">{0}<input type="hidden" name="id" value="{1}"><button name="action" value="{2}">{3}</button></form>)",
            Token(), id.ToLong(), action, Text(action));
    }
    std::string Link(std::string_view page, std::string_view text) const {
        return Format(R"(<a href="/public/profile/{0}?token={1}">{2}</a>)", page,
                      EscapeHtml(call.form["token"]), Text(text));
    }
    const Value& Emblems() const { return call.catalogue.File("social")["emblems"]; }
    std::string Emblem(const Value& image) const {
        return Format(R"(<span class="emblem">{0}</span>)",
                      Emblems()[std::atoi(std::string(image.ToText()).c_str()) - 1].ToText());
    }
    std::string Size(const Value& clan) const {
        return Format("{0}/{1}", clan["membersCount"].ToInt(),
                      call.catalogue.Rule("ClanSettings/maxMembers").ToInt());
    }

    Call& call;
    Player& player;
    const std::string language;
    std::string html;
};

void MyAccount(Call& call) {
    ClanPage(call).ShowPlayer();
}

void MyClan(Call& call) {
    ClanPage page(call);
    page.IsInClan() ? page.ShowMyClan() : page.ShowSearch();
}

void SearchClans(Call& call) {
    ClanPage(call).ShowSearch();
}

const RegisterFeature clanPages({.name = "clanPages",
                                 .requests = {
                                     {"/public/profile/", Access::Anybody, MyAccount},
                                     {"/public/profile/myClan", Access::Anybody, MyClan},
                                     {"/public/profile/searchClans", Access::Anybody, SearchClans},
                                     {"/public/profile/searchClans/*", Access::Anybody, SearchClans}}});

}  // namespace
