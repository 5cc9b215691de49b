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

/// The entries of a package file. Each entry is checked before it is unpacked. Problems are reported.
class PackageArchive {
  public:
    /// Reads all entries. Throws ValidationStopped if the file is no archive, or has too many entries.
    PackageArchive(const quor::String& path, Diagnostics& diagnostics);

    /// Returns the bytes of the entry with exactly this name. Throws ValidationStopped if there is none.
    const std::string& referencedEntry(const std::string& name);
    /// Reports the entries for which `referencedEntry` was never called.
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
