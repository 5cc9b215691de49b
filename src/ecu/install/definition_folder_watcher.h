#pragma once

#include <atomic>
#include <cstdint>
#include <map>
#include <set>

#include "framework/base/string_list.h"
#include "framework/services/async_service.h"
#include "framework/services/directory_watcher.h"

namespace quorcom {

class EcuInstallHandler;

/// Installs the definitions in a folder and those that are added to it later. Uninstalls them when they are
/// deleted. Nothing changes if the folder can't be read. The watcher belongs to the UI thread, and does its
/// work in another one.
class DefinitionFolderWatcher : public quor::GuardedObject {
  public:
    /// The handler has to exist longer than the watcher.
    DefinitionFolderWatcher(EcuInstallHandler& handler, quor::String folder);
    /// Waits until a running installation has ended.
    ~DefinitionFolderWatcher() override;

    /// True if no scan is waiting or running.
    bool isIdle() const { return worker.isIdle(); }

  private:
    void requestScan();
    void scan();
    void installFile(const quor::String& path);
    void install(const quor::String& path, bool skipsInstalled);
    void uninstallAllBut(const quor::StringList& files);

    EcuInstallHandler& handler;
    const quor::String folder;
    std::atomic<bool> isRunning = true, isScanWaiting = false;
    // Only the worker's thread uses these three.
    bool hasScanned = false;
    std::map<quor::String, uint64_t> knownTimes;
    std::set<quor::String> skippedFiles; ///< files whose definitions were already installed
    quor::DirectoryWatcher watcher;
    quor::AsyncService worker{nullptr, 1}; // has to be the last member, so that its thread ends first
};

} // namespace quorcom
