#pragma once

#include <map>
#include <memory>

#include "app/updates/update_feed.h"
#include "framework/base/exception.h"
#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"

class InstallerDownload;
namespace quor::http {
class MemoryDownloadRequest;
}

/// What a check has found.
struct AppUpdateInfo {
    AppUpdateItem item;
    bool isUserInitiated = false; ///< else nobody waits for the answer
};

/// The installer is on its way already.
class AppUpdateAlreadyInProgressException : public quor::Exception {
  public:
    explicit AppUpdateAlreadyInProgressException(const AppUpdateItem& item);

    const AppUpdateItem item;
};

/// Asks the maker's server for new builds and fetches their installers. It shows nothing, and belongs to the
/// UI thread.
class AppUpdateChecker : public quor::GuardedObject {
  public:
    /// The key ring has the keys with which the maker signs installers.
    explicit AppUpdateChecker(quor::String keyRing);
    ~AppUpdateChecker() override;

    /// Emitted once for each check.
    const quor::Signal<AppUpdateInfo> updateInfo;
    /// An installer has arrived or is given up, as the item's error tells.
    const quor::Signal<AppUpdateItem> downloadFinished;

    /// Fetches the feed. While one is being fetched, nothing happens. Throws a quor::Exception for a text
    /// that is no URL.
    void check(const quor::String& url, bool isUserInitiated);

    /// Fetches an installer to the path that the item names, and makes sure that it is the maker's. Throws an
    /// AppUpdateAlreadyInProgressException while the same one is being fetched, and another quor::Exception
    /// when this can't start.
    std::shared_ptr<InstallerDownload> downloadAndCheckUpdate(const AppUpdateItem& item);

  private:
    void onFeedArrived(const quor::http::Error& error, AppUpdateInfo info);

    const quor::String keyRing;
    std::unique_ptr<quor::http::MemoryDownloadRequest> request; // null while no feed is being fetched
    std::map<quor::String, std::shared_ptr<InstallerDownload>> downloads; // those that run, by their digests
};
