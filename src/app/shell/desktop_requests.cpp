#include "app/shell/desktop_requests.h"

#include "framework/base/paths.h"

namespace {

using platform::RemoteCall;

/// Returns the first of the files that a call names; empty if it names none.
quor::String firstPath(const RemoteCall& call) {
    const auto& urls = std::get<platform::RemoteValues>(call.arguments().at(0).content);
    return urls.empty() ? quor::String()
                        : quor::localPathFromText(quor::String(std::get<std::string>(urls[0].content)));
}

std::vector<platform::RemoteObject> describe(const std::function<void(const quor::String&)>& open) {
    const auto raise = [open](const RemoteCall& call) {
        call.answer();
        open({});
    };
    const auto openFirst = [open](const RemoteCall& call) {
        call.answer();
        open(firstPath(call));
    };
    return {{
        "/com/quor/Varneth",
        "org.freedesktop.Application",
        {{"Activate", {{"a{sv}"}}, raise},
         {"Open", {{"as"}, {"a{sv}"}}, openFirst},
         {"ActivateAction", {{"s"}, {"av"}, {"a{sv}"}}, raise}},
    }};
}

} // namespace

DesktopRequests::DesktopRequests(std::function<void(const quor::String& path)> open)
    : objects("com.quor.Varneth", describe(open)) {}
