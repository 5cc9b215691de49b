#include "app/shell/desktop_requests.h"

#include "framework/services/paths.h"

namespace {

using Texts = std::vector<std::string>;

std::vector<platform::RemoteObject> describe(const std::function<void(const quor::String&)>& open) {
    return {{
        "/com/quor/Varneth",
        "org.freedesktop.Application",
        {{"Activate", {"a{sv}"}, [open](const Texts&) { open({}); }},
         {"Open",
          {"as", "a{sv}"},
          [open](const Texts& urls) {
              open(urls.empty() ? quor::String() : quor::localPathFromText(quor::String(urls.front())));
          }},
         {"ActivateAction", {"s", "av", "a{sv}"}, [open](const Texts&) { open({}); }}},
    }};
}

} // namespace

DesktopRequests::DesktopRequests(std::function<void(const quor::String& path)> open)
    : objects("com.quor.Varneth", describe(open)) {}
