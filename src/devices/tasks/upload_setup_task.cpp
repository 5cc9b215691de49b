/*
 * Brings a setup into a display in an order that delays each loss as long as possible. The task
 * identifies the display, prepares all payloads in memory, with a firmware update if wanted,
 * checks the memory, erases old contents and then sends the image, the source and the logger
 * setup. `reached` records how far the display has been changed, and `tellWhatIsLeft` turns it
 * into a message if the task doesn't succeed. Each path has to call `stepDone` seven times, also
 * for steps left out.
 */
#include "devices/tasks/upload_setup_task.h"

#include <algorithm>

#include "devices/driver.h"
#include "devices/firmware_file.h"
#include "devices/user_task_delegate.h"
#include "exchange/export/device_image.h"
#include "exchange/export/export_setup.h"
#include "exchange/export/raw_setup.h"
#include "features/panels/lap_timing_setup.h"
#include "framework/base/byte_size.h"
#include "framework/base/translate.h"
#include "framework/serial/streams/memory_streams.h"
#include "framework/services/files.h"
#include "framework/services/scratch_file.h"
#include "logdata/logger/logger_setup.h"
#include "setup/model/serial_restriction.h"
#include "setup/model/setup.h"
#include "setup/model/setup_file.h"
#include "setup/store/session.h"

