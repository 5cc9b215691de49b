#pragma once

#include <cstdint>
#include <string>

namespace quor {
class JsonObject;
}

// The firmware of a model runs on a Cortex-M4. Behind its vector table it describes itself, so that images,
// manifests and DBC files of different builds can't be mixed.
namespace JwModelPackageLocal {

class Diagnostics;
struct Package;

/// 0 for a version that isn't supported.
uint32_t manifestVersionForDescriptor(uint32_t descriptorVersion);
bool isSupportedDescriptorVersion(uint32_t descriptorVersion);

/// The 40 digits that firmware and manifest must carry. Neither the files' order nor repetitions count.
std::string ipcHashFromDbcs(const Package& package);

/// Checks the package's image in itself, and against its manifest. Stops for one of an impossible size.
void checkFirmware(const Package& package, const quor::JsonObject& manifest, Diagnostics& diagnostics);

} // namespace JwModelPackageLocal
