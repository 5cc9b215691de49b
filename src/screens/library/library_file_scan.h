#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <vector>

#include "framework/base/guarded_object.h"
#include "framework/base/string.h"

namespace quor {
class AsyncService;
}

struct LibraryFile {
    quor::String path;
    uint64_t modified = 0;
};

/// Lists the files of a folder that have screens, on a worker thread. Packages come first, and each kind is
/// sorted by path. A new scan cancels the last scan.
class LibraryFileScan final : public quor::GuardedObject {
  public:
    enum class Kinds { Setups, SetupsAndPackages };
    using Found = std::function<void(const std::vector<LibraryFile>& files)>;

    LibraryFileScan() = default;
    LibraryFileScan(const LibraryFileScan&) = delete;
    ~LibraryFileScan() override { cancel(); }

    /// Starts a scan. `found` is called when it is done. A missing folder has no files. Throws a
    /// quor::Exception if the service is stopped.
    void start(quor::AsyncService& service, const quor::String& folder, Kinds kinds, bool isRecursive,
               Found found);
    bool isRunning() const { return isWanted != nullptr; }

  private:
    void cancel();

    std::shared_ptr<std::atomic<bool>> isWanted; // set to false to cancel the running scan; null if none runs
};
