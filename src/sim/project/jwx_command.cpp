/*
 * Turns the settings of a run into the words that start the build tool, into a printable command
 * line and into the PATH the tool gets, and finds the package that a finished build has left.
 * validate() gathers the problems for the user, while arguments() throws only if the workflow has
 * no command word, so validate() has to come first to catch a wrong path or serial number. Both
 * find the tool through buildToolPath(), so they agree on which one is meant.
 */
#include "sim/project/jwx_command.h"

#include <cstdlib>
#include <span>

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/serial/json/json_value.h"
#include "framework/services/files.h"
#include "sim/packages/diagnostics.h"

using quor::Exception;
using quor::String;
using quor::translate;

namespace {

// Skips the first entry of the table, so that validate() and toolSearchPath() deal only with the
// tools that the build tool runs itself.
constexpr auto drivenTools = std::span(jwxTools).subspan(1);

String ownSearchPath() {
    // getenv() returns null if the variable isn't set, and a string can't be made from null.
    const char* const path = std::getenv("PATH");
    return quor::fromSystemPath(path ? path : "");
}

/// Returns the path of the build tool; empty if there is none.
String buildToolPath(const JwxProjectSettings& settings) {
    return settings.cli.empty() ? findOnPath("jwx") : settings.resolve(settings.cli);
}

} // namespace

bool JwxCommand::validate(quor::parsers::Reporter& reporter) const {
    return JwModelPackageLocal::runValidationStep(
        reporter, settings.projectFolder, [this](auto& diagnostics) {
            diagnostics.check(commandWord(workflow) != nullptr,
                              "Select at least one valid JWX pipeline step. MATLAB generation requires "
                              "compilation before preparing or programming a setup.");
            diagnostics.check(settings.hasProjectFile(),
                              "Project folder '%0' must contain jwx-project.json. Select the root folder of "
                              "an existing JWX project.",
                              settings.projectFolder);
            const String program = buildToolPath(settings);
            // Without a chosen tool, the path is empty when PATH has none either, so the message
            // then names plain "jwx".
            diagnostics.check(quor::isRegularFile(program),
                              "JWX executable '%0' was not found. Select bin/jwx from the project's "
                              "complete, matching runtime distribution, or add that bin folder to PATH.",
                              settings.cli.empty() ? String("jwx") : program);
            for (const JwxTool& tool : drivenTools) {
                // The table holds pointers to members, so one loop can read the setting of each
                // tool. An empty setting is valid and leaves the choice to PATH.
                const String path = settings.resolve(settings.*tool.path);
                diagnostics.check(path.empty() || (quor::isRegularFile(path) &&
                                                   quor::fileName(path).lower() == tool.fileName),
                                  "Selected tool '%0' must refer to an installed '%1'. Use an absolute or "
                                  "project-relative path, or clear this field to use PATH.",
                                  settings.*tool.path, tool.fileName);
            }
            // Only workflows that program a display need the number. The test for an empty text is
            // needed because find_first_not_of() finds nothing wrong in one; "12a4" fails at the
            // "a".
            diagnostics.check(
                !isDeploying(workflow) ||
                    (!serial.empty() && serial.find_first_not_of(L"0123456789") == String::npos),
                "The display serial '%0' is invalid. Enter the exact numeric serial of the intended JW6; "
                "automatic device selection is not used here.",
                serial);
        });
}

quor::StringList JwxCommand::arguments() const {
    const char* const word = commandWord(workflow);
    if (!word) throw Exception(translate("Select at least one valid JWX pipeline step before running."));
    const String program = buildToolPath(settings);
    // If no tool is found, the bare name stands in, so the command can still be put together.
    quor::StringList words{program.empty() ? String("jwx") : program, word, "--project",
                           settings.projectFolder};
    const auto add = [&](std::initializer_list<String> more) { words.insert(words.end(), more); };
    if (workflow == JwxWorkflow::ConfigureFresh) add({"--fresh"});
    // Doctor gets a fixed operation in place of a preset, and Stage gets neither. The other
    // workflows name a preset only if one is set.
    if (workflow == JwxWorkflow::Doctor)
        add({"--operation", "build"});
    else if (workflow != JwxWorkflow::Stage && !settings.preset.empty())
        add({"--preset", settings.preset});
    if (isDeploying(workflow)) add({"--serial", serial});
    if (isDeploying(workflow) && allowsDisplayMismatch) add({"--allow-display-mismatch"});
    return words;
}

