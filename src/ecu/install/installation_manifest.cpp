#include "ecu/install/installation_manifest.h"

#include <algorithm>

#include "ecu/qin/identity_match.h"
#include "framework/base/hex.h"
#include "framework/base/text_range.h"
#include "framework/serial/xml/archive_xml.h"
#include "framework/services/files.h"

namespace quorcom {

using quor::String;

namespace {

/// Replaces control characters, which XML can't contain. Names in definition files may have them.
std::string keyOf(std::string text) {
    std::ranges::replace_if(text, [](unsigned char byte) { return byte < ' '; }, '?');
    return text;
}

void serializeEntry(quor::Archive& archive, std::string& name, std::string& version, EcuInstallation& entry) {
    archive.serializeAttribute("name", name);
    archive.serializeAttribute("version", version);
    archive.serializeAttribute("filename", entry.fileName);
    archive.serializeAttribute("origpath", entry.identityText);
    archive.serializeAttribute("check_updates", entry.checkUpdates);
}

void deriveIdentity(EcuInstallation& entry, const std::string& name, const std::string& version) {
    if (entry.identityText.starts_with('{')) {
        entry.identity.parseJsonText(entry.identityText);
    } else {
        entry.identity = EcuIdentity::ofQin(name, version);
        if (!entry.identityText.empty()) entry.identity.setString("OriginalPath", entry.identityText);
    }
    entry.originalPath = entry.identity.stringValue("OriginalPath");
}

const EcuInstallation* findInBucket(const std::map<std::string, EcuInstallation>& bucket,
                                    const EcuIdentity& identity) {
    const String path = identity.stringValue("InstallPath");
    // A missing file is never the same as an installed one.
    const bool isOnDisk = !path.empty() && quor::pathExists(path);
    std::vector<const EcuInstallation*> candidates;
    for (const auto& [version, entry] : bucket) {
        if (isOnDisk && quor::isSameFile(entry.fullPath(), path)) return &entry;
        if (identitiesMatch(entry.identity, identity)) candidates.push_back(&entry);
    }
    std::ranges::stable_sort(candidates, std::greater(), &EcuInstallation::fileTime);
    for (const EcuInstallation* const candidate : candidates)
        if (identity.has("EPK") && candidate->identity.has("EPK") &&
            candidate->identity.epk() == identity.epk())
            return candidate;
    return candidates.empty() ? nullptr : candidates.front();
}

bool hasOriginalChanged(const EcuInstallation& entry) {
    if (entry.originalPath.empty()) return false;
    return entry.digest() !=
           (quor::isRegularFile(entry.originalPath) ? definitionFileDigest(entry.originalPath) : "");
}

} // namespace

InstallationManifest InstallationManifest::fromXml(std::string_view text) {
    quor::ArchiveXml archive(quor::ArchiveMode::Load);
    if (!text.empty()) archive.parseBytes(text);
    InstallationManifest manifest;
    const quor::ArchiveScope root("installations", archive);
    if (!root) return manifest;
    std::string revision;
    archive.serializeAttribute("revision", revision);
    if (!revision.empty()) {
        const auto bytes = quor::fromHex16(revision);
        if (!bytes) throw quor::Exception("Invalid packed uuid string");
        manifest.currentRevision = quor::Uuid(*bytes);
    }
    for (quor::ArchiveSection element("ecu", archive); element.next();) {
        std::string name, version;
        EcuInstallation entry;
        serializeEntry(archive, name, version, entry);
        deriveIdentity(entry, name, version);
        entry.fileTime = quor::getFileModifiedTime(entry.fullPath());
        manifest.byName[name][version] = std::move(entry);
    }
    return manifest;
}

std::string InstallationManifest::toXml() const {
    quor::ArchiveXml archive(quor::ArchiveMode::Store);
    archive.setPretty(true);
    const quor::ArchiveScope root("installations", archive);
    std::string revision = quor::toHex16(currentRevision.bytes());
    archive.serializeAttribute("revision", revision);
    for (const auto& [name, bucket] : byName) {
        for (std::pair<std::string, EcuInstallation> entry : bucket) {
            const quor::ArchiveScope element("ecu", archive);
            std::string storedName = name;
            serializeEntry(archive, storedName, entry.first, entry.second);
        }
    }
    return archive.toStdString();
}

std::vector<EcuInstallation> InstallationManifest::installations() const {
    std::vector<EcuInstallation> all;
    for (const auto& [name, bucket] : byName)
        for (const auto& [version, entry] : bucket) all.push_back(entry);
    return all;
}

const InstallationManifest::Bucket* InstallationManifest::findBucket(const std::string& name) const {
    if (const auto found = byName.find(name); found != byName.end()) return &found->second;
    const auto padded = std::find_if(byName.rbegin(), byName.rend(),
                                     [&](const auto& each) { return quor::trimmed(each.first) == name; });
    return padded == byName.rend() ? nullptr : &padded->second;
}

const EcuInstallation* InstallationManifest::findByIdentity(const EcuIdentity& identity) const {
    const Bucket* const named = identity.nameRef().empty() ? nullptr : findBucket(keyOf(identity.nameRef()));
    if (const EcuInstallation* const found = named ? findInBucket(*named, identity) : nullptr) return found;
    for (const auto& [name, bucket] : byName)
        if (const EcuInstallation* const found = findInBucket(bucket, identity)) return found;
    return nullptr;
}

template <class Test>
std::vector<EcuInstallation> InstallationManifest::removeWhere(Test isMeant) {
    std::vector<EcuInstallation> removed;
    for (auto& [name, bucket] : byName) {
        for (auto entry = bucket.begin(); entry != bucket.end();) {
            if (isMeant(name, entry->first, entry->second))
                removed.push_back(std::move(bucket.extract(entry++).mapped()));
            else
                ++entry;
        }
    }
    std::erase_if(byName, [](const auto& named) { return named.second.empty(); });
    if (!removed.empty()) currentRevision = quor::Uuid::create();
    return removed;
}

bool InstallationManifest::add(const EcuInstallation& installation) {
    const std::string name = keyOf(installation.identity.nameRef()),
                      build = keyOf(installation.identity.buildId());
    if (const EcuInstallation& known = byName[name][build];
        known == installation && !hasOriginalChanged(known))
        return false;
    // If a file was changed in place, the installation of its old contents is removed.
    removeWhere([&](auto&, auto&, const EcuInstallation& entry) {
        return !entry.fileName.empty() && entry.fileName == installation.fileName;
    });
    byName[name][build] = installation;
    currentRevision = quor::Uuid::create();
    return true;
}

std::vector<EcuInstallation> InstallationManifest::remove(const EcuInstallation& request) {
    const EcuIdentity& identity = request.identity;
    const String path = request.fullPath();
    auto removed =
        removeWhere([&](const std::string& name, const std::string& build, const EcuInstallation& entry) {
            if (identity.empty() && path.empty())
                return !request.originalPath.empty() && entry.originalPath == request.originalPath;
            return name == keyOf(identity.nameRef()) &&
                   (build == keyOf(identity.buildId()) || (!path.empty() && entry.fullPath() == path));
        });
    if (!removed.empty() || identity.empty() || !path.empty()) return removed;
    const EcuInstallation* const found = findByIdentity(identity);
    return removeWhere([&](auto&, auto&, const EcuInstallation& entry) { return &entry == found; });
}

} // namespace quorcom
