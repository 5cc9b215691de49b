#include "app/shell/launch_options.h"

#include <wx/utils.h>

#include "framework/base/numbers.h"
#include "framework/services/files.h"

namespace {

bool isHelpAutomated() {
    wxString value;
    return wxGetEnv(wxS("QUOR_HELPGEN_AUTOMATED"), &value) && quor::stringToBool(value).value_or(false);
}

} // namespace

LaunchOptions::LaunchOptions(const wxArrayString& arguments) : takesHelpPictures(isHelpAutomated()) {
    for (size_t index = 1; index < arguments.size(); ++index) {
        const quor::String argument = arguments[index];
        if (argument.StartsWith(wxS("--helpgen"))) takesHelpPictures = true;
        if (argument.StartsWith(wxS("-")) || !file.empty() || !quor::pathExists(argument)) continue;
        file = quor::absolutePath(argument);
    }
}
