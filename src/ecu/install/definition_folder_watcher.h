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

/// Installs the definitions that lie in a folder or come there, and uninstalls those that go. A folder that
/// can't be read changes nothing. It belongs to the UI thread, and does its work on another.
class DefinitionFolderWatcher : public quor::GuardedObject {
  public:
    /// The handler outlives it.
    DefinitionFolderWatcher(EcuInstallHandler& handler, quor::String folder);
    /// Waits for the file that is being installed.
    ~DefinitionFolderWatcher() override;

    /// Whether no scan waits or runs.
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
    // These three are the worker's.
    bool hasScanned = false;
    std::map<quor::String, uint64_t> knownTimes;
    std::set<quor::String> skippedFiles; ///< their definitions were installed already
    quor::DirectoryWatcher watcher;
    quor::AsyncService worker{nullptr, 1}; // the last member: its thread ends first
};

} // namespace quorcom
