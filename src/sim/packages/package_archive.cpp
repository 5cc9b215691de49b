/*
 * Unpacks a ZIP package into a map from entry name to bytes and keeps track of which entries the
 * manifest uses. The constructor does all the reading; an entry that fails a required check is
 * left out of the map while the others are still read. Afterwards referencedEntry() looks up names
 * and marks them, and reportUnreferenced() compares those marks with the map, so it has to be
 * called after the last lookup.
 */
#include "sim/packages/package_archive.h"

#include "framework/base/text_encoding.h"
#include "framework/services/zip_reader.h"

namespace JwModelPackageLocal {

PackageArchive::PackageArchive(const quor::String& path, Diagnostics& diagnostics)
    : path(path), diagnostics(diagnostics) {
    quor::ZipReader zip(path);
    diagnostics.require(zip.isOpen(),
                        "Cannot open JWX Model archive '%0'. Check that the file exists, is readable, and is "
                        "a valid ZIP package; obtain a new copy if it is damaged.",
                        path);
    diagnostics.require(zip.entryCount() <= 256,
                        "Archive '%0' has %1 entries; at most 256 are allowed. Ask the model supplier to "
                        "remove unnecessary entries.",
                        path, zip.entryCount());
    // One part per entry, so a damaged entry doesn't hide problems in the following ones.
    for (uint64_t index = 0; index < zip.entryCount(); ++index)
        diagnostics.runPart([&] { readEntry(zip, index); });
}

// Checks the name and the declared sizes from the ZIP directory first, so that an entry over the
// limits is not decompressed at all.
void PackageArchive::readEntry(quor::ZipReader& zip, uint64_t index) {
    const std::optional<quor::ZipReader::Entry> entry = zip.entry(index);
    diagnostics.require(
        entry.has_value(),
        "Cannot read entry %0 in archive '%1'. The ZIP directory may be damaged; obtain a new package.",
        index + 1, path);
    const quor::String name = quor::fromAnsi(entry->name);
    const DiagnosticsContext inEntry(diagnostics, path + "/" + name);
    requireValidName(name.toUtf8());
    // Reports but goes on. "A.dbc" and "a.dbc" clash here, yet both are stored, since the map
    // compares exact names. The name is recorded before the size checks, so even an entry rejected
    // later makes a second one a duplicate.
    diagnostics.check(lowerNames.insert(name.lower()).second,
                      "Archive entry '%0' is duplicated (names are compared without letter case). Ask the "
                      "model supplier to give every entry a unique path.",
                      name);
    // The single-entry limit is tested before the sum, which keeps the addition from overflowing.
    // Sixteen entries of 1048576 bytes fill the total exactly; one more byte fails.
    diagnostics.require(
        entry->size >= 1 && entry->size <= 1 << 20 && totalSize + entry->size <= mostPackageBytes,
        "Archive entry '%0' expands to %1 bytes, with %2 bytes already loaded. Entries must contain 1 to "
        "1048576 bytes and the archive total must not exceed 16777216 bytes. Ask the model supplier to "
        "reduce the package size.",
        name, entry->size, totalSize);
    diagnostics.require(entry->name != manifestName || entry->size <= 65536,
                        "manifest.json contains %0 bytes; at most 65536 are allowed. Ask the model supplier "
                        "to reduce the manifest size.",
                        entry->size);
    // Added before unpacking, so an entry that then fails to decompress or has a wrong checksum
    // still counts towards the total.
    totalSize += entry->size;

    std::optional<std::string> bytes = zip.unpack(index);
    diagnostics.require(bytes.has_value(),
                        "Cannot decompress archive entry '%0'. The compressed data may be damaged or "
                        "unsupported; obtain a new package.",
                        name);
    const uint32_t crc = quor::zipCrc(*bytes);
    diagnostics.require(crc == entry->crc,
                        "Archive entry '%0' has checksum %1, but the ZIP directory specifies %2. The data is "
                        "damaged; obtain a new package.",
                        name, crc, entry->crc);
    // For an exact duplicate, try_emplace keeps the bytes of the first entry.
    entries.try_emplace(entry->name, std::move(*bytes));
}

// Applies the same rules to archive entries and to paths from the manifest. ZIP directory entries
// end in a slash, so they are rejected too.
void PackageArchive::requireValidName(const std::string& name) const {
    // The explicit length keeps the null character in the set; without it the view would end
    // before it.
    constexpr std::string_view forbidden("\\:\0", 3);
    constexpr std::string_view allowed = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789._-";
    diagnostics.require(!name.empty() && name.size() <= 240 && name.front() != '/' && name.back() != '/' &&
                            name.find_first_of(forbidden) == name.npos,
                        "Archive entry path '%0' is invalid (%1 bytes). Use a relative path of 1 to 240 "
                        "bytes, with forward slashes, no leading or trailing slash, and no colon, backslash, "
                        "or null character. Ask the model supplier to rebuild the package.",
                        name, name.size());
    // For "dbc/rx.dbc" the components are "dbc" and "rx.dbc"; after the last slash, substr() cuts
    // the huge count down to the rest. "a//b" gives an empty component and fails. A trailing slash
    // would end the loop unnoticed, so it is tested above.
    for (size_t begin = 0; begin < name.size();) {
        const std::string component = name.substr(begin, name.find('/', begin) - begin);
        diagnostics.require(!component.empty() && component != "." && component != "..",
                            "Archive entry path '%0' contains an empty, '.' or '..' path component. Ask the "
                            "model supplier to use named relative directories and rebuild the package.",
                            name);
        diagnostics.require(
            component.find_first_not_of(allowed) == component.npos,
            "Archive entry path '%0' contains an unsupported character in '%1'. Use only ASCII letters, "
            "digits, '.', '_' and '-' in path components. Ask the model supplier to rename the entry.",
            name, component);
        begin += component.size() + 1;
    }
}

// The lookup is case-sensitive: a reference to "A.bin" doesn't find "a.bin", which is then also
// reported as unreferenced. The map doesn't change after construction, so the returned reference
// is valid as long as the archive lives.
const std::string& PackageArchive::referencedEntry(const std::string& name) {
    requireValidName(name);
    referenced.insert(name);
    const auto found = entries.find(name);
    diagnostics.require(found != entries.end(),
                        "Manifest reference '%0' has no readable entry in archive '%1'. Ask the model "
                        "supplier to include this file at exactly the referenced path.",
                        name, path);
    return found->second;
}

// Entries that failed to load are not in the map, so they are not reported again here.
void PackageArchive::reportUnreferenced() const {
    for (const auto& [name, bytes] : entries)
        diagnostics.check(referenced.contains(name),
                          "Archive entry '%0' is not referenced by manifest.json. Ask the model supplier to "
                          "reference the file or remove it from the package.",
                          name);
}

} // namespace JwModelPackageLocal
