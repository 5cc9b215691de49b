#include "app/updates/update_checker.h"

#include "app/updates/installer_download.h"
#include "framework/base/translate.h"
#include "framework/services/http_request.h"

using quor::String;
using quor::translate;

namespace {

constexpr size_t digitsOfSha256 = 64;

/// Reads the server's answer to a request for the feed. If that fails, the item has only an error.
AppUpdateItem readAnswer(const quor::http::Error& error, const quor::http::MemoryDownloadRequest& answer) {
    try {
        if (!error) return parseUpdateFeed(answer.resultAsString());
        return {.error = requestErrorText(error)};
    } catch (const std::exception& exception) {
        return {.error = exception.what()};
    }
}

} // namespace

AppUpdateAlreadyInProgressException::AppUpdateAlreadyInProgressException(const AppUpdateItem& item)
    : Exception(translate("An update for version %0 is already in progress.").arg(item.version)),
      item(item) {}

AppUpdateChecker::AppUpdateChecker(String keyRing) : keyRing(std::move(keyRing)) {}

AppUpdateChecker::~AppUpdateChecker() = default;

void AppUpdateChecker::check(const String& url, bool isUserInitiated) {
    if (request) return;
    auto feed = std::make_unique<quor::http::MemoryDownloadRequest>(
        url, quor::http::RequestOptions{.acceptTypes = {"application/xml", "text/*"}});
    feed->finished.connect(this, [this, url, isUserInitiated](const quor::http::Error& error) {
        onFeedArrived(error, {{.feedUrl = url}, isUserInitiated});
    });
    feed->start();
    request = std::move(feed);
}

void AppUpdateChecker::onFeedArrived(const quor::http::Error& error, AppUpdateInfo info) {
    const String url = info.item.feedUrl;
    info.item = readAnswer(error, *request);
    info.item.feedUrl = url;
    request.reset(); // receivers of the signal may check again
    updateInfo.emit(info);
}

std::shared_ptr<InstallerDownload> AppUpdateChecker::downloadAndCheckUpdate(const AppUpdateItem& item) {
    if (downloads.contains(item.sha256)) throw AppUpdateAlreadyInProgressException(item);
    if (item.filePath.empty()) throw std::logic_error("downloadAndCheckUpdate: must set file_path");
    if (item.sha256.length() != digitsOfSha256)
        throw quor::Exception(translate("Update did not have sha256 field set"));
    auto download = std::make_shared<InstallerDownload>(item, keyRing);
    download->finished.connect(this, [this](const AppUpdateItem& result) {
        downloads.erase(result.sha256);
        downloadFinished.emit(result);
    });
    download->start();
    downloads.emplace(item.sha256, download);
    return download;
}
