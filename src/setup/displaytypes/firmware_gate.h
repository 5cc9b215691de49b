#pragma once

#include <string>
#include <string_view>

#include "framework/base/string.h"
#include "framework/serial/parsers/version_range.h"

/// Tells with which firmware a display has a feature.
class FirmwareGate {
  public:
    /// Makes a gate that is the same for every firmware.
    FirmwareGate(bool isAvailable = false) : byDefault(isAvailable) {}

    /// Makes the feature available for the firmware versions of an expression such as ">=01?33".
    void setVersions(std::string_view expression) { versions = quor::VersionRangeExpr(expression); }

    /// True if there is any firmware with the feature.
    bool canBeAvailable() const { return byDefault || versions.isValid(); }
    bool isAvailable(std::string_view firmwareVersion) const {
        return byDefault || versions.matches(firmwareVersion);
    }

    /// Returns a text for tool tips: "Supported by firmware versions:", followed by the versions.
    quor::String description() const;
    /// Returns the expression for the versions. Empty if none was set.
    const std::string& requiredVersions() const { return versions.text(); }

  private:
    bool byDefault;
    quor::VersionRangeExpr versions;
};
