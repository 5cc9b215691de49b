/*
 * Reads typed fields from the JSON manifest and checks its overall format. The field readers
 * report a bad field and return 0 or an empty string instead of stopping, so a caller can go
 * through the remaining fields and collect further problems. The expect() overloads build on them
 * to compare a field with a value from the firmware. Only parseManifest() stops on failure, since
 * there is no object to read from then.
 */
#include "sim/packages/package_manifest.h"

#include <set>

namespace JwModelPackageLocal {

// A result of 0 can be a real value or stand for a bad field; only the report tells them apart.
uint32_t ManifestFields::requireInteger(const char* name) const {
    const quor::JsonValue* const value = object.find(name);
    const quor::JsonNumber* const number = value ? value->number() : nullptr;
    // Real numbers are refused rather than rounded, and a value that doesn't fit into 32 bits
    // gives an empty optional.
    const std::optional<uint32_t> integer =
        number && !number->isReal() ? number->to<uint32_t>() : std::nullopt;
    diagnostics.check(integer.has_value(),
                      "Manifest field '%0' is missing or is not an integer from 0 to 4294967295. Ask the "
                      "model supplier to correct this field and rebuild the package.",
                      prefix + name);
    return integer.value_or(0);
}

std::string ManifestFields::requireString(const char* name) const {
    const quor::JsonValue* const value = object.find(name);
    const std::string* const text = value ? value->string() : nullptr;
    const bool isValid =
        diagnostics.check(text && !text->empty() && text->find('\0') == text->npos,
                          "Manifest field '%0' is missing or is not a nonempty string without null "
                          "characters. Ask the model supplier to correct this field and rebuild the package.",
                          prefix + name);
    return isValid ? *text : std::string();
}

// A missing field counts as 0 here, so it is reported a second time as a mismatch unless the
// firmware's value is 0 as well.
void ManifestFields::expect(const char* name, uint32_t ofFirmware) const {
    const uint32_t value = requireInteger(name);
    diagnostics.check(value == ofFirmware,
                      "Manifest field '%0' is %1; expected %2 to match the firmware. Ask the model supplier "
                      "to rebuild the manifest and firmware together.",
                      prefix + name, value, ofFirmware);
}

void ManifestFields::expect(const char* name, const std::string& ofFirmware) const {
    const std::string value = requireString(name);
    diagnostics.check(value == ofFirmware,
                      "Manifest field '%0' is '%1'; expected '%2' to match the firmware. Ask the model "
                      "supplier to rebuild the manifest and firmware together.",
                      prefix + name, value, ofFirmware);
}

// Each name is erased when it is first seen, so a second occurrence fails just like an unknown
// name. With "rx" and "tx" allowed, the members "rx", "foo", "rx" give reports for "foo" and the
// second "rx". Names left over at the end are not reported; missing fields are up to the require
// functions.
void ManifestFields::allowOnly(std::initializer_list<std::string_view> names, const char* message) const {
    std::set<std::string_view> unseen(names);
    for (const auto& [name, value] : object.members())
        diagnostics.check(unseen.erase(name) != 0, message, prefix + name);
}

quor::JsonObject parseManifest(std::string_view text, Diagnostics& diagnostics) {
    quor::JsonParseResult parsed = quor::JsonValue::parse(text);
    diagnostics.require(bool(parsed),
                        "Cannot parse manifest.json: %0. Ask the model supplier to correct the JSON syntax "
                        "and rebuild the package.",
                        parsed.message.text);
    // The object is a member of a local variable, which a plain return would copy.
    return std::move(parsed.object);
}

// The result tells only whether the version is supported. A wrong target or runtime is reported
// but still gives true, so the caller goes on to check the firmware.
bool checkManifestFormat(const ManifestFields& manifest) {
    // "calibration" is accepted here for every version; whether it suits the version is tested
    // below.
    manifest.allowOnly({"version", "target", "runtime", "name", "epk", "ipc_abi", "ipc_hash", "firmware",
                        "firmware_size", "firmware_crc32", "rx", "tx", "protected", "calibration"},
                       "Manifest field '%0' is unknown or duplicated. Ask the model supplier to use the "
                       "documented schema and include each field only once.");
    const uint32_t version = manifest.requireInteger("version");
    const bool isCalibrated = version == calibratedManifestVersion;
    const bool isKnown =
        manifest.diagnostics.check(isCalibrated || version == plainManifestVersion,
                                   "Manifest version %0 is unsupported; versions 2 and 3 are supported. "
                                   "Obtain a compatible package or application version.",
                                   version);

    const std::string target = manifest.requireString("target");
    const std::string runtime = manifest.requireString("runtime");
    // An unsupported version is treated like the plain one, so version 4 with a calibrated runtime
    // gives two reports.
    const char* const expected = isCalibrated ? "JWX_CM4_CAL_V1" : "JWX_CM4_V1";
    // Calibration metadata in a plain package fails, but its absence from a calibrated one is not
    // reported here.
    manifest.diagnostics.check(
        target == "JW6" && runtime == expected && (isCalibrated || !manifest.object.find("calibration")),
        "Manifest target '%0' and runtime '%1' are incompatible with version %2. Expected target 'JW6', "
        "runtime '%3', and calibration metadata only for version 3. Ask the model supplier for a compatible "
        "package.",
        target, runtime, version, expected);
    return isKnown;
}

} // namespace JwModelPackageLocal
