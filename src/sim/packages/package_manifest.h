#pragma once

#include <initializer_list>
#include <string>

#include "framework/serial/json/json_value.h"
#include "sim/packages/diagnostics.h"

namespace JwModelPackageLocal {

inline constexpr uint32_t plainManifestVersion = 2;
inline constexpr uint32_t calibratedManifestVersion = 3;

/// The fields of the manifest, or of an object in it.
struct ManifestFields {
    const quor::JsonObject& object;
    Diagnostics& diagnostics;
    std::string prefix{}; ///< stands before the fields' names in messages

    /// 0 once it has been reported. A number with a fraction or an exponent is none, even if it is whole.
    uint32_t requireInteger(const char* name) const;
    /// Empty once it has been reported.
    std::string requireString(const char* name) const;

    // Both report a field that differs from what the firmware says.
    void expect(const char* name, uint32_t ofFirmware) const;
    void expect(const char* name, const std::string& ofFirmware) const;

    /// Reports each field that isn't listed or comes again, by a text with a placeholder for its name.
    void allowOnly(std::initializer_list<std::string_view> names, const char* message) const;
};

/// Stops for a text that is no JSON object.
quor::JsonObject parseManifest(std::string_view text, Diagnostics& diagnostics);

/// Checks which fields there are, the version, the target and the runtime. Whether the version is known.
bool checkManifestFormat(const ManifestFields& manifest);

} // namespace JwModelPackageLocal
