#pragma once

#include <initializer_list>
#include <string>

#include "framework/serial/json/json_value.h"
#include "sim/packages/diagnostics.h"

namespace JwModelPackageLocal {

inline constexpr uint32_t plainManifestVersion = 2;
inline constexpr uint32_t calibratedManifestVersion = 3;

/// Reads and checks the fields of the manifest, or of an object in it.
struct ManifestFields {
    const quor::JsonObject& object;
    Diagnostics& diagnostics;
    std::string prefix{}; ///< comes before the fields' names in messages

    /// Returns an integer. If it is missing or invalid, reports that and returns 0.
    uint32_t requireInteger(const char* name) const;
    /// Returns a text. If it is missing or invalid, reports that and returns an empty text.
    std::string requireString(const char* name) const;

    // These functions report a field whose value differs from that in the firmware.
    void expect(const char* name, uint32_t ofFirmware) const;
    void expect(const char* name, const std::string& ofFirmware) const;

    /// Reports each field that isn't in `names`, or that occurs twice. The message has a placeholder for the
    /// name.
    void allowOnly(std::initializer_list<std::string_view> names, const char* message) const;
};

/// Reads the manifest. Throws ValidationStopped if the text is no JSON object.
quor::JsonObject parseManifest(std::string_view text, Diagnostics& diagnostics);

/// Checks the names of the fields, the version, the target and the runtime. Returns true if the version is
/// known.
bool checkManifestFormat(const ManifestFields& manifest);

} // namespace JwModelPackageLocal
