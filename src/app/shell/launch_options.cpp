#include "app/shell/launch_options.h"

#include <algorithm>
#include <map>

#include <wx/utils.h>

#include "framework/base/log.h"
#include "framework/base/numbers.h"
#include "framework/services/files.h"

namespace {

bool isHelpAutomated() {
    wxString value;
    return wxGetEnv(wxS("QUOR_HELPGEN_AUTOMATED"), &value) && quor::stringToBool(value).value_or(false);
}

/// Returns the automation option that the argument sets; null for other arguments.
bool LaunchOptions::* findAutomationOption(const quor::String& argument) {
    static const std::map<quor::String, bool LaunchOptions::*> options = {
        {"embedding", &LaunchOptions::isAutomated},
        {"automated", &LaunchOptions::isAutomated},
        {"regserver", &LaunchOptions::registersServer},
        {"unregister", &LaunchOptions::unregistersServer}};
    const bool hasSign = argument.StartsWith(wxS("-")) || argument.StartsWith(wxS("/"));
    const auto found = options.find(quor::String(argument.Mid(hasSign)).lower());
    return found == options.end() ? nullptr : found->second;
}

/// True for an option with a value that the toolkit itself reads at its start.
bool isToolkitOption(const quor::String& name) {
    constexpr const char* withValue[] = {"--class",        "--name",       "--display",   "--gdk-debug",
                                         "--gdk-no-debug", "--gtk-module", "--gtk-debug", "--gtk-no-debug"};
    return std::ranges::any_of(withValue, [&](const char* each) { return name == each; });
}

} // namespace

LaunchOptions::LaunchOptions(const wxArrayString& arguments) : takesHelpPictures(isHelpAutomated()) {
    for (size_t index = 1; index < arguments.size(); ++index) {
        const quor::String argument = arguments[index];
        if (bool LaunchOptions::* const option = findAutomationOption(argument)) {
            quor::logging::Log::writeInfo("COM ", argument);
            this->*option = true;
            continue;
        }
        if (argument.StartsWith(wxS("--helpgen"))) {
            takesHelpPictures = true;
        } else if (const quor::String name = argument.BeforeFirst('='); isToolkitOption(name)) {
            if (name == argument) ++index; // the next argument is its value
        } else if (!argument.StartsWith(wxS("-"))) {
            files.push_back(quor::absolutePath(argument));
        }
    }
}
