/*
 * Checks that MaskSecrets replaces the values of secret names by "***" and leaves all other text
 * as it was, in plain text and in forms.
 */
#include "engine/system/Secrets.h"

using namespace engine;

TEST(Secrets, AreMaskedInJsonUrlsAndForms) {
    // Names must match as a whole: "signal", "deviceType" and "myToken" keep their values. An
    // escaped quote does not end a value, a string that is cut off is masked to its end, and JSON
    // escaped inside a JSON string is searched too.
    for (const auto& [text, masked] : std::initializer_list<std::pair<const char*, const char*>>{
             {R"({"status":1,"token":"a\"b","x":2})", R"({"status":1,"token":"***","x":2})"},
             {R"({"token" : "abc"})", R"({"token" : "***"})"},
             {R"({"response":"{\"token\":\"abc\",\"a\":1}"})",
              R"({"response":"{\"token\":\"***\",\"a\":1}"})"},
             {R"({"token":"ab)", R"({"token":"***)"},
             {R"({"token":12345})", R"({"token":***})"},
             {"http://host/page?token=abc&a=1", "http://host/page?token=***&a=1"},
             {"Password=abc", "Password=***"},
             {R"({"device":"abc","deviceType":"Desktop"})", R"({"device":"***","deviceType":"Desktop"})"},
             {"authToken=abc token", "authToken=*** token"},
             {"http://host/picture?type=square&access_token=abc",
              "http://host/picture?type=square&access_token=***"},
             {R"({"sig":"a","signature":"b","signal":6})", R"({"sig":"***","signature":"***","signal":6})"},
             {"myToken=abc", "myToken=abc"},
             {"no password here, token", "no password here, token"},
             {"", ""}})
        EXPECT_EQ(MaskSecrets(text), masked);

    WebForm form;
    form.Add("password", "a b&token=c");
    form.Add("data", R"({"token":"abc"})");
    form.Add("params", "app_id=5session_key=abc");
    // The encoding turns "*" into "%2A". "password" is masked whole, including its "&token=c",
    // whereas "data" keeps its JSON around the masked token.
    EXPECT_EQ(MaskSecrets(form).Encoded(),
              "password=%2A%2A%2A&data=%7B%22token%22%3A%22%2A%2A%2A%22%7D&params=%2A%2A%2A");
}
