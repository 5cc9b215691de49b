/*
 * Turns a project folder into the settings for building its model, and writes this computer's part
 * of them back. Loading takes the runtime and the preset from the project file, lays the
 * preferences over them, and finally brings the tools' paths into relative form. Relative paths
 * are resolved against `projectFolder`, so that field has to be set first. Saving writes the
 * tools' paths and the preset, but leaves the project file alone. A file or folder that can't be
 * used ends in an exception whose text names it.
 */
#include "sim/project/jwx_project_settings.h"

#include <algorithm>
#include <filesystem>

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/serial/json/json_value.h"
#include "framework/services/files.h"
#include "platform/folders.h"

using quor::Exception;
using quor::String;
using quor::translate;

namespace {

constexpr int preferencesFormat = 1;

// A field that the preferences lack keeps the value that `settings` already has, so `cli` stays at
// the runtime's tool. An empty string counts as present: `"cli": ""` replaces that path with an
// empty one.
void readPreferences(JwxProjectSettings& settings) {
    const String path = settings.preferencesFile();
    const quor::JsonObject preferences = readJwxSettingsFile(path);
    const quor::JsonValue* const format = preferences.find("format");
    // Checked before any field is taken, so preferences with a missing or different format leave
    // `settings` unchanged.
    if (!format || !format->number() || format->number()->to<int>() != preferencesFormat)
        throw Exception(translate("JWX preferences '%0' use an unsupported format. Restore a format-1 "
                                  "preferences file or move it aside and open the project again.")
                            .arg(path));
    for (const JwxTool& tool : jwxTools)
        settings.*tool.path = readJwxStringField(preferences, tool.key, path).value_or(settings.*tool.path);
    settings.preset = readJwxStringField(preferences, "preset", path).value_or(settings.preset);
}

} // namespace

String JwxProjectSettings::resolve(const String& path) const {
    if (path.empty()) return {};
    std::string text = quor::toSystemPath(path).native();
    if (!text.starts_with('/')) {
        // Has to come before the backslashes are replaced, or such a path would be altered and
        // then joined to the project folder.
        if (quor::isAbsolutePath(path)) return path; // a path of another operating system
        std::ranges::replace(text, '\\', '/');
    }
    // Replaces just the tilde, so "~/bin" keeps its "/bin". A name such as "~tools" doesn't match
    // and stays relative to the project.
    if (text == "~" || text.starts_with("~/")) text.replace(0, 1, platform::homeFolder().native());
    const String base = quor::absolutePath(projectFolder.empty() ? String(".") : projectFolder);
    // Joining with an absolute right side discards the base, so absolute and expanded home paths
    // need no branch of their own. In the project /p, "build/../tools/x" becomes /p/tools/x.
    const std::filesystem::path full = (quor::toSystemPath(base) / text).lexically_normal();
    // A normalised path may end in a slash and then has no file name. Taking the parent turns
    // "/p/tools/" into "/p/tools", and "." into "/p" rather than "/p/".
    return quor::fromSystemPath(full.has_filename() ? full : full.parent_path());
}

String JwxProjectSettings::relativeForm(const String& path) const {
    String full = resolve(path);
    if (full.empty() || projectFolder.empty()) return full;
    const std::filesystem::path relative =
        quor::toSystemPath(full).lexically_relative(quor::toSystemPath(resolve(".")));
    // Compares the first component as a whole. In the project /p, /p/tools/ninja becomes
    // tools/ninja, while /usr/bin/ninja would begin with ".." and stays absolute. An already
    // relative form gives the same result again, so loading and saving can both apply this.
    return relative.empty() || *relative.begin() == ".." ? full : quor::fromSystemPath(relative);
}

bool JwxProjectSettings::hasProjectFile() const {
    // Without the first test, an empty folder would be resolved from ".", and a project in the
    // current folder could pass for the chosen one.
    return !projectFolder.empty() && quor::isRegularFile(projectFile());
}

quor::JsonObject readJwxSettingsFile(const String& path) {
    std::string text;
    try {
        text = quor::readFileBytes(path);
    } catch (const Exception&) {
        // The parser reports the empty text.
    }
    quor::JsonParseResult parsed = quor::JsonValue::parse(text);
    if (!parsed)
        throw Exception(
            translate(
                "Cannot read JWX settings file '%0': %1. Correct its JSON syntax and open the project again.")
                .arg(path)
                .arg(String(parsed.message.text)));
    return std::move(parsed.object);
}

std::optional<String> readJwxStringField(const quor::JsonObject& object, const char* name,
                                         const String& path) {
    const quor::JsonValue* const value = object.find(name);
    if (!value) return std::nullopt;
    // A value of another type is an error and doesn't count as missing, so the caller's default
    // can't hide a mistake in the file.
    if (!value->string())
        throw Exception(translate("JWX settings file '%0', field '%1', must be a string. Correct this field "
                                  "and open the project again.")
                            .arg(path)
                            .arg(name));
    return String(*value->string());
}

JwxProjectSettings loadJwxProjectSettings(const String& folder) {
    JwxProjectSettings settings{.projectFolder = JwxProjectSettings().resolve(folder)};
    if (!settings.hasProjectFile())
        throw Exception(translate("Project folder '%0' does not contain jwx-project.json. Select the root "
                                  "folder of an existing JWX project, not its runtime or build folder.")
                            .arg(folder));
    const String path = settings.projectFile();
    const quor::JsonObject project = readJwxSettingsFile(path);
    const String runtime = readJwxStringField(project, "runtime", path).value_or("");
    settings.preset = readJwxStringField(project, "preset", path).value_or("");
    // Has to precede the next step: an empty runtime would give "/bin/jwx", an absolute path
    // outside the project.
    if (runtime.empty())
        throw Exception(translate("JWX project '%0' has no runtime directory. Set the 'runtime' field in "
                                  "jwx-project.json to the complete runtime distribution.")
                            .arg(settings.projectFolder));
    settings.cli = settings.resolve(runtime + "/bin/jwx");
    if (quor::pathExists(settings.preferencesFile())) readPreferences(settings);
    // Comes last, so that paths from both files end up in the same form. An empty path stays
    // empty.
    for (const JwxTool& tool : jwxTools) settings.*tool.path = settings.relativeForm(settings.*tool.path);
    return settings;
}

void saveJwxPreferences(const JwxProjectSettings& settings) {
    if (!settings.hasProjectFile())
        throw Exception(translate("Project folder '%0' does not contain jwx-project.json. Open an existing "
                                  "JWX project before saving preferences.")
                            .arg(settings.projectFolder));
    quor::JsonObject preferences;
    preferences.append("format", preferencesFormat);
    for (const JwxTool& tool : jwxTools)
        preferences.append(tool.key, settings.relativeForm(settings.*tool.path).toUtf8());
    preferences.append("preset", settings.preset.toUtf8());

    const String path = settings.preferencesFile();
    const String folder = quor::parentPath(path);
    std::error_code ignored;
    // The error is ignored because the folder test below decides. One level is enough, since the
    // project folder was found to exist above.
    std::filesystem::create_directory(quor::toSystemPath(folder), ignored);
    if (!quor::isDirectory(folder))
        throw Exception(translate("Cannot create JWX preferences directory '%0'. Check the project's folder "
                                  "permissions and try again.")
                            .arg(folder));
    try {
        quor::writeFileBytes(path, preferences.toText(quor::JsonWriter::Layout::Indented) + "\n",
                             platform::Links::Replace);
    } catch (const Exception&) {
        throw Exception(translate("Cannot save JWX preferences '%0'. Check folder permissions and available "
                                  "disk space, then try again.")
                            .arg(path));
    }
}
