#include "logdata/files/range_export.h"

#include <algorithm>
#include <limits>
#include <map>
#include <numeric>
#include <ranges>
#include <set>

#include "framework/services/work_progress.h"
#include "logdata/stf/file.h"
#include "logdata/stf/item_fields.h"
#include "logdata/stf/setup_writer.h"
#include "maths/setup_script.h"
#include "setup/store/ids.h"
#include "setup/store/item_path.h"
#include "setup/store/velmora_error.h"

using quor::Rational;
using quor::RCPtr;
using quor::String;
using Velmora5::ItemHandle;

namespace qtr::stf {

namespace {

constexpr LogTime nanosecondsPerMillisecond = 1'000'000;

// ---- The channels that are needed

class NeededChannels {
  public:
    NeededChannels(const File& file, const std::vector<String>& chosen) : file(file) {
        for (const String& name : chosen) add(name);
        while (!open.empty()) {
            const String name = open.back();
            open.pop_back();
            addInputsOf(name);
        }
    }

    bool contains(const LogChannelInfo& info) const { return names.contains(info.name); }

  private:
    void add(const String& name) {
        if (names.insert(name).second) open.push_back(name);
    }
    void addInputsOf(const String& name) {
        for (const RCPtr<Output>& output : file.outputs) {
            if (output->info->name != name) continue;
            if (output->upstream() && output->upstream()->source() != output->upstream())
                add(output->upstream()->info->name);
            addNamesIn(output->info->script);
        }
        for (const auto& channel : file.maths.channels)
            if (channel->name == name) addNamesIn(channel->script);
    }
    void addNamesIn(const String& script) {
        if (script.empty()) return;
        for (const MathTokenRecord& word : parseSetupScript(script, ChannelNames::Allowed).names)
            if (word.kind == MathOp::PushChannelName) add(word.text);
    }

    const File& file;
    std::set<String> names;
    std::vector<String> open; ///< channels whose inputs haven't been added yet
};

/// False for loggers that identify an input by its place among all inputs.
bool canLoseSources(uint16_t loggerType) {
    constexpr uint16_t types[] = {EQUIP_XQ99, EQUIP_XQ39, EQUIP_XQ99P, EQUIP_XQ99L2};
    return std::ranges::count(types, loggerType) == 0;
}

std::set<const Source*> usedSources(const File& file) {
    std::set<const Source*> used;
    for (const RCPtr<Output>& output : file.outputs) used.insert(output->source());
    return used;
}

void removeOthers(File& copy, const NeededChannels& needed) {
    for (const RCPtr<Output>& output : std::views::reverse(std::vector(copy.outputs)))
        if (!needed.contains(*output->info)) copy.removeOutput(*output->info);
    for (const auto& channel : std::views::reverse(std::vector(copy.maths.channels)))
        if (!needed.contains(*channel)) copy.removeMathChannel(channel);
    if (!canLoseSources(copy.loggerType)) return;
    const std::set<const Source*> used = usedSources(copy);
    for (const RCPtr<Source>& source : std::views::reverse(std::vector(copy.sources))) {
        const SetupItemAdaptor item = source->item(copy.session());
        if (!used.contains(source.get()) && item.itemCount(TID_MULTIPLEX) == 0)
            copy.removeSource(*source->info);
    }
}

// ---- The range

constexpr LogTime longestCommonPeriod = 60 * nanosecondsPerSecond;

LogTime commonPeriod(const File& file) {
    LogTime common = nanosecondsPerMillisecond;
    for (const RCPtr<Source>& source : file.sources) {
        const LogTime period = source->info->isFixedRate() ? periodNs(source->info->rate()) : 0;
        if (period <= 0) continue;
        const LogTime longest = std::max({longestCommonPeriod, common, period});
        const LogTime factor = period / std::gcd(common, period);
        common = factor <= longest / common ? common * factor : std::max(common, period);
    }
    return common;
}

/// Extends a range to whole periods, as far as the log reaches.
LogTimeRange widen(LogTimeRange range, LogTime period, LogTime runTime) {
    if (range.end < range.start) std::swap(range.start, range.end);
    const LogTime start = std::clamp<LogTime>(range.start, 0, std::max<LogTime>(runTime - 1, 0)),
                  end = std::clamp<LogTime>(range.end, start + 1, runTime);
    return {start / period * period, std::min((end + period - 1) / period * period, runTime)};
}

// ---- Samples

/// Some of a source's samples, or some of their stamps.
struct Piece {
    uint64_t first = 0, count = 0;
};

void copyBytes(const SampleBytes& bytes, Piece piece, uint32_t width, const SetupItemAdaptor& target,
               const quor::WorkProgress& progress) {
    constexpr uint64_t blockSize = 1 << 20;
    const ItemHandle item = target.storeItem();
    const Velmora5::SessionHandle session = VM5_getItemSession(item);
    const uint64_t start = piece.first * width, size = piece.count * width;
    if (VM5_allocData(item, uint32_t(size)) != VM5_ERROR_NONE) throw VelmoraError(Velmora5::Session(session));
    const Velmora5::ValueHandle value = VM5_valueHandle(item, VID_DATA);
    std::vector<char> block;
    for (uint64_t at = 0; at < size; at += block.size()) {
        progress.throwIfCancelled();
        block.resize(std::min(size - at, blockSize));
        bytes.read(nullptr, start + at, block);
        if (VM5_writeValue(session, value, uint32_t(at), block.data(), uint32_t(block.size())) !=
            VM5_ERROR_NONE)
            throw VelmoraError(Velmora5::Session(session));
    }
}

/// Changes a time base so that all stamps stand for earlier times.
void shiftTimeBase(SetupItemAdaptor base, LogTime shift) {
    const Rational offset{base.getValueOr<int64_t>(VID_OFFSET_64, 0),
                          base.getValueOr<int64_t>(VID_OFFSET_DIVISOR_64, 1)};
    const Rational seconds = Rational{shift, nanosecondsPerSecond}.normalised();
    const int64_t divisor = quor::lcm(offset.denominator, seconds.denominator);
    base.insertValueT<int64_t>(VID_OFFSET_64, offset.numerator * (divisor / offset.denominator) -
                                                  seconds.numerator * (divisor / seconds.denominator));
    base.insertValueT<int64_t>(VID_OFFSET_DIVISOR_64, divisor);
}

/// Copies samples of a log into a copy of its setup.
class SampleCutter {
  public:
    /// Call this while the copy still has everything that the log has.
    SampleCutter(const File& file, File& copy) : file(file), copy(copy) {
        const Velmora5::ItemHandle root = copy.session().root();
        std::map<ItemHandle, RCPtr<Source>> copies;
        for (const RCPtr<Source>& source : copy.sources) copies[source->item(copy.session())] = source;
        for (const RCPtr<Source>& source : file.sources)
            if (const ItemHandle item = source->item(file.session()))
                targets[source.get()] = copies[ItemPath(item).find(root)];
        for (const RCPtr<TimeSource>& times : file.timeSources)
            if (const ItemHandle item = findBookmarked(file.session(), times->bookmark))
                if (const ItemHandle target = ItemPath(item).find(root))
                    timeItems[times.get()] = VM5_createBookmark(target);
    }

