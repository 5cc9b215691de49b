/*
 * Checks that the model takes this type of firmware, then sends the file or erases the model
 * firmware, and waits until the display is ready. Neither task calls `stepDone`: each has one
 * step, whose fraction is the whole progress.
 */
#include "devices/tasks/upload_firmware_task.h"

#include "devices/driver.h"
#include "devices/firmware_file.h"
#include "framework/base/byte_size.h"
#include "framework/base/translate.h"
#include "framework/serial/streams/memory_streams.h"

namespace Display {

void UploadFirmwareTask::runOperation() {
    if (!model().acceptsFirmwareType(type)) throw Error(Error::Code::NotSupported);
    const std::string firmware = readFirmwareFile(path);
    // Set only after the file was read, so that a missing file is still reported as leaving the
    // display unchanged. From here on, a failure or an abort leads to the warning in
    // `tellWhatIsLeft`.
    isSending = true;
    if (type == FirmwareType::Display) return uploadFirmware(FirmwareFileInfo(path), firmware);
    inform(quor::translate("Programming model firmware (%0)").arg(quor::formatByteSize(firmware.size())));
    quor::ConstMemRefStream stream(firmware.data(), std::ssize(firmware));
    driver().programModelProcessor(stream);
    driver().waitUntilReady();
}

void UploadFirmwareTask::tellWhatIsLeft() {
    if (!isSending)
        return tell(quor::logging::Level::Info,
                    quor::translate("The firmware in the display hasn't been changed."));
    tell(quor::logging::Level::Warning,
         quor::translate("The display hasn't confirmed its new firmware, and may not work without it."));
    tell(quor::logging::Level::Info,
         quor::translate("To send the firmware again, connect the display and repeat the upload."));
}

void EraseModelFirmwareTask::runOperation() {
    if (!model().acceptsFirmwareType(FirmwareType::ModelProcessor)) throw Error(Error::Code::NotSupported);
    inform(quor::translate("Erasing model firmware"));
    driver().eraseModelProcessor();
    driver().waitUntilReady();
}

} // namespace Display
