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

/// How far an installer has come.
struct AppUpdateProgress {
    std::uint64_t received = 0;
    std::uint64_t total = 0; ///< 0 while the server hasn't told
    bool isFinished = false; ///< nothing more will be received
    bool wasAlreadyDownloaded = false;
};

/// Fetches one installer and its signature, unless both are there already, and makes sure that they are the
/// maker's. It belongs to the UI thread; files are checked on a worker. What happens is told after the call
/// that causes it.
class InstallerDownload : public quor::GuardedObject {
  public:
    InstallerDownload(AppUpdateItem item, quor::String keyRing);
    ~InstallerDownload() override;

    /// A short text for the user.
    const quor::Signal<quor::String> message;
    /// Emitted once. The item's error is empty when the installer can be started.
    const quor::Signal<AppUpdateItem> finished;

    /// Throws a quor::Exception when the installer's address is no URL, or when its file can't be written.
    void start();
    /// Ends the transfer, and keeps nothing of it. A file that is being checked is still checked to the end.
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
    std::unique_ptr<FileRequest> installer; // stays after its end, for its figures
    std::unique_ptr<quor::http::MemoryDownloadRequest> signature;
    quor::AsyncService worker{nullptr, 1};
};

/// Why the maker's signature doesn't vouch for the file; empty when it does.
quor::String verifyInstallerSignature(const quor::String& path, const quor::String& keyRing);
