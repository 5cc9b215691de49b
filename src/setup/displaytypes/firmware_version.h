#pragma once

#include <optional>
#include <string>
#include <string_view>

/// A version as displays report it: two numbers with one character between them, such as "01V00". An optional
/// version is empty if the text isn't a version, and is then sorted before all others.
struct FirmwareVersion {
    std::string text;
    int major = 0;
    int minor = 0;
    char separator = 0;

    /// Ignores all text before the first digit. There must be no text after the second number.
    static std::optional<FirmwareVersion> parse(std::string_view text);

    /// Ignores the separator, which `operator<` takes into account.
    bool operator==(const FirmwareVersion& other) const {
        return major == other.major && minor == other.minor;
    }
    bool operator<(const FirmwareVersion& other) const;
};
