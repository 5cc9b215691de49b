#pragma once

#include <optional>

#include "framework/base/string.h"

namespace quor {
class JsonObject;
}

/// A model's project, and the tools with which this machine builds it. A tool's path is absolute, or
/// relative to the project; without one it is looked for on the search path.
struct JwxProjectSettings {
    quor::String projectFolder{};
    quor::String cli{}, compiler{}, cmake{}, ninja{}, qinmake{}, matlab{};
    quor::String preset{}; ///< of CMake; empty for the project's own

    /// The full path without "." and "..". Both kinds of slashes separate; "~" is the user's home.
    quor::String resolve(const quor::String& path) const;
    /// As tools are stored and shown: relative for what lies in the project, else absolute.
    quor::String relativeForm(const quor::String& path) const;

    quor::String projectFile() const { return resolve("jwx-project.json"); }
    /// Belongs to this machine alone.
    quor::String preferencesFile() const { return resolve(".jwx/varneth.json"); }
    bool hasProjectFile() const;
};

struct JwxTool {
    quor::String JwxProjectSettings::* path;
    const char* key; ///< in the preferences, and of its help
    const char* fileName;
};

/// The build tool, then those that it runs.
inline constexpr JwxTool jwxTools[] = {
    {&JwxProjectSettings::cli, "cli", "jwx"},
    {&JwxProjectSettings::compiler, "compiler", "arm-none-eabi-gcc"},
    {&JwxProjectSettings::cmake, "cmake", "cmake"},
    {&JwxProjectSettings::ninja, "ninja", "ninja"},
    {&JwxProjectSettings::qinmake, "qinmake", "qinmake"},
    {&JwxProjectSettings::matlab, "matlab", "matlab"},
};

// All throw a quor::Exception that tells the user what to mend.

/// What the project says, overridden by the preferences.
JwxProjectSettings loadJwxProjectSettings(const quor::String& folder);
void saveJwxPreferences(const JwxProjectSettings& settings);

quor::JsonObject readJwxSettingsFile(const quor::String& path);
/// Nothing for a field that is missing.
std::optional<quor::String> readJwxStringField(const quor::JsonObject& object, const char* name,
                                               const quor::String& path);
