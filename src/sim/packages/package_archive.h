#pragma once

#include <map>
#include <set>
#include <string>

#include "sim/packages/diagnostics.h"

namespace quor {
class ZipReader;
}

namespace JwModelPackageLocal {

inline constexpr const char* manifestName = "manifest.json";
inline constexpr uint64_t mostPackageBytes = 16 << 20;

/// The entries of a package file. Each is held against the limits before it is unpacked; one that has a
/// problem is reported and left out.
class PackageArchive {
  public:
    /// Stops for a file that is no archive, or has too many entries.
    PackageArchive(const quor::String& path, Diagnostics& diagnostics);

    /// The bytes of the entry with just this name. Stops without one.
    const std::string& referencedEntry(const std::string& name);
    /// Reports the entries that nobody has asked for.
    void reportUnreferenced() const;

  private:
    void readEntry(quor::ZipReader& zip, uint64_t index);
    void requireValidName(const std::string& name) const;

    const quor::String path;
    Diagnostics& diagnostics;
    std::map<std::string, std::string> entries;
    std::set<quor::String> lowerNames;
    std::set<std::string> referenced;
    uint64_t totalSize = 0;
};

} // namespace JwModelPackageLocal
