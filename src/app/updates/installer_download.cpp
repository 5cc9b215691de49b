#include "app/updates/installer_download.h"

#include <algorithm>
#include <cerrno>
#include <filesystem>

#include "framework/base/exception.h"
#include "framework/base/hex.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/serial/streams/replacing_file_stream.h"
#include "framework/services/file_hash.h"
#include "framework/services/files.h"
#include "platform/signature.h"
#include "widgets/windows/app.h"

using quor::String;
using quor::translate;

namespace {

/// Returns why the file isn't the installer in the feed, or an empty text. Makes a valid installer
/// executable.
String faultOf(const AppUpdateItem& item, const String& keyRing) {
    using std::filesystem::perm_options;
    using std::filesystem::perms;
    try {
        const bool isAnnounced =
            quor::toHex(quor::FileHash::sha256(item.filePath)) == item.sha256.lower().toUtf8();
        const String fault = isAnnounced ? verifyInstallerSignature(item.filePath, keyRing)
                                         : translate("The installer's checksum is wrong.");
        std::filesystem::permissions(quor::toSystemPath(item.filePath),
                                     perms::owner_exec | perms::group_exec | perms::others_exec,
                                     fault.empty() ? perm_options::add : perm_options::remove);
        return fault;
    } catch (const std::exception& error) {
        return error.what();
    }
}

String cancelledText() {
    return requestErrorText({ECANCELED});
}

} // namespace

/// Downloads to a file that gets its name only when it is complete.
class InstallerDownload::FileRequest final : public quor::http::Request {
  public:
    FileRequest(const String& url, const String& path)
        : Request(url, {.acceptTypes = {"*/*"}}), file(std::make_shared<quor::ReplacingFileStream>(path)) {}
    ~FileRequest() override { abort(); }

    const std::shared_ptr<quor::ReplacingFileStream> file;
    /// The reason why the file can't be written, such as a full disk.
    String writeError;

  protected:
    void onData(std::string_view piece) override {
        constexpr std::int64_t largest = std::int64_t(1) << 30; // the feed doesn't name the size
        try {
            received += std::int64_t(piece.size());
            if (std::max(received, progress().expected) > largest)
                throw quor::Exception(translate("The download is too large for an installer."));
            file->write(piece.data(), std::int64_t(piece.size()));
        } catch (const std::exception& error) {
            writeError = error.what();
            throw;
        }
    }

  private:
    std::int64_t received = 0;
};

InstallerDownload::InstallerDownload(AppUpdateItem item, String keyRing)
    : item(std::move(item)), keyRing(std::move(keyRing)) {}

InstallerDownload::~InstallerDownload() = default;

void InstallerDownload::start() {
    if (!quor::pathExists(item.filePath)) {
        startTransfer();
        return;
    }
    worker.post(
        this, [item = item, keyRing = keyRing] { return faultOf(item, keyRing); },
        [this](const String& fault) {
            if (fault.empty()) {
                reuse();
            } else if (isCancelled) {
                finish(cancelledText());
            } else {
                try {
                    startTransfer();
                } catch (const std::exception& error) {
                    finish(error.what());
                }
            }
        },
        [this](const quor::Exception& error) { finish(error.message()); });
}

void InstallerDownload::cancel() {
    isCancelled = true;
    if (!isTransferring) return;
    installer.reset();
    signature.reset();
    qwx::App::postToMainThread(this, [this] { finish(cancelledText()); });
}

AppUpdateProgress InstallerDownload::progress() const {
    if (!installer) return record;
    const quor::http::Progress transfer = installer->progress();
    return {std::uint64_t(transfer.received), std::uint64_t(transfer.expected), transfer.isDone, false};
}

void InstallerDownload::reuse() {
    const std::uint64_t size = quor::getFileSize(item.filePath);
    record = {size, size, true, true};
    message.emit(translate("File already downloaded."));
    finish({});
}

void InstallerDownload::startTransfer() {
    auto request = std::make_unique<FileRequest>(item.installer, item.filePath);
    request->finished.connect(this, &InstallerDownload::onInstallerArrived);
    request->start();
    installer = std::move(request);
    isTransferring = true;
    qwx::App::postToMainThread(this, [this] { message.emit(translate("Downloading update...")); });
}

void InstallerDownload::onInstallerArrived(const quor::http::Error& error) {
    if (error) {
        finish(installer->writeError.empty() ? requestErrorText(error) : installer->writeError);
        return;
    }
    signature = std::make_unique<quor::http::MemoryDownloadRequest>(item.installer + ".sig");
    signature->finished.connect(this, &InstallerDownload::onSignatureArrived);
    signature->start();
}

void InstallerDownload::onSignatureArrived(const quor::http::Error& error) {
    const std::string bytes = signature->result();
    signature.reset();
    if (error && error.httpStatus == 0) {
        finish(requestErrorText(error));
    } else {
        verify(error ? std::string() : bytes); // a missing signature counts as an invalid one
    }
}

void InstallerDownload::verify(const std::string& signature) {
    isTransferring = false;
    const auto verified = [this](const String& fault) {
        message.emit(fault.empty() ? translate("Download completed")
                                   : translate("Installer could not be verified"));
        finish(fault);
    };
    worker.post(
        this,
        [item = item, keyRing = keyRing, signature, file = installer->file] {
            quor::writeFileBytes(item.filePath + ".sig", signature);
            file->commit();
            return faultOf(item, keyRing);
        },
        verified, [verified](const quor::Exception& error) { verified(error.message()); });
}

void InstallerDownload::finish(const String& error) {
    isTransferring = false;
    item.error = error;
    finished.emit(item);
}

String verifyInstallerSignature(const String& path, const String& keyRing) {
    using platform::SignatureState;
    const auto check = platform::checkSignature(quor::toSystemPath(path), quor::toSystemPath(keyRing));
    switch (check.state) {
        case SignatureState::Trusted:
            return {};
        case SignatureState::RefusedDigest:
            return translate(
                "The hash representing the subject or the publisher wasn't explicitly trusted by the admin "
                "and "
                "admin policy has disabled user trust. No signature, publisher or timestamp errors.");
        case SignatureState::UntrustedKey:
            return translate("The installer signature is present but not trusted.");
        case SignatureState::Missing:
            return translate("The installer is not signed.");
        case SignatureState::Unchecked:
            return translate("An unknown error occurred trying to verify the installer signature.");
        case SignatureState::RevokedKey:
            return translate("The installer signature was explicitly disallowed.");
        case SignatureState::Invalid:
            break;
    }
    return translate("Trust verification on the installer file failed with error code %1.")
        .arg(check.exitCode, 2, 16, '0');
}
