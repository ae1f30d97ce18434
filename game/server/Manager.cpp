#include "game/server/Manager.h"

#include "game/util/JsonPrefs.h"

ENGINE_MEMBERS(Http::Manager, engine::Component) {}

namespace Http {
namespace {

class PlainRequest : public IRequest {
public:
    explicit PlainRequest(std::string_view path) : path(path) {}
    const std::string& Url() const override { return path; }
    engine::WebForm& Form() override { return form; }

private:
    const std::string path;
    engine::WebForm form;
};

class NoResponse : public IResponse {
public:
    bool HaveErrors() const override { return true; }
    bool IsNetworkError() const override { return true; }
    Error ServerError() const override { return Error::InternalServerError; }
    const std::string& ErrorText() const override { return error; }
    int HttpStatusCode() const override { return 0; }
    std::int64_t Status() const override { return -1; }
    const std::string& Text() const override { return text; }
    const engine::Value& Data() const override { return data; }
    JsonPrefs& Prefs() override { return prefs; }

private:
    const std::string error = "there is no connection", text;
    engine::Value data;
    JsonPrefs prefs{data};
};

}  // namespace

std::shared_ptr<IRequest> Manager::CreateRequest(std::string_view path) {
    return std::make_shared<PlainRequest>(path);
}
void Manager::StartAsyncRequest(std::shared_ptr<IRequest>, Callback, Callback fail) {
    NoResponse response;
    if (fail) fail(response);
}

}  // namespace Http
