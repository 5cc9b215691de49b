#pragma once

#include <cstdint>
#include <string>

namespace quor {
class JsonObject;
}

// A model's firmware runs on a Cortex-M4. After the vector table, its image has a descriptor, which shows
// whether the image, the manifest and the DBC files belong to the same build.
namespace JwModelPackageLocal {

class Diagnostics;
struct Package;

/// Returns the manifest version that an image with this descriptor version needs; 0 if it isn't supported.
uint32_t manifestVersionForDescriptor(uint32_t descriptorVersion);
bool isSupportedDescriptorVersion(uint32_t descriptorVersion);

/// Returns the hash of the package's DBC files, which the firmware and the manifest must contain.
std::string ipcHashFromDbcs(const Package& package);

/// Checks the package's image, and compares it with the manifest. Throws ValidationStopped if the image has
/// an impossible size.
void checkFirmware(const Package& package, const quor::JsonObject& manifest, Diagnostics& diagnostics);

} // namespace JwModelPackageLocal
