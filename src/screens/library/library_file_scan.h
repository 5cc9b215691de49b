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

/// Lists the files of a folder that have screens, on a worker: packages first, and each kind by its paths,
/// whatever their case. Only the newest scan answers, and none once this object is gone.
class LibraryFileScan final : public quor::GuardedObject {
  public:
    enum class Kinds { Setups, SetupsAndPackages };
    using Found = std::function<void(const std::vector<LibraryFile>& files)>;

    LibraryFileScan() = default;
    LibraryFileScan(const LibraryFileScan&) = delete;
    ~LibraryFileScan() override { cancel(); }

    /// A folder that isn't there has no files. Throws a quor::Exception when the service is stopped.
    void start(quor::AsyncService& service, const quor::String& folder, Kinds kinds, bool isRecursive,
               Found found);
    bool isRunning() const { return isWanted != nullptr; }

  private:
    void cancel();

    std::shared_ptr<std::atomic<bool>> isWanted; // of the scan that runs
};
