/*
 * Builds a localized string and puts it on the object's text component. OnStart subscribes to the
 * localizer's TextsChanged, so a new language runs LocalizeLabel again; that gets the string from
 * GetLocalizedString and hands it to SetText. The string goes through fixed stages: text by key,
 * parameter, letter case, then variables. Named values come from one registry that all agents
 * share, filled through AddValue.
 */
#include "game/ui/localization/LabelLocalizationAgent.h"

#include "engine/base/Culture.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/interface/Font.h"
#include "engine/interface/InputField.h"
#include "engine/interface/Label.h"
#include "engine/interface/Markup.h"
#include "game/ui/localization/Localizer.h"

using engine::TextCulture;

ENGINE_MEMBERS(LabelLocalizationAgent, engine::Component) {
    members.Field("key", &LabelLocalizationAgent::key);
    members.Field("parameter", &LabelLocalizationAgent::parameter);
    members.Field("variables", &LabelLocalizationAgent::variables);
    members.Field("formatting", &LabelLocalizationAgent::formatting);
    members.Field("ignoreParameters", &LabelLocalizationAgent::ignoreParameters);
    members.Field("runtimeDictionary", &LabelLocalizationAgent::runtimeDictionary);
    members.Property("Key", &LabelLocalizationAgent::Key, &LabelLocalizationAgent::SetKey);
}

namespace {

// Being local to the function, the map is constructed on first use, so AddValue works even when it
// is called during static initialization.
std::map<std::string, std::function<std::string()>, std::less<>>& Values() {
    static std::map<std::string, std::function<std::string()>, std::less<>> values;
    return values;
}

}  // namespace

// A second registration under the same name replaces the first. The function is called anew
// whenever a text is built, but a changed value does not by itself refresh a label.
void LabelLocalizationAgent::AddValue(std::string_view name, std::function<std::string()> read) {
    Values().insert_or_assign(std::string(name), std::move(read));
}

/// An object activated in mid-frame is drawn before its OnStart.
void LabelLocalizationAgent::OnEnable() {
    // The exchange stands first so that wasEnabled is set on every path; only the first activation
    // gets past here. Agents with a parameter or variables wait for OnStart.
    if (std::exchange(wasEnabled, true) || runtimeDictionary || !parameter.empty() || !variables.empty())
        return;
    auto* label = GetObject().Get<engine::Label>();
    // Unknown texts are skipped without a message here; OnStart reports them once the dictionary
    // is loaded.
    if (label && Localizer::HasText(Key())) label->SetText(GetLocalizedString());
}

void LabelLocalizationAgent::OnStart() {
    // A parameter given through SetParameter before the start wins over the one from the template.
    if (!parameter.empty() && !shownParameter) shownParameter = parameter;
    // Must be known before the first LocalizeLabel, because Literally escapes by it. A plain label
    // beside a rich one wins, as in SetText.
    isRich = !GetObject().Get<engine::Label>() && GetObject().Get<engine::RichLabel>();
    Localizer::TextsChanged.Add(this, &LabelLocalizationAgent::LocalizeLabel);
    // Before the full dictionary is loaded an empty string is no error: the label is left alone,
    // and TextsChanged brings its text later.
    if (Localizer::HasTexts() || !GetLocalizedString().empty()) LocalizeLabel();
}

void LabelLocalizationAgent::OnDestroy() {
    // The event is static and outlives this component, so the listener has to be taken out.
    Localizer::TextsChanged.Remove(this, &LabelLocalizationAgent::LocalizeLabel);
}

void LabelLocalizationAgent::SetKey(std::string_view text) {
    key.key = text;
    LocalizeLabel();
}

void LabelLocalizationAgent::SetParameter(std::optional<std::string> text) {
    shownParameter = std::move(text);
    LocalizeLabel();
}

void LabelLocalizationAgent::LocalizeLabel() {
    const std::string text = GetLocalizedString();
    if (text.empty())
        engine::LogError("LabelLocalizationAgent: string for \"{0}\" is empty or doesn't exist! ({1})", Key(),
                         GetObject().Path());
    else
        SetText(text);
}