    /// Copies the samples in the range, for all outputs that the copy still has.
    void cut(const LogTimeRange& chosen, quor::WorkProgress& progress) {
        constexpr double begin = 0.4, share = 0.4;
        range = chosen;
        if (range.end == file.runTime()) range.end = std::numeric_limits<LogTime>::max() / 2;
        const std::set<const Source*> used = usedSources(copy);
        for (size_t done = 0; const RCPtr<Source>& source : file.sources) {
            progress.setFraction(begin + share * double(done++) / double(file.sources.size()));
            const Source* const target = targets[source.get()].get();
            if (target && used.contains(target)) cutSource(*source, progress);
        }
        for (const auto& [times, bookmark] : timeItems)
            if (!stamps.contains(times)) timeItemOf(*times).setItemCount(TID_DATA, 0);
        writeStarts();
    }

  private:
    void cutSource(const Source& source, const quor::WorkProgress& progress) {
        const uint64_t count = source.sampleCount();
        if (count == 0) return;
        LogTime start = source.startTime;
        Piece piece{0, count};
        if (source.info->isVariableRate()) {
            piece = cutTimes(*source.timeSource, progress);
        } else if (source.info->isFixedRate()) {
            const LogTime period = periodNs(source.info->rate());
            const auto firstFrom = [&](LogTime time) {
                return time <= start ? 0 : uint64_t((time - start + period - 1) / period);
            };
            piece.first = firstFrom(range.start);
            piece.count = firstFrom(range.end + 1) - piece.first;
            start += LogTime(piece.first) * period;
        }
        piece.count = piece.first < count ? std::min(piece.count, count - piece.first) : 0;
        if (piece.count == 0) return;
        SetupItemAdaptor data = SetupItemAdaptor(copy.logItem()).appendItem(TID_DATA);
        data.setString(VID_NAME, source.info->name);
        copyBytes(source.bytes, piece, source.info->layout.rawSize, data, progress);
        starts.emplace_back(data, std::max<LogTime>(start - range.start, 0));
    }

