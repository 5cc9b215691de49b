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
    quor::String serial{}; ///< of the display that is to be programmed
    bool allowsDisplayMismatch = false;

    /// Reports all that keeps it from running. True when nothing does.
    bool validate(quor::parsers::Reporter& reporter) const;
    /// The tool and its arguments. Throws a quor::Exception for steps that it can't run together.
    quor::StringList arguments() const;
    /// The same as a shell takes them.
    quor::String commandLine() const;
};

/// As one word of a shell.
quor::String quoteArgument(const quor::String& text);

/// The full path of a file in the first folder of PATH that has it; empty when none does.
quor::String findOnPath(const quor::String& fileName);
/// This program's PATH, behind the folders of the chosen tools.
quor::String toolSearchPath(const JwxProjectSettings& settings);

/// The package that the last build of the settings' preset has left. Throws a quor::Exception without one.
quor::String builtPackage(const JwxProjectSettings& settings);