namespace Display {

using quor::formatByteSize;
using quor::translate;

namespace {

/// Identifying, firmware, export, erasing, and three payloads.
constexpr int stepsOfAnUpload = 7;

std::string readFileToUpload(const quor::String& path) {
    try {
        return quor::readFileBytes(path);
    } catch (const quor::Exception& error) {
        throw Error(Error::Code::FileRead, error.message());
    }
}

/// Throws an Error if the setup is locked to other displays.
void checkSerialNumber(const std::vector<uint32_t>& allowed, const DeviceInfo& display) {
    // An empty list means that the setup isn't locked. With the list {100, 200}, a display with
    // the serial number 200 passes and one with 300 is refused.
    if (allowed.empty() || std::ranges::count(allowed, display.serialNumber) > 0) return;
    throw Error(Error::Code::Failed,
                translate("The setup is locked to other displays. This one has the serial number %0.")
                    .arg(display.serialNumber));
}

bool wantsLog(const std::shared_ptr<Setup>& setup) {
    const LoggerSetup logger(setup);
    const RecordTable table = logger.recordTable();
    return !table.records().empty() && !logger.lacksStart(table);
}

} // namespace

UploadSetupTask::UploadSetupTask(const TaskParams& params, UploadSetupOptions chosen)
    : Task(params, stepsOfAnUpload), options(std::move(chosen)) {
    const std::shared_ptr<Setup>& setup = userTask().setup;
    // A copy is only needed for the open setup. It is written at once, so that edits made while
    // the task waits or runs don't get into the upload.
    if (!options.fileName.empty() || options.rawSetup || !setup) return;
    copy = std::make_unique<quor::ScratchFile>("upload");
    writeScratchCopy(*setup, copy->path);
    openFile = setup->getFilePath();
}

UploadSetupTask::~UploadSetupTask() = default;

void UploadSetupTask::runOperation() {
    // Checked before any question or change, so that an unattended upload with such options fails
    // as a whole instead of stopping halfway.
    if (options.unattended && (options.rawSetup || options.checkFirmwareUpdate ||
                               options.acceptFirmwareUpdate || options.acceptEraseLog))
        throw Error(
            Error::Code::Failed,
            translate("Unattended upload does not allow raw setups, firmware updates or log erasure."));
    if (!copy && options.fileName.empty())
        throw Error(Error::Code::FileRead, translate("There is no setup to upload."));
    // Shows the whole path, as the setups of several cars may have the same name.
    const quor::String& file = copy ? openFile : options.fileName;
    if (!file.empty()) inform(translate("Setup: %0").arg(file));
    DeviceInfo display = getDeviceInfo();
    stepDone();
    // Takes `display` by reference, because a firmware update replaces it. The memory check below
    // then uses what the new firmware reports. Both functions end the firmware step themselves.
    const Payloads payloads = options.rawSetup ? prepareRawSetup(display) : prepareSetup(display);
    checkMemory(display, payloads.image.size());
    stepDone();
    eraseOldContents();
    stepDone();
    // Set here too, as `eraseOldContents` returns early for models that keep no source setup,
    // while sending the image endangers the old setup in any case.
    reached = Reached::Erasure;
    send("Uploading setup (%0)", payloads.image, &Driver::uploadSetupBinary);
    // The image is confirmed by now. If one of the next two payloads fails, the display has the
    // new setup but lacks its companions.
    reached = Reached::Setup;
    send("Uploading original setup (%0)", payloads.source, &Driver::uploadSourceSetup);
    send("Uploading log setup (%0)", payloads.logSetup, &Driver::uploadLogSetup);
}

void UploadSetupTask::tellWhatIsLeft() {
    using quor::logging::Level;
    constexpr const char* texts[] = {
        "The setup in the display hasn't been changed.",
        "The display hasn't confirmed its new firmware, and may not work without it.",
        "The display hasn't confirmed the new setup, and the old one may be erased or damaged.",
        "The display has the new setup, but not all that goes with it."};
    // The enumerator is the index, so the texts have to stay in the order of `Reached`: nothing,
    // firmware, erasure, setup.
    const quor::String text = translate(texts[size_t(reached)]);
    if (reached == Reached::Nothing) return tell(Level::Info, text);
    tell(Level::Warning, text);
    tell(Level::Info,
         translate("To send the setup again, connect the display and choose \"Upload To Display\" (F7)."));
}

UploadSetupTask::Payloads UploadSetupTask::prepareSetup(DeviceInfo& display) {
    // Takes over the scratch file, which is removed when this function ends. Being declared first,
    // it outlives the setup opened from it. All that is needed later has to be in the returned
    // payloads.
    const std::unique_ptr<quor::ScratchFile> ownFile = std::move(copy);
    const quor::String& path = ownFile ? ownFile->path : options.fileName;
    const std::shared_ptr<Setup> setup = Setup::openPreview(path);
    const bool sendsSource = options.enableSetupDownload && model().keepsSourceSetup != Support::No;
    std::string source = sendsSource ? readFileToUpload(path) : std::string();
    // Both checks come before the firmware update, so that a setup refused for this display
    // doesn't cost it its old firmware.
    checkSerialNumber(serialNumbers(*setup), display);
    checkDisplayType(display, setup->getDisplayType().id);
    updateFirmware(display);
    stepDone();
    const bool logs = model().logger != Support::No;
    if (!logs && wantsLog(setup))
        postMessage(quor::logging::Level::Warning,
                    translate("This display has no logger, and will log nothing."));
    if (model().keepsTracks == Support::No &&
        LapTimingSetup(*setup).lapPredictMode() == LapTimingSetup::Mode::Gps)
        postMessage(quor::logging::Level::Warning,
                    translate("This display can't store tracks: GPS will count no laps."));
    inform(translate("Exporting setup"));
    // Has to follow `updateFirmware`, as the export depends on the firmware version that the
    // display has now.
    ExportedSetup exported =
        exportSetup(*setup, {.firmware = display.firmware, .withLoggerSetup = logs}, ExportReport::of(*this));
    return {std::move(exported.image), std::move(source), std::move(exported.loggerSetup)};
}

UploadSetupTask::Payloads UploadSetupTask::prepareRawSetup(DeviceInfo& display) {
    // The image is sent as it was read, without an export. `source` stays empty, so `send` only
    // counts that step.
    Payloads payloads{readRawSetup(readFileToUpload(options.fileName))};
    const Velmora5::Session contents = openDeviceImage(payloads.image);
    const SetupItemAdaptor infoItem =
        Velmora5::getItemAt(contents.root(), findInfoItemTid(contents.root()), 0);
    checkSerialNumber(serialNumbers(infoItem), display);
    checkDisplayType(display, deviceImageType(payloads.image).value());
    if (!options.rawLoggerSetup.empty()) payloads.logSetup = readFileToUpload(options.rawLoggerSetup);
    updateFirmware(display);
    stepDone();
    return payloads;
}

void UploadSetupTask::checkDisplayType(const DeviceInfo& display, uint16_t setupType) {
    if (setupType == display.displayType) return;
    const quor::String problem = translate("The display type does not match the setup");
    // If the mismatch is allowed, there is only the warning below. Otherwise an unattended upload
    // fails, and a user has to confirm; `Cancel` leaves through the exception in `ask`.
    if (!options.allowDisplayMismatch) {
        if (options.unattended) throw Error(Error::Code::Failed, problem);
        ask([=](UserTaskDelegate& user, const UserTask& task) {
            return user.confirmDisplayTypeMismatch(task, display, setupType);
        });
    }
    postMessage(quor::logging::Level::Warning, problem);
}

void UploadSetupTask::updateFirmware(DeviceInfo& display) {
    if (!options.checkFirmwareUpdate) return;
    const std::vector<FirmwareFileInfo> files = listFirmwareFiles(model());
    if (files.empty()) return;
    // Relies on `listFirmwareFiles` putting the newest file first.
    const FirmwareFileInfo& newest = files.front();
    FirmwareFileInfo installed;
    installed.version = display.firmware;
    if (!newest.isNewerThan(installed)) return;
    // Captures by value, which copies even the file that `newest` refers to, as the question may
    // stay open after this function has ended.
    const auto question = [=](UserTaskDelegate& user, const UserTask& task) {
        return display.firmware ? user.offerFirmwareUpdate(task, display, newest)
                                : user.confirmRequiredFirmwareUpdate(task, display, newest);
    };
    // Only `Skip` goes on with the old firmware, since `ask` never returns `Cancel`. With
    // `acceptFirmwareUpdate`, nobody is asked.
    if (!options.acceptFirmwareUpdate && ask(question) == UserTaskResult::Skip) return;
    const std::string firmware = readFirmwareFile(newest.path);
    // Set after the file was read, so that a read error doesn't warn about firmware that was never
    // sent. It goes back to `Nothing` once the restarted display has answered, as its setup hasn't
    // been touched by this task yet.
    reached = Reached::Firmware;
    uploadFirmware(newest, firmware);
    reopenDriver();
    display = getDeviceInfo();
    reached = Reached::Nothing;
}

void UploadSetupTask::checkMemory(const DeviceInfo& display, uint64_t needed) {
    // A size of 0 counts as unknown and skips the check. With 1000 bytes available, 1000 pass and
    // 1001 need the user's consent.
    const uint64_t available = display.setupMemory;
    if (available == 0 || needed <= available) return;
    const quor::String problem = translate("The setup needs %0 of memory, and the display has %1.")
                                     .arg(formatByteSize(needed))
                                     .arg(formatByteSize(available));
    if (options.unattended) throw Error(Error::Code::Failed, problem);
    ask([=](UserTaskDelegate& user, const UserTask& task) {
        return user.confirmSetupMemory(task, needed, available);
    });
    postMessage(quor::logging::Level::Warning, problem);
}

void UploadSetupTask::eraseOldContents() {
    // Logged data can't be read after another setup was sent.
    if (hasLogData()) {
        if (options.unattended)
            throw Error(
                Error::Code::Failed,
                translate("The display holds logged data, which an unattended upload doesn't erase."));
        // `confirmEraseLog` is called on the delegate with the user task. Refusing aborts here,
        // while the log and the old setup are still intact.
        if (!options.acceptEraseLog) ask(&UserTaskDelegate::confirmEraseLog);
        eraseLogger();
    }
    if (model().keepsSourceSetup == Support::No) return;
    // Set before the command, as a failure while erasing may already have removed the source
    // setup.
    reached = Reached::Erasure;
    driver().eraseSourceSetup();
    driver().waitUntilReady();
}

void UploadSetupTask::send(const char* what, const std::string& bytes,
                           void (Driver::*upload)(quor::Stream&)) {
    // An empty payload sends nothing, but its step is still counted below, so that the progress
    // reaches 1.
    if (!bytes.empty()) {
        inform(translate(what).arg(formatByteSize(bytes.size())));
        quor::ConstMemRefStream stream(bytes.data(), std::ssize(bytes));
        (driver().*upload)(stream);
        driver().waitUntilReady();
    }
    stepDone();
}

} // namespace Display