    /// Copies the stamps in the range, and returns their place and number.
    Piece cutTimes(const TimeSource& times, const quor::WorkProgress& progress) {
        const auto [known, isNew] = stamps.try_emplace(&times);
        if (!isNew) return known->second;
        // The last sample before the range is included, since its value is still valid when the range begins.
        const uint64_t first = times.indexAt(range.start).value_or(0),
                       last = times.indexAt(range.end).value_or(0);
        if (times.timeAt(last) <= range.end) known->second = {first, last - first + 1};

        const SetupItemAdaptor item = findBookmarked(file.session(), times.bookmark);
        const SetupItemAdaptor target = timeItemOf(times);
        if (!target) return known->second;
        if (const auto bytes = SampleBytes::ofItem(item.getItem(TID_DATA, 0).storeItem()))
            copyBytes(*bytes, known->second, item.getValueOr<uint8_t>(VID_BYTE_LENGTH, 0),
                      Velmora5::firstOrAppend(target.storeItem(), TID_DATA), progress);
        if (range.start != 0)
            shiftTimeBase(Velmora5::firstOrAppend(target.storeItem(), TID_TIME_BASE), range.start);
        return known->second;
    }

    SetupItemAdaptor timeItemOf(const TimeSource& times) const {
        const auto found = timeItems.find(&times);
        return found == timeItems.end() ? nullptr : findBookmarked(copy.session(), found->second);
    }

    /// Writes the start time of each source, and makes the base unit small enough for it.
    void writeStarts() {
        const auto isWhole = [this](LogTime start) { return inBaseUnits(start).denominator == 1; };
        if (!std::ranges::all_of(starts | std::views::values, isWhole))
            copy.baseUnit = {1, nanosecondsPerSecond};
        for (auto& [data, start] : starts)
            if (start != 0) data.insertValueT<int64_t>(VID_RATE_OFFSET_64, inBaseUnits(start).numerator);
    }
    Rational inBaseUnits(LogTime time) const {
        return time == 0 ? Rational()
                         : multiply(Rational{time, nanosecondsPerSecond}.normalised(),
                                    {copy.baseUnit.denominator, copy.baseUnit.numerator})
                               .normalised();
    }

    const File& file;
    File& copy;
    LogTimeRange range;
    std::map<const Source*, RCPtr<Source>> targets;
    std::map<const TimeSource*, int32_t> timeItems; ///< bookmarks of their items in the copy
    std::map<const TimeSource*, Piece> stamps;      ///< the pieces that have been copied
    std::vector<std::pair<SetupItemAdaptor, LogTime>> starts;
};

// ---- Markers

void cutMarkers(SetupItemAdaptor log, const LogTimeRange& range) {
    Velmora5::ItemIterator markers(log.storeItem(), TID_LAPMARK);
    while (const ItemHandle marker = markers.next()) {
        const auto stored = Velmora5::findValue<uint32_t>(marker, VID_RUNTIME);
        const LogTime time = LogTime(stored.value_or(0)) * nanosecondsPerMillisecond;
        if (!stored || time < range.start || time > range.end)
            markers.eraseCurrent();
        else
            Velmora5::changeValue<uint32_t>(marker, VID_RUNTIME,
                                            uint32_t((time - range.start) / nanosecondsPerMillisecond));
    }
}

} // namespace

void exportRange(File& file, const LogDataSource::ExportRequest& request, quor::WorkProgress& progress) {
    const auto reach = [&](double fraction) {
        progress.throwIfCancelled();
        progress.setFraction(fraction);
    };
    reach(0.1);
    File copy;
    copy.units = file.units;
    copy.definitionProvider = file.definitionProvider;
    copySetup(file, copy);
    copy.hasData = file.hasData;
    SampleCutter cutter(file, copy);
    reach(0.2);
    removeOthers(copy, NeededChannels(copy, request.channels));
    reach(0.3);

    const LogTimeRange range = widen(request.range, commonPeriod(copy), file.runTime());
    cutter.cut(range, progress);
    reach(0.8);
    if (range != LogTimeRange{0, file.runTime()}) cutMarkers(copy.logItem(), range);
    SetupItemAdaptor(copy.logItem()).changeValueT<uint8_t>(VID_LAP_START_BEACON, file.lapStartCode());
    reach(0.9);
    copy.runTimeMs =
        uint32_t((range.end - range.start + nanosecondsPerMillisecond - 1) / nanosecondsPerMillisecond);
    copy.freeNotes = request.notesText;
    if (LogNotes notes; notes.fromText(request.notesXml)) copy.notes.swap(notes);
    saveAs(copy, request.path);
    progress.setFraction(1);
}

} // namespace qtr::stf
