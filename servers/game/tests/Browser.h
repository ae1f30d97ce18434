// What tests need of a web browser: it keeps a cookie, follows redirects, and submits what the forms of its page have.
#pragma once

#include <algorithm>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/Object.h"
#include "engine/system/WebRequest.h"

// Open, Submit and Forge all end in Load, which sets url, page, status and cookie for the next
// step. Submit and Forge read the forms out of the page anew each time, so a page has to be open
// first. The cookie outlasts all of them, which keeps a player logged in from page to page.
class Browser {
public:
    using Fields = std::vector<std::pair<std::string, std::string>>;

    void Open(const std::string& address) {
        url = address;
        Load(engine::WebRequest::Get(url));
    }
    /// Fills in a form and presses its button. When the button that these fields name leads to a page that asks first, or wants
    /// to know more, it goes on there. An engine::Error when the player would find no such form.
    void Submit(const Fields& fields) {
        // Looks on two pages at most. For item=3 and count=2, a GET form with just the button
        // item=3 leads to its action with "?item=3"; there a POST form must take both fields.
        for (int pages = 0; pages < 2; ++pages) {
            const std::vector<HtmlForm> forms = Forms();
            const auto wanted =
                std::ranges::find_if(forms, [&](const HtmlForm& form) { return form.Takes(fields); });
            // A form that can be posted goes before one that only leads on.
            if (wanted != forms.end()) return Post(*wanted, fields);
            const auto way =
                std::ranges::find_if(forms, [&](const HtmlForm& form) { return form.LeadsTo(fields); });
            if (way == forms.end()) break;
            engine::WebForm query;
            for (const Control& control : way->controls)
                query.Add(control.name, control.value);
            Open(Absolute(way->action) + "?" + query.Encoded());
        }
        // The message quotes the first field, so the caller must pass at least one.
        throw engine::Error("no form of " + url + " takes " + fields[0].first + "=" + fields[0].second);
    }

    /// The same for a button that this page doesn't offer: the fields go along with the form's token.
    void Forge(const Fields& fields) {
        // Takes isn't asked here: the first POST form serves, whatever its controls are, and Post
        // adds its hidden ones.
        for (const HtmlForm& form : Forms()) {
            if (form.isPost) return Post(form, fields);
        }
        throw engine::Error("there is no form on " + url);
    }

    std::string url, page;  // after redirects
    std::string cookie;     // "name=value"
    // What follows the pair, from the semicolon on: "a=b; HttpOnly" leaves "; HttpOnly" here.
    std::string cookieAttributes;
    // That of the last answer; 0 before the first, and not 303 once Load has returned.
    int status = 0;

private:
    struct Control {
        std::string name, value;
        bool isFreeText, isHidden;
    };
    struct HtmlForm {
        std::string action;
        bool isPost;
        std::vector<Control> controls;

        // Each field needs a control of its name. Free text takes any value, the others just their
        // own: of radio buttons with size=1 and size=2, a field size=2 fits and size=3 doesn't.
        bool Takes(const Fields& fields) const {
            return isPost && std::ranges::all_of(fields, [this](const auto& field) {
                       return std::ranges::any_of(controls, [&](const Control& control) {
                           return control.name == field.first &&
                                  (control.isFreeText || control.value == field.second);
                       });
                   });
        }
        // The opposite direction to Takes: every control must be among the fields, and fields left
        // over are for the next page. A form without controls would match anything, so it is ruled
        // out.
        bool LeadsTo(const Fields& fields) const {
            return !isPost && !controls.empty() && std::ranges::all_of(controls, [&](const Control& control) {
                return std::ranges::find(fields, std::pair(control.name, control.value)) != fields.end();
            });
        }
    };

    // Expects double quotes. The space keeps "name" from matching the end of a longer attribute
    // such as data-name; it makes up the 3 together with the equals sign and the quote. A missing
    // attribute gives an empty text.
    static std::string Attribute(std::string_view tag, const std::string& name) {
        const std::size_t at = tag.find(" " + name + "=\"");
        if (at == tag.npos) return "";
        tag.remove_prefix(at + name.size() + 3);
        return std::string(tag.substr(0, tag.find('"')));
    }
    std::vector<HtmlForm> Forms() const {
        std::vector<HtmlForm> forms;
        // A control belongs to the form opened last; those before the first form are skipped, as
        // are those without a name.
        for (std::size_t at = page.find('<'); at != page.npos; at = page.find('<', at + 1)) {
            const std::string_view tag = std::string_view(page).substr(at, page.find('>', at) - at);
            if (tag.starts_with("<form"))
                forms.push_back({Attribute(tag, "action"), Attribute(tag, "method") == "post", {}});
            const std::string name = Attribute(tag, "name"), type = Attribute(tag, "type");
            const bool isInput = tag.starts_with("<input");
            if (forms.empty() || name.empty() || !(isInput || tag.starts_with("<button"))) continue;
            // An input without a type is a text field in HTML, so it counts as free text.
            const bool isFreeText = isInput && type != "hidden" && type != "radio";
            forms.back().controls.push_back({name, Attribute(tag, "value"), isFreeText, type == "hidden"});
        }
        return forms;
    }
    // Sends the given fields, then the hidden controls that they don't name, so a test can replace
    // a hidden value by naming it. Other controls that the fields leave out are not sent.
    void Post(const HtmlForm& form, const Fields& fields) {
        engine::WebForm sent;
        for (const auto& [name, value] : fields)
            sent.Add(name, value);
        for (const Control& control : form.controls) {
            const auto isSent = [&](const auto& field) { return field.first == control.name; };
            if (control.isHidden && std::ranges::none_of(fields, isSent))
                sent.Add(control.name, control.value);
        }
        // A form without an action goes to the address of its own page.
        if (!form.action.empty()) url = Absolute(form.action);
        Load(engine::WebRequest::Post(url, sent));
    }

    std::string Absolute(const std::string& path) const { return url.substr(0, url.find('/', 8)) + path; }

    void Load(engine::WebRequest request) {
        for (;;) {
            if (!cookie.empty()) request.SetHeader("Cookie", cookie);
            // The redirects are followed by this loop instead, because the answer that redirects
            // may set a cookie that the next request must already carry.
            request.StopAtRedirects();
            request.Send();
            while (!request.IsDone())
                engine::WaitForWeb(1);
            status = request.Status();
            page = request.Body();
            const std::string_view kept = request.Header("Set-Cookie");
            if (!kept.empty()) {
                cookie = kept.substr(0, kept.find(';'));
                cookieAttributes = kept.substr(cookie.size());
            }
            // Status 303 asks for a GET, whatever the method was before. Its Location must be a
            // path, since Absolute puts the host in front.
            if (status != 303) return;
            url = Absolute(std::string(request.Header("Location")));
            request = engine::WebRequest::Get(url);
        }
    }
};
