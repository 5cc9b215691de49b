/*
 * Fetches the original setup from the display into memory and then opens it as a preview to learn
 * its kind. The order matters, as identifyFile() works on the bytes that the download has put into
 * `downloaded`. If the display has no such setup, tellWhatIsLeft() adds a hint to the failure.
 */
#include "devices/tasks/download_setup_task.h"

#include "devices/driver.h"
#include "framework/base/byte_size.h"
#include "framework/base/translate.h"
#include "framework/serial/streams/memory_streams.h"
#include "framework/services/files.h"
#include "framework/services/scratch_file.h"
#include "setup/model/setup.h"
#include "setup/model/setup_file.h"

namespace Display {

using quor::translate;

void DownloadSetupTask::runOperation() {
    // Checked before anything is transferred; any other value of the setting lets the download go
    // ahead.
    if (model().keepsSourceSetup == Support::No)
        throw Error(Error::Code::NotSupported, translate("The display doesn't keep the original setup."));
    inform(translate("Downloading original setup"));
    quor::StdStringStream stream(UINT32_MAX);
    driver().downloadSourceSetup(stream);
    downloaded.file = stream.take();
    inform(translate("Downloaded %0").arg(quor::formatByteSize(downloaded.file.size())));
    stepDone();
    identifyFile();
}

void DownloadSetupTask::tellWhatIsLeft() {
    if (errorCode() == Error::Code::NoData)
        tell(quor::logging::Level::Info,
             translate(
                 "A display keeps an original setup only after an upload with \"Upload original setup\"."));
}

void DownloadSetupTask::identifyFile() {
    const quor::ScratchFile copy("dlsetup");
    // The preview is opened by path, so the bytes need a file. Writing it stays outside the try
    // block, so that a failure to write isn't reported as a corrupted download.
    quor::writeFileBytes(copy.path, downloaded.file);
    try {
        const std::shared_ptr<Setup> setup = Setup::openPreview(copy.path);
        // With an empty name, what remains is the ending alone.
        downloaded.ending = withFileExtension(*setup, {});
        downloaded.displayType = setup->getDisplayType().id;
        downloaded.isLocked = setup->getSetupKind() == Setup::Kind::Locked;
    } catch (const quor::Exception&) {
        throw Error(Error::Code::FileRead, translate("Failed to read downloaded file - it may be corrupted"));
    }
}

} // namespace Display
