// The player's own web page, and those on which clans are founded, found, joined and run.
#include "engine/base/Culture.h"
#include "engine/base/Format.h"
#include "engine/base/Text.h"
#include "game/model/SharedRules.h"
#include "servers/game/Ranking.h"
#include "servers/game/Requests.h"
#include "servers/game/WebPage.h"
#include "servers/game/features/Cards.h"
#include "servers/game/features/Clans.h"

using engine::Format;
using engine::Value;

namespace {

constexpr int kClansListed = 30;
// The same paths are written out again in the registration at the end. Both must change together,
// since forms and redirects use these.
constexpr std::string_view kMyClan = "/public/profile/myClan", kSearch = "/public/profile/searchClans";

/// Everything that a player wrote goes through EscapeHtml.
class ClanPage : public WebPage {
public:
    using WebPage::WebPage;

    void ShowPlayer() {
        const Player& player = *call.player;
        const std::pair<const char*, std::int64_t> figures[] = {
            {"playerId", player.Id()},
            {"level", player.Level()},
            {"experience", player["Experience"].ToLong()},
            {"tanks", std::ssize(player["Tanks"].Members())}};
        std::string html = Format("<h1>{0}</h1><ul>", EscapeHtml(player["NickName"].ToText()));
        for (const auto& [key, number] : figures)
            html += Format(R"(<li><div>{0}</div><b class="number">{1}</b>)", Text(key), number);
        Show("account", html + "</ul>");
    }

    void ShowMyClan() {
        const Value& clan = Clan();
        const bool isCommander = CommandedClan(call, call.player->Id()) != 0;
        std::string html = Format("<h1>{0} {1}</h1><p>{2}</p><h2>{3} {4}</h2><ul>", Emblem(clan["image"]),
                                  EscapeHtml(clan["name"].ToText()), EscapeHtml(clan["slogan"].ToText()),
                                  Text("members"), Size(clan));
        // ORDER BY rank relies on the spelling: "Commander" sorts before "Fighter", so the
        // commander heads the list and the rest follow by the time they joined.
        const Value members = call.database.Run(
            "SELECT player, rank FROM clanMembers WHERE clan = ? ORDER BY rank, joined", {clan["id"]});
        for (const Value& member : members.Items()) {
            std::string controls = isCommander ? AskingButton("dismiss", member["player"]) : "";
            // Overwrites the dismiss button in the commander's own row, so he is not offered to
            // dismiss himself. Other viewers see the label too.
            if (member["rank"].ToText() == "Commander") controls = Text("commander");
            html += PlayerRow(PlayerCard(call, member["player"].ToLong()), controls);
        }
        html += "</ul>";
        // Empty for a viewer who commands no clan, so heading and list vanish without a test of
        // his rank. Each entry is a player card with a requestId added, which PlayerRow can take
        // as it is.
        const Value requests = ClanRequestsTo(call, call.player->Id());
        if (requests.Size() > 0) html += Format("<h2>{0}</h2><ul>", Text("requests"));
        for (const Value& request : requests.Items())
            html += PlayerRow(request, ActingButton("approve", request["requestId"], kMyClan) +
                                           ActingButton("reject", request["requestId"], kMyClan));
        if (requests.Size() > 0) html += "</ul>";
        Show("myClan", html + R"(<div class="actions">)" + AskingButton("leave", clan["id"]) + "</div>");
    }

    void AskBeforeLeaving() {
        const Value& clan = Clan();
        // With a count of 1 he is the last member, and LeaveClan will delete the clan; the extra
        // sentence is for that case.
        Ask("leave", clan["id"],
            Format("<h1>{0}</h1><p>{1} <b>{2}</b></p><p>{3}</p>", Text("askLeave"), Emblem(clan["image"]),
                   EscapeHtml(clan["name"].ToText()),
                   clan["membersCount"].ToInt() == 1 ? Text("askDissolve") : ""));
    }

    void AskBeforeDismissing(std::int64_t member) {
        Ask("dismiss", member,
            Format("<h1>{0}</h1><ul>{1}</ul>", Text("askDismiss"), PlayerRow(PlayerCard(call, member), "")));
    }

