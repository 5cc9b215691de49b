#pragma once

#include <optional>

#include "framework/base/string.h"

namespace quor {
class JsonObject;
}

/// A model's project, and the tools that build it on this computer. The path of a tool is absolute, or
/// relative to the project. If it is empty, the tool is searched for in PATH.
struct JwxProjectSettings {
    quor::String projectFolder{};
    quor::String cli{}, compiler{}, cmake{}, ninja{}, qinmake{}, matlab{};
    quor::String preset{}; ///< a preset of CMake; empty for the project's own

    /// Returns the full path without "." and "..". A relative path may have backslashes in place of slashes.
    /// "~" stands for the user's home folder.
    quor::String resolve(const quor::String& path) const;
    /// Returns a tool's path as it is stored and shown: relative if it lies in the project, or else absolute.
    quor::String relativeForm(const quor::String& path) const;

    quor::String projectFile() const { return resolve("jwx-project.json"); }
    /// Returns the path of the preferences, which are only for this computer.
    quor::String preferencesFile() const { return resolve(".jwx/varneth.json"); }
    bool hasProjectFile() const;
};

struct JwxTool {
    quor::String JwxProjectSettings::* path;
    const char* key; ///< the key in the preferences, and in the help
    const char* fileName;
};

/// The build tool, followed by the tools that it runs.
inline constexpr JwxTool jwxTools[] = {
    {&JwxProjectSettings::cli, "cli", "jwx"},
    {&JwxProjectSettings::compiler, "compiler", "arm-none-eabi-gcc"},
    {&JwxProjectSettings::cmake, "cmake", "cmake"},
    {&JwxProjectSettings::ninja, "ninja", "ninja"},
    {&JwxProjectSettings::qinmake, "qinmake", "qinmake"},
    {&JwxProjectSettings::matlab, "matlab", "matlab"},
};

// These functions throw a quor::Exception that tells the user what to correct.

/// Reads the project's settings, and then the preferences, which take precedence.
JwxProjectSettings loadJwxProjectSettings(const quor::String& folder);
void saveJwxPreferences(const JwxProjectSettings& settings);

quor::JsonObject readJwxSettingsFile(const quor::String& path);
/// Returns the text of a field; empty if the field is missing.
std::optional<quor::String> readJwxStringField(const quor::JsonObject& object, const char* name,
                                               const quor::String& path);
