#pragma once

#include <cstdint>
#include <memory>

#include "app/updates/update_feed.h"
#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/services/async_service.h"
#include "framework/services/http_request.h"

namespace quor {
class ReplacingFileStream;
}

/// The progress of a download.
struct AppUpdateProgress {
    std::uint64_t received = 0;
    std::uint64_t total = 0; ///< 0 until the server has sent the size
    bool isFinished = false; ///< nothing more will be received
    bool wasAlreadyDownloaded = false;
};

/// Downloads an installer, unless a valid one exists already, and verifies its signature. To be used in the
/// UI thread. `start` and `cancel` return before any signal is emitted.
class InstallerDownload : public quor::GuardedObject {
  public:
    InstallerDownload(AppUpdateItem item, quor::String keyRing);
    ~InstallerDownload() override;

    /// Emitted with a short text for the user.
    const quor::Signal<quor::String> message;
    /// Emitted once. The item's error is empty if the installer can be started.
    const quor::Signal<AppUpdateItem> finished;

    /// Starts the download. Throws a quor::Exception if the installer's address isn't a URL, or if its file
    /// can't be written.
    void start();
    /// Ends the download and deletes its data.
    void cancel();
    AppUpdateProgress progress() const;

  private:
    class FileRequest;

    void reuse();
    void startTransfer();
    void onInstallerArrived(const quor::http::Error& error);
    void onSignatureArrived(const quor::http::Error& error);
    void verify(const std::string& signature);
    void finish(const quor::String& error);

    AppUpdateItem item;
    const quor::String keyRing;
    AppUpdateProgress record;
    bool isTransferring = false;
    bool isCancelled = false;
    std::unique_ptr<FileRequest> installer; // kept after the download, as `progress` reads it
    std::unique_ptr<quor::http::MemoryDownloadRequest> signature;
    quor::AsyncService worker{nullptr, 1};
};

/// Verifies the maker's signature of the file. Returns an empty text if it is valid, or else the reason.
quor::String verifyInstallerSignature(const quor::String& path, const quor::String& keyRing);