    /// Also for those who are not logged in: an address that players share.
    void ShowSearch() {
        // A name from the form wins over the rest of the path, which serves addresses such as
        // /public/profile/searchClans/Name.
        const std::string_view query =
            engine::Trim(call.form["name"].empty() ? call.pathTail : call.form["name"]);
        std::string html = Format(
            R"(<h1>{0}</h1><form action="{1}"><input name="name" value="{2}" aria-label="{3}"><button>{3}</button></form>)",
            Text("clans"), kSearch, EscapeHtml(query), Text("search"));
        // ?1, in lower case, is sought anywhere in nameKey; ?2 is the name as typed, and an exact
        // match sorts to the top whatever its score. An empty query matches each clan, as instr
        // finds an empty text at 1, so the page then lists the 30 with the highest scores. LEFT
        // JOIN keeps clans without a score; SQLite puts their NULL last in descending order.
        const Value found = call.database.Run(
            "SELECT id FROM clans LEFT JOIN scores ON board = ?4 AND owner = id "
            "WHERE instr(nameKey, ?1) > 0 OR name = ?2 ORDER BY name = ?2 DESC, score DESC, id LIMIT ?3",
            {engine::Culture::Invariant().Lower(query), query, kClansListed, kClansBoard});
        // The null test has to come first, because IsInClan reads the player.
        const bool mayApply = call.player && !IsInClan();
        // A player has at most one open request, as clanRequests.player is UNIQUE, so one id is
        // enough to mark the row he applied to.
        const Value appliedTo = !mayApply
                                    ? Value()
                                    : call.database.First("SELECT clan FROM clanRequests WHERE player = ?",
                                                          {call.player->Id()})["clan"];
        html += found.Size() > 0 ? "<ul>" : "<p>" + Text("nothingFound") + "<ul>";
        for (const Value& row : found.Items()) {
            const Value clan = ClanCard(call, row["id"].ToLong());
            html += Format(
                R"(<li>{0}<div><b>{1}</b><small>{2}</small></div><span class="number">{3}</span><div class="actions">{4}</div></li>)",
                Emblem(clan["image"]), EscapeHtml(clan["name"].ToText()), EscapeHtml(clan["slogan"].ToText()),
                Size(clan),
                !mayApply                ? ""
                : row["id"] == appliedTo ? Text("applied")
                                         : ActingButton("apply", row["id"], ""));
        }
        html += R"(</ul><div class="actions">)";
        // Three cases: a visitor gets a text, a player without a clan the founding button, a
        // member neither. The button's form names no method, so it is sent as GET and MyClan
        // answers with the founding page.
        if (!call.player)
            html += Text("notLoggedIn");
        else if (mayApply)
            html += Format(
                R"(<form action="{0}"><button class="main" name="action" value="found">{1}</button></form>)",
                kMyClan, Text("found"));
        Show("clans", html + "</div>");
    }

    /// With what was entered before, when it was refused.
    void ShowFounding() {
        std::string html =
            Format("<h1>{0}</h1>{1}", Text("found"), BeginForm(kMyClan)) +
            Format(
                R"(<input name="name" value="{0}" required minlength="3" maxlength="40" placeholder="{1}">)"
                R"(<input name="slogan" value="{2}" maxlength="60" placeholder="{3}"><div>)",
                EscapeHtml(call.form["name"]), Text("name"), EscapeHtml(call.form["slogan"]), Text("slogan"));
        // Anything below 1 becomes the first emblem; a number beyond the list leaves none checked.
        const std::int64_t chosen = std::max<std::int64_t>(call.form.Number("emblem"), 1);
        // Counts from 1, the way FoundClan accepts and stores the number; Emblem takes the 1 off
        // again.
        for (int number = 1; number <= std::ssize(Emblems().Items()); ++number)
            html += Format(R"(<label><input type="radio" name="emblem" value="{0}"{1}> {2}</label> )", number,
                           number == chosen ? " checked" : "", Emblem(std::to_string(number)));
        Show("found",
             html + Format(R"(</div><button class="main" name="action" value="found">{0}</button></form>)",
                           Text("found")));
    }

    bool IsInClan() const { return Clan().Size() > 0; }

private:
    const Value& Clan() const { return (*call.player)["ClanInfo"]; }

    void Ask(std::string_view action, const Value& id, const std::string& question) {
        Show("myClan",
             question + R"(<div class="actions">)" + ActingButton(action, id, kMyClan) +
                 Format(R"(<form action="{0}"><button>{1}</button></form></div>)", kMyClan, Text("cancel")));
    }

    std::string PlayerRow(const Value& card, const std::string& controls) const {
        // The controls go in unescaped and have to be finished HTML. The level is worked out from
        // the card's score, which is the player's experience, and is shown as at least 1.
        return Format("<li><div><b>{0}</b><small>{1} {2}</small></div><div class=\"actions\">{3}</div></li>",
                      EscapeHtml(card["nickName"].ToText()), Text("level"),
                      std::max(SharedRules::LevelForExperience(card["score"].ToLong()), 1), controls);
    }

    /// Does it at once, and returns to that page; without a path, to its own with its query.
    std::string ActingButton(std::string_view action, const Value& id, std::string_view path) const {
        return BeginForm(path) + Button(action, id, action == "reject" ? "" : R"(class="main" )");
    }
    /// Leads to the page that asks about it.
    std::string AskingButton(std::string_view action, const Value& id) const {
        // This form names no method, so the browser sends a GET: MyClan shows the question, and
        // nothing changes until the button there is pressed.
        return Format(R"(<form action="{0}">)", kMyClan) + Button(action, id, "");
    }
    // Closes the form that the caller opened. The action is both the submitted value and the key
    // of the button's text, so a new action needs a text of that name.
    std::string Button(std::string_view action, const Value& id, std::string_view style) const {
        return Format(
            R"(<input type="hidden" name="id" value="{0}"><button {1}name="action" value="{2}">{3}</button></form>)",
            id.ToLong(), style, action, Text(action));
    }

