/*
 * Transfers whole track databases between the program and a display, as bytes held in memory. For
 * programming, the constructor fills `database`, and the task reads the display's former tracks,
 * has their loss confirmed and takes over the former name before it sends anything. For reading,
 * the device thread fills `database`, and `complete` later passes it to the reader on the UI
 * thread.
 */
#include "devices/tasks/track_database_tasks.h"

#include "devices/driver.h"
#include "features/tracks/track_database_file.h"
#include "framework/base/byte_size.h"
#include "framework/base/translate.h"
#include "framework/serial/streams/memory_streams.h"

namespace Display {

namespace {

void requireTracks(const DriverInfo& model, const DeviceInfo& display) {
    // With `AsReported` the model alone doesn't decide, so `getDeviceInfo` has to run first.
    if (model.keepsTracks == Support::Yes ||
        (model.keepsTracks == Support::AsReported && display.keepsTracks))
        return;
    throw Error(Error::Code::NotSupported, quor::translate("Track database is not supported by the display"));
}

TrackDatabase parseDatabase(const std::string& bytes) {
    quor::ConstMemRefStream stream(bytes.data(), std::ssize(bytes));
    return readTrackDatabase(stream);
}

} // namespace

ProgramTrackDbTask::ProgramTrackDbTask(const TaskParams& params, const Writer& saveDatabase,
                                       Confirmation confirm)
    : Task(params, 2), confirm(std::move(confirm)) {
    quor::StdStringStream stream(UINT32_MAX);
    saveDatabase(stream);
    database = stream.take();
}

void ProgramTrackDbTask::runOperation() {
    requireTracks(model(), getDeviceInfo());
    stepDone();
    inform(quor::translate("Exporting Track Database"));
    const std::string former = readFormerDatabase();
    confirmLosses(former);
    // Needs the former bytes, and has to come before the size is told and the stream is made, as
    // it may change `database`.
    keepDatabaseName(database, former);
    inform(quor::translate("Programming track database (%0)").arg(quor::formatByteSize(database.size())));
    quor::ConstMemRefStream stream(database.data(), std::ssize(database));
    // Set before the first byte is sent, because a failure from here on may leave the display
    // without its old tracks. `tellWhatIsLeft` chooses its message by this.
    isSending = true;
    driver().programTrackDb(stream);
    driver().waitUntilReady();
}

void ProgramTrackDbTask::tellWhatIsLeft() {
    using quor::logging::Level;
    if (errorCode() == Error::Code::NotSupported) return; // the display can't store tracks
    if (!isSending)
        return tell(Level::Info, quor::translate("The tracks in the display haven't been changed."));
    tell(Level::Warning,
         quor::translate("The display hasn't confirmed its new tracks, and the old ones may be lost."));
    tell(Level::Info,
         quor::translate("To send the tracks again, connect the display and choose \"Program Display\"."));
}

std::string ProgramTrackDbTask::readFormerDatabase() {
    if (!driver().canAnswer()) return {};
    quor::StdStringStream stream(UINT32_MAX);
    try {
        driver().readTrackDb(stream);
    } catch (const Error& error) {
        // A display without tracks is no failure here, as there is then nothing to lose. Any other
        // error ends the task before the display is changed.
        if (error.code() != Error::Code::NoData) throw;
    }
    return stream.take();
}

void ProgramTrackDbTask::confirmLosses(const std::string& former) {
    std::vector<TrackPtr> lost;
    try {
        if (!former.empty()) lost = findMissingTracks(parseDatabase(former), parseDatabase(database));
    } catch (const quor::Exception&) {
        return; // the former database is damaged, so the display can't use it either
    }
    if (lost.empty()) return;
    // Copies the tracks and the confirmation, as the question may outlive this task. Refusing
    // makes `ask` throw, so nothing is sent.
    ask([confirm = confirm, lost](UserTaskDelegate&, const UserTask& task) {
        return confirm(task, lost) ? UserTaskResult::Proceed : UserTaskResult::Cancel;
    });
}

void GetTrackDbTask::runOperation() {
    requireTracks(model(), getDeviceInfo());
    stepDone();
    inform(quor::translate("Reading track database"));
    quor::StdStringStream stream(UINT32_MAX);
    // Here even `NoData` fails the task, unlike in `readFormerDatabase`, so the reader never gets
    // an empty result in its place.
    driver().readTrackDb(stream);
    database = stream.take();
}

void GetTrackDbTask::complete() {
    quor::StdStringStream stream(std::move(database));
    loadDatabase(stream);
}

} // namespace Display