void LabelLocalizationAgent::SetText(std::string_view text) {
    engine::SceneObject& object = GetObject();
    if (auto* label = object.Get<engine::Label>())
        label->SetText(text);
    else if (auto* input = object.Get<engine::InputField>())
        input->SetText(text);
    else if (auto* rich = object.Get<engine::RichLabel>())
        rich->SetText(text);
}

std::string LabelLocalizationAgent::GetLocalizedString() {
    // The object's name is stored as the key for good, so renaming the object later does not
    // change the text.
    if (key.key.empty()) key.key = GetObject().Name();
    std::vector<std::string> parameters;
    if (shownParameter) parameters.push_back(Literally(*shownParameter));
    std::string text;
    if (ignoreParameters) {
        text = DeleteParameters(Localizer::GetText(Key()));
    } else if (runtimeDictionary) {
        const auto* label = GetObject().Get<engine::Label>();
        // The label's current text matters only at the first request for this key. The localizer
        // keeps that one, so text written by this agent is not taken for the original later.
        text = Localizer::GetRuntimeText(Key(), label ? label->GetText() : "", parameters);
    } else {
        text = Localizer::PassParams(Localizer::GetText(Key()), parameters);
    }
    // Runs after the parameter is filled in, so its letters change case too, but before the
    // variables, whose values keep theirs.
    switch (formatting) {
        case Formatting::None:
            break;
        case Formatting::FirstUppercase:
            text = MakeFirstLetterBigAndSmallAnother(text);
            break;
        case Formatting::AllUppercase:
            text = TextCulture().Upper(text);
            break;
        case Formatting::AllLowercase:
            text = TextCulture().Lower(text);
            break;
    }
    // Variables fill what the parameter left over: "%%0 of %%1" with parameter "3" is now "3 of
    // %%1", so the variable at index 1 is shown and the one at index 0 is not.
    return text.empty() ? text : SetVariablesValues(std::move(text));
}

std::string LabelLocalizationAgent::Literally(std::string text) const {
    return isRich ? engine::EscapeMarkup(text) : text;
}

std::string LabelLocalizationAgent::DeleteParameters(std::string_view text) {
    std::string left;
    for (std::size_t at = 0; at < text.size();) {
        std::size_t end = at + 2;
        if (text.substr(at, 2) == "%%") {
            while (end < text.size() && text[end] >= '0' && text[end] <= '9')
                ++end;
        }
        // True only if a digit followed the "%%"; otherwise the character is kept. In "+%%10 gold"
        // at is 1 and end becomes 5, which leaves "+ gold". All digits go, whereas PassParams
        // reads just one.
        if (end > at + 2)
            at = end;
        else
            left += text[at++];
    }
    return std::string(engine::Trim(left));
}

std::string LabelLocalizationAgent::MakeFirstLetterBigAndSmallAnother(std::string_view text) {
    const std::string small = TextCulture().Lower(text);
    // Cut by characters, since the first letter may take several bytes; the rest then starts after
    // first.size() bytes instead of 1. "HELLO World" becomes "Hello world".
    const std::string_view first = engine::TruncateToCharacters(small, 1);
    return TextCulture().Upper(first) + small.substr(first.size());
}

std::string LabelLocalizationAgent::SetVariablesValues(std::string text) const {
    if (variables.empty()) return text;
    std::vector<std::string> values;
    for (const std::string& variable : variables) {
        const auto named = Values().find(variable);
        // A registered name gives its function's result, anything else stands for itself. Either
        // may in turn be the key of a text, which is why the lookup below comes second. Every
        // variable adds exactly one value, so that its index stays the number of its placeholder.
        std::string value = named == Values().end() ? variable : named->second();
        if (Localizer::HasText(value)) value = Localizer::GetText(value);
        values.push_back(Literally(std::move(value)));
    }
    return Localizer::PassParams(text, values);
}