    const Value& Emblems() const { return call.catalogue.File("social")["emblems"]; }
    // Images are stored as text counted from 1, so "3" picks index 2.
    std::string Emblem(const Value& image) const {
        return Format(R"(<span class="emblem">{0}</span>)",
                      Emblems()[std::atoi(std::string(image.ToText()).c_str()) - 1].ToText());
    }
    std::string Size(const Value& clan) const {
        return Format("{0}/{1}", clan["membersCount"].ToInt(),
                      call.catalogue.Rule("ClanSettings/maxMembers").ToInt());
    }
};

void Do(Call& call, std::string_view action) {
    Player& player = *call.player;
    // What the id means depends on the action: a clan for apply and leave, a request for approve
    // and reject, a member for dismiss.
    const std::int64_t id = call.form.Number("id");
    if (action == "found")
        FoundClan(call, player, call.form["name"], call.form["slogan"], call.form.Number("emblem"));
    if (action == "apply") ApplyToClan(call, player, id);
    if (action == "approve" || action == "reject") AnswerClanRequest(call, player, id, action == "approve");
    if (action == "dismiss") DismissFromClan(call, player, id);
    // The clan on the page must still be his. A second click, when ClanOf already gives 0, or a
    // page from before he changed clans does nothing instead of leaving the wrong one.
    if (action == "leave" && id == ClanOf(call, player.Id())) LeaveClan(call, player);
}

/// Does what a form asks for, and returns to the page on which it stands: a search stays as it was.
void Act(Call& call) {
    const std::string_view action = call.form["action"];
    // The search word comes from the address and not from call.form, where the name can be that of
    // a clan being founded.
    const Form address(call.http.query);
    engine::WebForm query;
    if (!address["name"].empty()) query.Add("name", address["name"]);
    try {
        // When Do throws, Commit is not reached. That matters because a refusal can follow a
        // write: AnswerClanRequest deletes the request before it finds the clan full, and that
        // deletion must not stand.
        Transaction savepoint(call.database);
        Do(call, action);
        savepoint.Commit();
    } catch (const Refusal& refusal) {
        // Errors without a text need no words: the page shows that a player or clan has gone, or that the first half of a double
        // click has done it already.
        const std::string_view reason = engine::NameOf(refusal.error);
        if (call.catalogue.File("webPages").Has(reason)) {
            query.Add("notice", reason);
            // The fields go back through the address: action=found brings up the founding page
            // again, and ShowFounding fills in the rest.
            if (action == "found") {
                for (const char* field : {"action", "name", "slogan", "emblem"})
                    query.Add(field, call.form[field]);
            }
        }
    }
    // Answering a POST with a redirect means that reloading the page does not send the form again.
    Redirect(call, call.http.path, query);
}

void MyAccount(Call& call) {
    // Access::Browser also lets in visitors, for whom call.player is null.
    Require(call.player, Http::Error::PlayerUnknownToken);
    ClanPage(call).ShowPlayer();
}

void MyClan(Call& call) {
    if (call.http.method == "POST") return Act(call);
    Require(call.player, Http::Error::PlayerUnknownToken);
    ClanPage page(call);
    const std::string_view action = call.form["action"];
    if (!page.IsInClan()) {
        engine::WebForm query;
        // The notice from Act would be lost in this second redirect if it were not passed on.
        if (!call.form["notice"].empty()) query.Add("notice", call.form["notice"]);
        return action == "found" ? page.ShowFounding() : Redirect(call, kSearch, query);
    }
    if (action == "leave") return page.AskBeforeLeaving();
    const std::int64_t member = call.form.Number("id");
    // This chooses the page and no more; DismissFromClan checks again. When a commander's member
    // has left meanwhile, the ids differ and the clan page appears.
    if (action == "dismiss" && ClanOf(call, member) == CommandedClan(call, call.player->Id()))
        return page.AskBeforeDismissing(member);
    page.ShowMyClan();
}

void SearchClans(Call& call) {
    call.http.method == "POST" ? Act(call) : ClanPage(call).ShowSearch();
}

const RegisterFeature clanPages({.name = "clanPages",
                                 .requests = {
                                     {"/public/profile/", Access::Browser, MyAccount},
                                     {"/public/profile/myClan", Access::Browser, MyClan},
                                     {"/public/profile/searchClans", Access::Browser, SearchClans},
                                     {"/public/profile/searchClans/*", Access::Browser, SearchClans}}});

}  // namespace
