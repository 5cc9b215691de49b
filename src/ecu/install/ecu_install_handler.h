#pragma once

#include <functional>
#include <mutex>
#include <optional>

#include "ecu/install/installation_manifest.h"
#include "framework/base/log.h"
#include "framework/base/signal.h"

namespace quorcom {

/// How a definition is installed.
struct InstallOptions {
    /// Asked before a file in the installation folder is replaced. Without it, the file is.
    std::function<bool(const quor::String& target)> mayOverwrite{};
    /// Also skips a file that differs from the one installed for its identity.
    bool skipsInstalled = false;
    bool isNeverInPlace = false;
};

/// Installs and finds the files of ECU definitions. All running programs share their list, the manifest, and
/// take turns in changing it. Any thread may call; the signals come later, on the UI thread.
///
/// Whatever reads the manifest throws a SetupFailure when that is damaged, and sets the file aside: the next
/// call starts with an empty one.
class EcuInstallHandler : public quor::GuardedObject {
  public:
    /// That of the user's manifest.
    static EcuInstallHandler& instance();
    /// With `isInPlace`, files are listed where they lie, and not copied.
    explicit EcuInstallHandler(quor::String manifestPath, bool isInPlace = false);

    /// This program has changed the manifest, or has found it changed.
    quor::Signal<EcuInstallHandler*> changed;
    quor::Signal<const quor::String&, quor::logging::Level> message;

    /// Reads the manifest, unless it is what it was.
    void reload();
    std::optional<EcuInstallation> findInstalled(const EcuIdentity& identity);
    /// Empty when there is none.
    quor::String installedDefinitionPath(const EcuIdentity& identity);
    /// Whether its file is there, too.
    bool isDefinitionInstalled(const EcuIdentity& identity);

    // These tell of the manifest as it was last read.

    std::vector<EcuInstallation> installations() const;
    bool isInstalledFile(const quor::String& path) const;

    /// Installs the file at the request's `originalPath`, which has to match the request's identity if there
    /// is one. Answers the request as it was completed; nothing when overwriting was refused. Throws a
    /// SetupFailure when that fails, and another Exception for a request with a file name or without a path.
    std::optional<EcuInstallation> install(EcuInstallation request, const InstallOptions& options = {});
    /// Takes from the list what `InstallationManifest::remove` says. The files stay.
    void uninstall(const EcuInstallation& request);
    void removeMissingInstallations();

    /// Writes into the log, and posts `message`.
    void log(const quor::String& text, quor::logging::Level level = quor::logging::Level::Info);

  private:
    [[noreturn]] void fail(const quor::String& text, const quor::String& details = {});
    void postChanged();
    /// Both need this program's turn.
    void refresh();
    void write(InstallationManifest next);
    /// Applies a change, which answers whether it is one, to the manifest that stands in the file.
    void updateInstallationManifest(const std::function<bool(InstallationManifest&)>& change);
    /// Gives the request its identity. Answers the file that it is to be installed as.
    quor::String identify(EcuInstallation& request, bool isCopied) const;
    bool isInstalledAlready(const EcuInstallation& request, bool skipsInstalled);
    bool copyIntoPlace(const quor::String& source, const quor::String& target, const InstallOptions& options);

    const quor::String manifestPath;
    const bool inPlace;
    mutable std::mutex lock;
    std::string lastDigest; ///< of the file that the manifest stands in
    InstallationManifest manifest;
};

} // namespace quorcom
