#pragma once

#include "framework/base/string_list.h"
#include "sim/project/jwx_project_settings.h"
#include "sim/project/jwx_workflow.h"

namespace quor::parsers {
class Reporter;
}

/// One run of the build tool.
struct JwxCommand {
    JwxProjectSettings settings{};
    JwxWorkflow workflow = JwxWorkflow::Doctor;
    quor::String serial{}; ///< the serial number of the display that is to be programmed
    bool allowsDisplayMismatch = false;

    /// Reports all reasons why the command can't run. Returns true if there are none.
    bool validate(quor::parsers::Reporter& reporter) const;
    /// Returns the tool and its arguments. Throws a quor::Exception if the tool can't run the workflow.
    quor::StringList arguments() const;
    /// Returns the tool and its arguments as a command line for a shell.
    quor::String commandLine() const;
};

/// Returns a text with quotes, so that a shell takes it as one word.
quor::String quoteArgument(const quor::String& text);

/// Returns the full path of a file in the first folder of PATH that has it; empty if there is none.
quor::String findOnPath(const quor::String& fileName);
/// Returns the PATH for the build tool: the folders of the chosen tools that it runs, then this program's
/// PATH.
quor::String toolSearchPath(const JwxProjectSettings& settings);

/// Returns the package that the last build with the settings' preset has made. Throws a quor::Exception if
/// there is none.
quor::String builtPackage(const JwxProjectSettings& settings);
