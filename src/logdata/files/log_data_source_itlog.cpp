/*
 * Shows an ITLog file as a log whose channels all have variable rates. `load` turns each channel
 * of the file's header into an info at the same position, and samples are read by that position.
 * Times belong to records, which the channels share, so `findSample` and `sampleTime` ignore the
 * position.
 */
#include "logdata/files/log_data_source_itlog.h"

#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/units/unit_system.h"
#include "logdata/channels/log_channel_info.h"
#include "logdata/channels/log_data_marker_info.h"
#include "logdata/files/itlog_exporter.h"

namespace qtr {

using quor::String;
using SharedLock = quor::RwMutex::SharedLock;

namespace {

constexpr uint8_t itlogLapBeacon = 32;

quor::units::UnitID unitOf(const String& text, const quor::units::UnitSystem& units) {
    // A text that yields no quantity is passed on to the log's unit system instead.
    const auto id = quor::units::UnitID::fromText(text);
    return id.quantity.empty() ? units.canonicalize(id) : id;
}

} // namespace

LogDataMarkerInfo LogDataSourceITLog::load(const String& path) {
    // The stop token lets `abandon` end long work in the reader.
    file = std::make_unique<ITLogReader>(path, abandoned());
    filePath = path;
    const std::shared_ptr<const quor::units::UnitSystem> units = unitSystem();
    for (const ITLogHeader::Channel& channel : file->header().channels) {
        const auto info = std::make_shared<LogChannelInfo>();
        info->name = channel.name;
        info->setSourceUnits(unitOf(channel.unit, *units));
        info->ownRate = {LogRateKind::Variable};
        info->layout.rawType = channel.sampleType();
        info->layout.rawSize = 4;
        info->isBigEndian = file->header().isBigEndian;
        info->sampleCount = file->recordCount();
        infos.push_back(info);
    }
    lapBeacon = itlogLapBeacon;
    return {};
}

void LogDataSourceITLog::unload() {
    // This also runs after a load that failed halfway. The infos must go, or the next load would
    // add its own behind them and shift the positions.
    file.reset();
    filePath.clear();
    infos.clear();
    blocks.clear();
}

LogDataSource::Info LogDataSourceITLog::info() const {
    return {.channelCount = infos.size(), .duration = file ? file->endTime() : 0, .lapBeacon = lapBeacon};
}

std::shared_ptr<const LogChannelInfo> LogDataSourceITLog::channelInfo(size_t position) const {
    return infos.at(position);
}

size_t LogDataSourceITLog::readSamples(size_t position, SampleBlock& block, uint64_t first) {
    const SharedLock guard(mutex());
    // The lease is a temporary that lasts until the whole expression is done, so it is held during
    // the read.
    return file ? file->readSamples(position, block, first, *blocks.lease()) : 0;
}

std::optional<uint64_t> LogDataSourceITLog::findSample(size_t, LogTime time) {
    const SharedLock guard(mutex());
    return file ? std::optional(file->findRecord(time)) : std::nullopt;
}

LogTime LogDataSourceITLog::sampleTime(size_t, uint64_t index) {
    const SharedLock guard(mutex());
    return file ? file->timeOf(index) : 0;
}

LogTime LogDataSourceITLog::endTime(const LogChannel&) {
    const SharedLock guard(mutex());
    return file ? file->endTime() : 0;
}

String LogDataSourceITLog::fileExtension() const {
    const SharedLock guard(mutex());
    return file ? quor::fileExtension(filePath) : ".itlog";
}

void LogDataSourceITLog::save(const String&) {
    throw quor::Exception(quor::translate("Cannot save ITLog files."));
}

void LogDataSourceITLog::exportChannels(const ExportRequest& request, quor::WorkProgress& progress) {
    // Held for the whole export: other reads can go on, but `close` has to wait.
    const SharedLock guard(mutex());
    if (!file) throw quor::Exception(quor::translate("Log file is not open."));
    exportITLog(*file, request.channels, request.range, request.path, progress);
}

} // namespace qtr