String JwxCommand::commandLine() const {
    quor::StringList words = arguments();
    for (String& word : words) {
        // Words of lower-case letters, plus and minus stay bare: --project does, but cm4-release
        // is quoted because of its digit. An empty word needs quotes too, or the shell would drop
        // it.
        const bool isPlain =
            !word.empty() && word.find_first_not_of(L"abcdefghijklmnopqrstuvwxyz+-") == String::npos;
        if (!isPlain) word = quoteArgument(word);
    }
    return quor::join(words, " ");
}

String quoteArgument(const String& text) {
    String inside = text;
    // A shell takes everything between single quotes literally except the single quote. Each one
    // therefore closes the quotes, adds an escaped quote and opens them again: it's becomes
    // 'it'\''s'.
    inside.Replace(L"'", L"'\\''");
    return "'" + inside + "'";
}

String findOnPath(const String& fileName) {
    for (const String& folder : quor::split(ownSearchPath(), ":")) {
        // Borrows the settings' path rules by passing the PATH folder off as a project folder.
        String path = JwxProjectSettings{.projectFolder = folder}.resolve(fileName);
        if (quor::isRegularFile(path)) return path;
    }
    return {};
}

String toolSearchPath(const JwxProjectSettings& settings) {
    quor::StringList folders;
    // The chosen tools' folders precede the program's own PATH, so a chosen tool wins over one of
    // the same name there. With /opt/a/bin/x chosen and a PATH of /usr/bin, the result is
    // /opt/a/bin:/usr/bin.
    for (const JwxTool& tool : drivenTools)
        if (!(settings.*tool.path).empty())
            folders.push_back(quor::parentPath(settings.resolve(settings.*tool.path)));
    // An empty entry would stand for the working folder.
    if (const String own = ownSearchPath(); !own.empty()) folders.push_back(own);
    return quor::join(folders, ":");
}

String builtPackage(const JwxProjectSettings& settings) {
    const auto readField = [](const String& path, const char* name) {
        return readJwxStringField(readJwxSettingsFile(path), name, path);
    };
    // The preset from the settings comes first, then the one in the project file; the fixed name
    // is used only if that file has no such field.
    const String preset = settings.preset.empty()
                              ? readField(settings.projectFile(), "preset").value_or("cm4-release")
                              : settings.preset;
    // The preset becomes part of a file name below. A separator in it, as in "../x", would lead to
    // another folder.
    if (preset.empty() || preset == "." || preset == ".." ||
        preset.find_first_of(L"\\/:*?\"<>|") != String::npos)
        throw Exception(translate("JWX preset '%0' cannot identify a build metadata file. Select a valid "
                                  "CMake preset and build again.")
                            .arg(preset));
    const String metadata = settings.resolve(".jwx/" + preset + ".json");
    if (!quor::pathExists(metadata))
        throw Exception(translate("JWX build metadata '%0' was not found. Build the selected preset with the "
                                  "matching JWX runtime, then load its .jwxmodel package.")
                            .arg(metadata));
    const String field = readField(metadata, "package").value_or("");
    // The exception below quotes the field as it is written in the metadata, not this resolved
    // path.
    String package = settings.resolve(field);
    if (!quor::isRegularFile(package) || !quor::hasExtension(package, "jwxmodel"))
        throw Exception(translate("JWX build metadata '%0', field 'package', does not identify an existing "
                                  ".jwxmodel file ('%1'). Rebuild this preset to regenerate its package and "
                                  "metadata, or load the package manually.")
                            .arg(metadata)
                            .arg(field));
    return package;
}
