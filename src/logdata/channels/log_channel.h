#pragma once

#include <functional>
#include <mutex>
#include <optional>
#include <stop_token>
#include <thread>
#include <vector>

#include "logdata/channels/channel_links.h"
#include "logdata/channels/log_channel_base.h"
#include "logdata/channels/peak_data.h"
#include "logdata/channels/sample_block.h"
#include "logdata/channels/value_index.h"
#include "maths/math_parser.h"

namespace qtr {

class ChannelCompilation;
class ILogDataSource;
struct MathLayers;

/// One channel of an opened log: recorded, internal or computed. Hold it in a quor::RCPtr. To read its
/// physical values, use a MathChannelReader. Thread-safe.
///
/// Locks are taken in this order: a maths channel's evaluator, the channel, its data source. Release the
/// channel's lock before you notify a host.
class LogChannel : public LogChannelBase {
  public:
    /// The reason why a channel has no samples. `status` has an error that was found while compiling a
    /// script. The two texts describe any other failure.
    struct MathsState {
        quor::String message, detail;
        MathParseResult status;
    };

    /// The source may be null.
    LogChannel(LogChannelInfoPtr info, ILogDataSource* source)
        : LogChannelBase(std::move(info)), source(source) {}

    /// Null once the channel is closing, since the channel may outlive its source.
    ILogDataSource* dataSource() const { return closing ? nullptr : source; }
    /// True once the channel has been removed from its source, or the source is closing. Long operations on
    /// the channel then end early.
    bool isClosing() const { return closing; }
    void markClosing() {
        closing = true;
        ChannelLinks::awaitNews();
    }
    std::shared_ptr<const quor::units::UnitSystem> unitSystem() const;

    /// Reads samples into the block, beginning with sample `first`. Returns how many were read: fewer than
    /// the block has room for at the end of the channel, and 0 after it.
    virtual size_t readSamples(SampleBlock& block, uint64_t first) = 0;
    /// Returns the last sample at or before the time. For a time after the channel's end, it may return
    /// nothing, or an index past the last sample.
    virtual std::optional<uint64_t> findSample(LogTime time) = 0;
    virtual LogTime sampleTime(uint64_t index) = 0;
    virtual LogTime endTime() = 0;
    virtual bool hasData() const { return info()->sampleCount != 0; }
    virtual bool isCalculated() const { return false; }

    /// Replaces the channel's info by a changed copy, without notifying anybody.
    void changeInfo(const std::function<void(LogChannelInfo&)>& change);
    /// Sets the units for display if the channel has no units. Returns true if they were set.
    bool setDefaultUnits(const quor::units::UnitID& units);
    void markAsDistanceChannel();
    /// Links the source of this channel's info to `channel`, like `LogChannelInfo::fixupSource`. Also throws
    /// if `channel` is derived from this one.
    void linkSource(const LogChannel& channel);

    /// Returns a sample near the one with this value; nothing without a value index.
    std::optional<uint64_t> lookupValue(const quor::TaggedNumber& value) const;
    void setValueIndex(ValueIndex index) {
        valueIndex.set(std::make_shared<const ValueIndex>(std::move(index)));
    }

    // Limits and peak data are found in the background.

    void queueLimits();
    void withdrawLimits();
    void prioritiseLimits();
    /// Computes a missing automatic range immediately, on the caller's thread.
    void computeLimitsNow();
    /// Stores the limits. Returns true if anything changed. `isDataRange` tells that the range covers all
    /// samples. This function and the next store nothing once `stop` is requested.
    bool setLimits(const ChannelLimits& limits, bool isDataRange, const std::stop_token& stop = {});
    void installPeakData(PeakData data, const std::stop_token& stop = {});
    /// Never null.
    std::shared_ptr<const PeakData> peakData() const { return peaks.get(); }
    /// Loads limits and peak data from the channel's cache file. Returns false if there is no valid file.
    virtual bool loadCache() { return loadCacheOf(*this); }
    void saveCache();

    // A channel may be computed from others. Only the log's own thread may compile it.

    /// Brings the channel up to date, after the channels that it is computed from.
    MathParseResult compile();
    bool needsCompile() const { return links.isOutOfDate(); }
    /// A number that changes whenever the channel is compiled again.
    int compiledGeneration() const { return links.generation(); }
    /// Begins to compile the channel. Returns null if channels of this class are never out of date.
    virtual std::unique_ptr<ChannelCompilation> beginCompilation();
    /// Called after the log's list of channels has changed, since the channel's sources may have been
    /// replaced.
    virtual void followList() {}
    /// True if other channels can be computed from this one.
    virtual bool isSound() const { return true; }
    /// True if the samples aren't cached, so that every reader computes them again. Channels that are
    /// computed from this one should then cache their own samples.
    virtual bool isComputedByReaders() const { return false; }
    virtual MathsState mathsState() const;
    ChannelLinks links{*this};

    // For maths channels only. The functions on...Changed return true if the channel is affected.

    virtual void setMathsContext(std::shared_ptr<const MathInfo>) {}
    virtual void refreshMathsContext() {}
    virtual void setLayers(const MathLayers&) {}
    /// Frees all data that can be computed again.
    virtual void releaseEvaluation() {}
    /// Releases the compiled script, and with it references to other channels and to data sources.
    virtual void resetEvaluation() {}
    /// Marks the channel as out of date if its script calls the function with this name. After renaming a
    /// channel, call its `notifyChanged` instead.
    virtual bool onChannelNameChanged(const quor::String&) { return false; }
    virtual bool onLapsChanged() { return false; }
    /// Called after another channel has been chosen as the log's distance channel.
    virtual bool onDistanceChanged() { return false; }

    /// Marks the channels that are computed from this one as out of date. Call this after the channel's
    /// samples or settings have changed.
    virtual void notifyChanged();

  protected:
    /// Locks the channel's data that can change. A thread may lock it more than once. The constructor throws
    /// a quor::Exception if the thread has locked the data source exclusively.
    class Lock {
      public:
        explicit Lock(const LogChannel& channel);
        Lock(const Lock&) = delete;
        Lock& operator=(const Lock&) = delete;
        ~Lock();

      private:
        const LogChannel& channel;
        std::thread::id outerHolder;
    };
    /// Throws a quor::Exception if the calling thread holds this channel's lock. Call this before taking a
    /// lock that comes earlier in the order.
    void requireUnlocked() const;

    void beforeDelete() override { links.unlink(); }
    /// Notifies the host that the channel has changed, and removes the value index.
    void notifyCompiled();
    bool loadCacheOf(const LogChannel& recorded);
    void clearPeakData() { peaks.set(std::make_shared<const PeakData>()); }
    void notifyLimitsChanged();
    void notifyPeakDataChanged();

  private:
    bool hasCacheFile() const;

    ILogDataSource* const source;
    std::atomic<bool> closing = false;
    mutable std::recursive_mutex mutex;
    mutable std::atomic<std::thread::id> holder;
    Published<ValueIndex> valueIndex;
    Published<PeakData> peaks{std::make_shared<const PeakData>()};
};

} // namespace qtr
