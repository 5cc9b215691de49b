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

/// The result of a check.
struct AppUpdateInfo {
    AppUpdateItem item;
    bool isUserInitiated = false;
};

/// Thrown when the installer is being downloaded already.
class AppUpdateAlreadyInProgressException : public quor::Exception {
  public:
    explicit AppUpdateAlreadyInProgressException(const AppUpdateItem& item);

    const AppUpdateItem item;
};

/// Asks the maker's server for new builds, and downloads their installers. Shows no windows. To be used in
/// the UI thread.
class AppUpdateChecker : public quor::GuardedObject {
  public:
    /// `keyRing` is the file with the keys by which the maker signs installers.
    explicit AppUpdateChecker(quor::String keyRing);
    ~AppUpdateChecker() override;

    /// Emitted once for each check.
    const quor::Signal<AppUpdateInfo> updateInfo;
    /// Emitted when a download has ended. The item's error is empty if it has succeeded.
    const quor::Signal<AppUpdateItem> downloadFinished;

    /// Downloads the feed, unless a feed is being downloaded already. Throws a quor::Exception if `url` isn't
    /// a URL.
    void check(const quor::String& url, bool isUserInitiated);

    /// Downloads an installer to the path that the item names, and verifies its signature. Throws an
    /// AppUpdateAlreadyInProgressException if the same installer is being downloaded, and another
    /// quor::Exception if the download can't start.
    std::shared_ptr<InstallerDownload> downloadAndCheckUpdate(const AppUpdateItem& item);

  private:
    void onFeedArrived(const quor::http::Error& error, AppUpdateInfo info);

    const quor::String keyRing;
    std::unique_ptr<quor::http::MemoryDownloadRequest> request; // null unless a feed is being downloaded
    std::map<quor::String, std::shared_ptr<InstallerDownload>> downloads; // by the installer's digest
};
