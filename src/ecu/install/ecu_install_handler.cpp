#include "ecu/install/ecu_install_handler.h"

#include <algorithm>

#include "ecu/install/setup_failure.h"
#include "ecu/qin/identity_match.h"
#include "framework/base/hex.h"
#include "framework/base/message_delegate_server.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/digests.h"
#include "framework/services/files.h"
#include "platform/writer_lock.h"

namespace quorcom {

using quor::String;
using quor::translate;
using quor::logging::Level;
using quor::logging::Log;

namespace {

String installedPathOf(const String& source, const String& digest) {
    const String folder = installationFolder(), stem = quor::fileStem(source);
    const bool keepsName = stem.Contains(digest) || quor::isSameFile(quor::parentPath(source), folder);
    return quor::pathInFolder(folder, (keepsName ? stem : stem + "-" + digest) + quor::fileExtension(source));
}

[[noreturn]] void setManifestAside(const String& path) {
    const String aside = path + ".corrupted";
    quor::moveFile(path, aside);
    throw SetupFailure(
        translate("Corrupted ECU Installation Manifest"),
        translate("ECU installation manifest file appears to be corrupted.\nThe file has been moved "
                  "to:\n\"%1\".\n\nThis will clear your ECU installation list.")
            .arg(aside));
}

} // namespace

EcuInstallHandler& EcuInstallHandler::instance() {
    static EcuInstallHandler handler(manifestFilePath());
    return handler;
}

EcuInstallHandler::EcuInstallHandler(String manifestPath, bool isInPlace)
    : manifestPath(std::move(manifestPath)), inPlace(isInPlace) {
    reload();
}

void EcuInstallHandler::log(const String& text, Level level) {
    Log::write(level, text);
    quor::MessageDelegateServer::instance().post([self = quor::GuardedPtr(this), text, level] {
        if (self) self->message.emit(text, level);
    });
}

void EcuInstallHandler::fail(const String& text, const String& details) {
    log(details.empty() ? text : text + "\n" + details, Level::Error);
    throw SetupFailure(text, details);
}

void EcuInstallHandler::postChanged() {
    quor::MessageDelegateServer::instance().post([self = quor::GuardedPtr(this)] {
        if (self) self->changed.emit(self.get());
    });
}

void EcuInstallHandler::refresh() {
    if (!quor::pathExists(manifestPath)) return write({});
    const std::string text = quor::readFileBytes(manifestPath), digest = quor::toHex(quor::Sha1::of(text));
    if (digest == lastDigest) return;
    try {
        manifest = InstallationManifest::fromXml(text);
    } catch (const quor::SystemException&) {
        throw; // the file isn't damaged
    } catch (const quor::Exception&) {
        setManifestAside(manifestPath);
    }
    lastDigest = digest;
    postChanged();
}

void EcuInstallHandler::write(InstallationManifest next) {
    std::string text;
    try {
        text = next.toXml();
        quor::writeFileBytes(manifestPath, text);
    } catch (const quor::Exception& error) {
        throw SetupFailure(translate("Could not write ECU installations file %0: ").arg(manifestPath).text() +
                           error.message());
    }
    manifest = std::move(next);
    lastDigest = quor::toHex(quor::Sha1::of(text));
    postChanged();
}

void EcuInstallHandler::reload() {
    updateInstallationManifest(nullptr);
}

void EcuInstallHandler::updateInstallationManifest(const std::function<bool(InstallationManifest&)>& change) {
    const std::scoped_lock guard(lock);
    const platform::WriterLock turn(quor::toSystemPath(manifestPath));
    refresh();
    // Applies the change again if another program has overwritten it, which locks can't always prevent.
    for (std::optional<quor::Uuid> written; change && manifest.revision() != written; refresh()) {
        InstallationManifest next = manifest;
        if (!change(next)) return;
        written = next.revision();
        write(std::move(next));
    }
}

std::optional<EcuInstallation> EcuInstallHandler::findInstalled(const EcuIdentity& identity) {
    reload();
    const std::scoped_lock guard(lock);
    const EcuInstallation* const found = manifest.findByIdentity(identity);
    return found ? std::optional(*found) : std::nullopt;
}

String EcuInstallHandler::installedDefinitionPath(const EcuIdentity& identity) {
    const auto found = findInstalled(identity);
    return found ? found->fullPath() : String();
}

bool EcuInstallHandler::isDefinitionInstalled(const EcuIdentity& identity) {
    const String path = installedDefinitionPath(identity);
    return !path.empty() && quor::pathExists(path);
}

std::vector<EcuInstallation> EcuInstallHandler::installations() const {
    const std::scoped_lock guard(lock);
    return manifest.installations();
}

bool EcuInstallHandler::isInstalledFile(const String& path) const {
    return std::ranges::any_of(installations(),
                               [&](const EcuInstallation& each) { return each.fullPath() == path; });
}

String EcuInstallHandler::identify(EcuInstallation& request, bool isCopied) const {
    const String& source = request.originalPath;
    const std::string digest = definitionFileDigest(source);
    const String target = isCopied ? installedPathOf(source, digest) : source;
    request.identity = identityOfDefinitionFile(source);
    request.identity.setString("OriginalPath", source.toUtf8());
    request.identity.setString("InstallPath", target.toUtf8());
    request.identity.setString("FileSha1", digest);
    request.identityText = request.identity.toJsonText();
    return target;
}

bool EcuInstallHandler::isInstalledAlready(const EcuInstallation& request, bool skipsInstalled) {
    const auto found = findInstalled(request.identity);
    if (!found) return false;
    if (skipsInstalled) {
        Log::writeInfo("ECU Definition already installed for ", request.identity.displayNameOrUnknown(),
                       " - skipped");
        return true;
    }
    const String& source = request.originalPath;
    if (found->digest() != request.digest() || !quor::pathExists(found->fullPath())) return false;
    // The file may have changed since its digest was taken.
    if (definitionFileDigest(source) != request.digest() && !quor::filesEqual(found->fullPath(), source))
        return false;
    Log::writeInfo(source, " already installed - skipping");
    return true;
}

bool EcuInstallHandler::copyIntoPlace(const String& source, const String& target,
                                      const InstallOptions& options) {
    if (source == target || quor::isSameFile(source, target)) {
        if (!quor::pathExists(target))
            fail(translate("Could not install ECU definition file.  '%1' does not exist.").arg(target));
        return true;
    }
    if (quor::pathExists(target)) {
        if (options.mayOverwrite && !options.mayOverwrite(target)) {
            Log::writeInfo("ECU definition not installed (overwrite==false): ", target);
            return false;
        }
        quor::setReadOnly(target, false);
    }
    Log::writeInfo("Copying ECU definition to: ", target);
    if (!quor::copyFile(source, target, true))
        fail(translate("Could not install ECU definition file.  Failed copying file from '%1' to '%2'.")
                 .arg(source)
                 .arg(target));
    return true;
}

std::optional<EcuInstallation> EcuInstallHandler::install(EcuInstallation request,
                                                          const InstallOptions& options) {
    if (request.originalPath.empty()) throw quor::Exception("Expected original_path field to be set");
    if (!request.fileName.empty()) throw quor::Exception("Did not expect filename field to be set");
    const String source = request.fileName = request.originalPath = quor::absolutePath(request.originalPath);
    if (!quor::isRegularFile(source))
        fail(translate("Could not install ECU definition file.  '%1' is not a valid file.").arg(source));
    const EcuIdentity expected = request.identity;
    const bool isCopied = !inPlace || options.isNeverInPlace;
    String target;
    try {
        target = identify(request, isCopied);
        request.skipped = isInstalledAlready(request, options.skipsInstalled);
    } catch (const SetupFailure&) {
        throw; // the manifest is invalid, not the file
    } catch (const std::runtime_error& error) {
        fail(translate("Could not install ECU definition file.  '%1' is an invalid file.").arg(source),
             error.what());
    }
    if (request.skipped) return request;
    if (!expected.empty() && !identitiesMatch(expected, request.identity))
        fail(translate("ECU definition file identity \"%0\" does not match expected identity \"%1\".")
                 .arg(String(request.identity.displayName()))
                 .arg(String(expected.displayName())));
    if (isCopied && !copyIntoPlace(source, target, options)) return std::nullopt;
    request.fileName = isCopied ? quor::fileName(target) : target;
    request.fileTime = quor::getFileModifiedTime(target);
    log(translate("Installing ECU Definition for %0: %1")
            .arg(String(request.identity.displayName()))
            .arg(request.fileName));
    updateInstallationManifest([&](InstallationManifest& next) { return next.add(request); });
    return request;
}

void EcuInstallHandler::uninstall(const EcuInstallation& request) {
    updateInstallationManifest([&](InstallationManifest& next) {
        const std::vector<EcuInstallation> removed = next.remove(request);
        for (const EcuInstallation& each : removed)
            log(translate("Un-installing ECU Definition for %0: %1")
                    .arg(String(each.identity.displayNameOrUnknown()))
                    .arg(each.fileName));
        return !removed.empty();
    });
}

void EcuInstallHandler::removeMissingInstallations() {
    reload();
    for (const EcuInstallation& each : installations()) {
        if (quor::pathExists(each.fullPath())) continue;
        log(translate("Removing missing ECU Definition installation for %0, %1")
                .arg(String(each.identity.displayNameOrUnknown()))
                .arg(each.fullPath()));
        uninstall(each);
    }
}

} // namespace quorcom
