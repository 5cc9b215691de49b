#pragma once

#include <string>
#include <string_view>

#include "framework/base/string.h"
#include "framework/serial/parsers/version_range.h"

/// Whether a display has a feature, which may depend on the firmware that is installed on it.
class FirmwareGate {
  public:
    /// The same with every firmware.
    FirmwareGate(bool isAvailable = false) : byDefault(isAvailable) {}

    /// Makes the feature available on the firmware versions of an expression such as ">=01?33". On all others
    /// the default stays, so that with a default of true the versions are only told.
    void setVersions(std::string_view expression) { versions = quor::VersionRangeExpr(expression); }

    /// Whether some firmware has the feature.
    bool canBeAvailable() const { return byDefault || versions.isValid(); }
    bool isAvailable(std::string_view firmwareVersion) const {
        return byDefault || versions.matches(firmwareVersion);
    }

    /// For tool tips: "Supported by firmware versions:" and the versions.
    quor::String description() const;
    /// The expression for the versions; empty when none was set.
    const std::string& requiredVersions() const { return versions.text(); }

  private:
    bool byDefault;
    quor::VersionRangeExpr versions;
};
