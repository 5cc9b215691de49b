/*
 * Presents one stf::File as a log data source: samples, notes, markers, setup and calibration all
 * come from it. Calls that read samples or notes lock the mutex shared; calls that change, save or
 * export the file lock it exclusively. `load` opens the file, then the access rights, then
 * restarts the reader, and `unload` lets go of these before it closes the file. Sample calls turn
 * a position into a stf::Source, and answer zero or nothing if there is none.
 */
#include "logdata/files/log_data_source_stf.h"

#include "ecu/model/qin.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "logdata/channels/log_channel.h"
#include "logdata/channels/log_data_source_host.h"
#include "logdata/files/range_export.h"
#include "logdata/files/sample_memory.h"
#include "logdata/logger/logger_setup_stu.h"
#include "logdata/stf/setup_writer.h"

namespace qtr {

using quor::String;
using quor::translate;

namespace {

using ExclusiveLock = quor::RwMutex::ExclusiveLock;
using SharedLock = quor::RwMutex::SharedLock;

/// Runs `work`, and turns every exception that it throws into a quor::Exception.
void withReasons(const std::function<void()>& work) {
    try {
        work();
    } catch (const quor::Exception&) {
        // Goes on unchanged, so that its own message is kept.
        throw;
    } catch (const std::exception& error) {
        throw quor::Exception(error.what());
    }
}

/// Returns a copy in memory; null if there is no room, or if the samples can't be read.
stf::SampleBytes::Copy copyOf(const stf::SampleBytes& bytes) {
    try {
        return SampleMemory::ofProgram().copy(bytes);
    } catch (const quor::Exception&) {
        // The failure isn't reported: `loadIntoMemory` then sets a null copy, as it does for a
        // source that shouldn't be in memory.
        return nullptr;
    }
}

/// Throws if the file is read-only. Saving would replace the file, and remove its protection.
void requireWritable(const String& path) {
    if (quor::isReadOnlyFile(path)) throw quor::Exception(translate("'%0' is read only.").arg(path));
}

} // namespace

LogDataSourceStf::LogDataSourceStf(LogDataSourceHost* host) : LogDataSource(host) {
    // Set here, so that it is in place before `load` opens the file. It can hold a bare `this`,
    // because `file` is a member of the same object.
    file.definitionProvider = [this](const auto& identity) { return findDefinition(identity); };
}

LogDataSourceStf::~LogDataSourceStf() = default;

// ---- Opening and closing

LogDataMarkerInfo LogDataSourceStf::load(const String& path) {
    file.units = unitSystem();
    // `keepsFile` counts only at this moment; a later change has to go through `keepFileMapped`.
    file.open(path, keepsFile ? Velmora5::FileReading::AsNeeded : Velmora5::FileReading::Whole);
    access.load();
    // The reader is bound to `file` for its whole life, so it is restarted whenever the contents
    // change: here, in `unload` and in `keepFileMapped`.
    reader.restart();
    // Kept beside the file: `info` reports it, and `save` passes it back with the markers.
    lapBeacon = file.lapStartCode();
    return file.markers();
}

// Remembers the last answer, even a null one, so that the same identity isn't looked up twice.
// Another identity replaces it, and `unload` forgets it.
quor::RefCountedGuardedPtr<quorcom::Qin> LogDataSourceStf::findDefinition(
    const quorcom::EcuIdentity& identity) {
    // Asks the UI thread only during opening. Later, the UI thread may be waiting for this thread.
    if (!definition || definition->identity != identity) {
        LogDataSourceHost* const log = host();
        // Without a host the lookup runs on the calling thread. If the host throws because the log
        // is closing, nothing is assigned, and the question stays open.
        definition = Definition{
            identity, log ? log->threadOpenQin(identity) : quorcom::definitionForIdentity(identity)};
    }
    return definition->found;
}

void LogDataSourceStf::unload() {
    definition.reset();
    // The access rights were built on the session of `file`, so they are unloaded before it
    // closes.
    access.unload();
    reader.restart();
    file.close();
}

void LogDataSourceStf::loadIntoMemory(bool isWanted) {
    // Keeps the sample calls out while copies are replaced, since they read the same sources under
    // the shared lock.
    const ExclusiveLock guard(mutex());
    for (const auto& source : file.sources) {
        // The sources handled so far keep their copies.
        if (abandoned().stop_requested()) return;
        if (!isWanted || !file.session().handle())
            source->bytes.setCopy(nullptr);
        else if (source->bytes.size() != 0 && !source->bytes.inMemory())
            source->bytes.setCopy(copyOf(source->bytes));
    }
}

// A change to true takes effect at the next `load`. A change to false works at once: the file
// moves to RAM, and the reader starts afresh on it.
void LogDataSourceStf::keepFileMapped(bool isKept) {
    keepsFile = isKept;
    if (isKept) return;
    file.moveToRam();
    reader.restart();
}

// ---- Samples

LogDataSource::Info LogDataSourceStf::info() const {
    return {.channelCount = file.outputs.size(),
            .outputCount = file.maths.channels.size(),
            .duration = file.runTime(),
            .lapBeacon = lapBeacon};
}

std::shared_ptr<const LogChannelInfo> LogDataSourceStf::channelInfo(size_t position) const {
    return file.outputs.at(position)->info;
}

std::shared_ptr<const LogChannelInfo> LogDataSourceStf::outputInfo(size_t position) const {
    return file.maths.channels.at(position);
}

stf::Source* LogDataSourceStf::sourceAt(size_t position) const {
    return isOpen() && position < file.outputs.size() ? file.outputs[position]->source() : nullptr;
}

LogTime LogDataSourceStf::startTime(size_t position) const {
    const stf::Source* const source = sourceAt(position);
    return source ? source->startTime : 0;
}

size_t LogDataSourceStf::readSamples(size_t position, SampleBlock& block, uint64_t first) {
    const SharedLock guard(mutex());
    const stf::Source* const source = sourceAt(position);
    return source ? reader.readSamples(*source, block, first) : 0;
}

std::optional<uint64_t> LogDataSourceStf::findSample(size_t position, LogTime time) {
    const SharedLock guard(mutex());
    const stf::Source* const source = sourceAt(position);
    return source ? reader.findSample(*source, time) : std::nullopt;
}

LogTime LogDataSourceStf::sampleTime(size_t position, uint64_t index) {
    const SharedLock guard(mutex());
    const stf::Source* const source = sourceAt(position);
    return source ? reader.sampleTime(*source, index) : 0;
}

// Channels end with the log, not with their own last sample. With a run time of 5000, a fixed-rate
// channel of 20 samples ends at 5000, and one of 0 samples at 0.
LogTime LogDataSourceStf::endTime(const LogChannel& channel) {
    const LogChannelInfoPtr own = channel.info();
    if (own->isFixedRate() && own->sampleCount == 0) return 0;
    const SharedLock guard(mutex());
    return isOpen() ? file.runTime() : 0;
}

// ---- Notes and maths

bool LogDataSourceStf::isStreamed() const {
    const SharedLock guard(mutex());
    return file.session().handle() && VM5_isStreamed(file.session().handle());
}

String LogDataSourceStf::fileExtension() const {
    const SharedLock guard(mutex());
    const String extension = quor::fileExtension(file.path());
    return extension.empty() ? ".stf" : extension;
}

String LogDataSourceStf::notesText() const {
    const SharedLock guard(mutex());
    return file.freeNotes;
}

String LogDataSourceStf::notesXml() const {
    const SharedLock guard(mutex());
    return file.notes.toText();
}

void LogDataSourceStf::setNotesText(const String& text) {
    const ExclusiveLock guard(mutex());
    file.freeNotes = text;
}

void LogDataSourceStf::setNotesXml(const String& xml) {
    LogNotes notes;
    // Parsed before the lock is taken, so an unreadable text leaves the notes as they were. The
    // guard is destroyed before `notes`, so the old notes are freed after the lock is released.
    if (!notes.fromText(xml)) return;
    const ExclusiveLock guard(mutex());
    file.notes.swap(notes);
}

void LogDataSourceStf::setLoggerVersion(const String& version) {
    const ExclusiveLock guard(mutex());
    file.notes.setLoggerVersion(version);
}

void LogDataSourceStf::setLoggerSerial(const String& serial) {
    const ExclusiveLock guard(mutex());
    file.notes.setLoggerSerial(serial);
}

void LogDataSourceStf::addMathsDefinition(const std::shared_ptr<LogChannelInfo>& info) {
    const ExclusiveLock guard(mutex());
    file.addMathChannel(info);
}

// ---- Files

void LogDataSourceStf::requireOpen() const {
    // Takes no lock itself, since its callers already hold the mutex exclusively.
    if (!isOpen()) throw quor::Exception(translate("Log file is not open."));
}

void LogDataSourceStf::save(const String& path) {
    const ExclusiveLock guard(mutex());
    // An empty path means saving over the log's own file.
    const String target = path.empty() ? file.path() : path;
    if (target.empty()) throw quor::Exception(translate("Invalid filename"));
    requireOpen();
    requireWritable(target);
    withReasons([&] {
        // `load` handed the markers to the base class, so the current ones must go back into
        // `file` before it is written. Without any, `file` keeps its own.
        if (const auto markers = markerInfo()) file.setMarkers(*markers, lapBeacon);
        stf::saveAs(file, target);
    });
}

void LogDataSourceStf::saveNotes(const String& path) {
    const ExclusiveLock guard(mutex());
    requireOpen();
    const String target = path.empty() ? file.path() : path;
    requireWritable(target);
    stf::saveNotes(file, target);
}

void LogDataSourceStf::exportChannels(const ExportRequest& request, quor::WorkProgress& progress) {
    const ExclusiveLock guard(mutex());
    requireOpen();
    requireWritable(request.path);
    withReasons([&] { stf::exportRange(file, request, progress); });
}

void LogDataSourceStf::extractSetupInto(stf::File& target) {
    const ExclusiveLock guard(mutex());
    requireOpen();
    // `createLoggerSetup` tests this right beforehand, so there a missing right leads to the
    // default setup, not to this exception.
    if (!access.hasRight(SetupAclInterface::extractSetup))
        throw quor::Exception(translate("You may not extract the setup of this log."));
    stf::extractSetup(file, target);
}

std::unique_ptr<LoggerSetupStu> LogDataSourceStf::createLoggerSetup() {
    auto setup = std::make_unique<LoggerSetupStu>();
    quor::RefCountedGuardedPtr<quorcom::ICalibration> calibration;
    uint16_t loggerType = 0;
    bool mayExtract = false;
    {
        // The scope ends this lock before `extractSetupInto` locks the same mutex again. The
        // calibration is held by a counted reference, so it outlasts the lock.
        const ExclusiveLock guard(mutex());
        calibration = file.calibration;
        loggerType = file.loggerType;
        mayExtract = access.hasRight(SetupAclInterface::extractSetup);
    }
    setup->create(loggerType, calibration.get(), calibration ? calibration->definition() : nullptr);
    if (!mayExtract) return setup;
    const uint16_t editedType = setup->file().loggerType; // an FZ10 has the setup of a JW24
    extractSetupInto(setup->file());
    // Puts back the type that `create` chose, which may differ from the log's, before `finish`
    // runs.
    setup->file().setLoggerType(editedType);
    setup->finish();
    return setup;
}

// ---- ECUs

bool LogDataSourceStf::isEcuLog() const {
    const SharedLock guard(mutex());
    return file.isEcuLog;
}

quorcom::EcuIdentity LogDataSourceStf::ecuIdentity() const {
    const SharedLock guard(mutex());
    return file.ecuIdentity;
}

bool LogDataSourceStf::hasCalibration() const {
    const SharedLock guard(mutex());
    return bool(file.calibration);
}

void LogDataSourceStf::loadCalibration() {
    const SharedLock guard(mutex());
    if (!isOpen()) throw quor::Exception(translate("Log file does not appear to be open."));
    if (file.ecuIdentity.empty())
        throw quor::Exception(
            translate("The log file deos not appear to be an ECU log or does not specify the ECU type."));
    // The identity isn't enough to find the data.
    throw quor::Exception(translate("Failed to load calibration data."));
}

void LogDataSourceStf::saveCalibration(const String& path) {
    const SharedLock guard(mutex());
    using SaveStatus = quorcom::ICalibration::SaveStatus;
    if (!file.calibration) throw quor::Exception(translate("The log holds no calibration."));
    const SaveStatus status = file.calibration->saveToFile(path, nullptr);
    // This status has its own message; any other status but Saved is told as a general failure.
    if (status == SaveStatus::ReadOnly) throw quor::Exception(translate("'%0' is read only.").arg(path));
    if (status != SaveStatus::Saved) throw quor::Exception(translate("Failed to save '%0'").arg(path));
}

} // namespace qtr
