#pragma once

#include <functional>
#include <mutex>
#include <optional>

#include "ecu/install/installation_manifest.h"
#include "framework/base/log.h"
#include "framework/base/signal.h"

namespace quorcom {

/// Options for the installation of a definition.
struct InstallOptions {
    /// Returns whether a file in the installation folder may be replaced. Without this function, it is
    /// replaced.
    std::function<bool(const quor::String& target)> mayOverwrite{};
    /// Whether a file is skipped if a definition with its identity is already installed.
    bool skipsInstalled = false;
    bool isNeverInPlace = false;
};

/// Installs and finds the files of ECU definitions. They are listed in the manifest, which all running
/// programs share. The functions may be called in any thread. The signals are emitted later, in the UI
/// thread.
///
/// If the manifest is damaged, it is renamed, and a SetupFailure is thrown. The next call starts with an
/// empty manifest.
class EcuInstallHandler : public quor::GuardedObject {
  public:
    /// Returns the handler for the user's manifest.
    static EcuInstallHandler& instance();
    /// With `isInPlace`, files are installed where they are, instead of being copied.
    explicit EcuInstallHandler(quor::String manifestPath, bool isInPlace = false);

    /// Emitted after this program has changed the manifest, or has found it changed by another program.
    quor::Signal<EcuInstallHandler*> changed;
    quor::Signal<const quor::String&, quor::logging::Level> message;

    /// Reads the manifest if it has changed.
    void reload();
    std::optional<EcuInstallation> findInstalled(const EcuIdentity& identity);
    /// Returns the path of the installed file, or an empty path if there is none.
    quor::String installedDefinitionPath(const EcuIdentity& identity);
    /// True if a definition is installed and its file exists.
    bool isDefinitionInstalled(const EcuIdentity& identity);

    // These use the manifest as it was last read.

    std::vector<EcuInstallation> installations() const;
    bool isInstalledFile(const quor::String& path) const;

    /// Installs the file at the request's `originalPath`. If the request has an identity, the file has to
    /// match it. Returns the completed request, or nothing if overwriting was refused. Throws a SetupFailure
    /// if the installation fails.
    std::optional<EcuInstallation> install(EcuInstallation request, const InstallOptions& options = {});
    /// Removes the installations that `InstallationManifest::remove` finds. Their files aren't deleted.
    void uninstall(const EcuInstallation& request);
    void removeMissingInstallations();

    /// Writes a text into the log, and later emits `message`.
    void log(const quor::String& text, quor::logging::Level level = quor::logging::Level::Info);

  private:
    [[noreturn]] void fail(const quor::String& text, const quor::String& details = {});
    void postChanged();
    /// Call these two only while the manifest's file is locked.
    void refresh();
    void write(InstallationManifest next);
    /// Reads the manifest, applies a change and writes the result. `change` returns false if there is nothing
    /// to write.
    void updateInstallationManifest(const std::function<bool(InstallationManifest&)>& change);
    /// Sets the request's identity. Returns the path that the installed file will have.
    quor::String identify(EcuInstallation& request, bool isCopied) const;
    bool isInstalledAlready(const EcuInstallation& request, bool skipsInstalled);
    bool copyIntoPlace(const quor::String& source, const quor::String& target, const InstallOptions& options);

    const quor::String manifestPath;
    const bool inPlace;
    mutable std::mutex lock;
    std::string lastDigest; ///< the digest of the manifest's file
    InstallationManifest manifest;
};

} // namespace quorcom
