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

/// One channel of an opened log: recorded, internal or computed. A quor::RCPtr holds it, and any thread may
/// call. A MathChannelReader reads its physical values.
///
/// Locks are taken in this order: a maths channel's evaluator, the channel, its data source. News go out once
/// the channel's lock is free.
class LogChannel : public LogChannelBase {
  public:
    /// Why a channel has no samples; both texts are empty while nothing has failed.
    struct MathsState {
        quor::String message, detail;
        MathParseResult status;
    };

    /// The source may be null.
    LogChannel(LogChannelInfoPtr info, ILogDataSource* source)
        : LogChannelBase(std::move(info)), source(source) {}

    /// Null once it is closing: it may outlive its source.
    ILogDataSource* dataSource() const { return closing ? nullptr : source; }
    /// Its source lists it no longer, and long work on it ends.
    bool isClosing() const { return closing; }
    void markClosing() {
        closing = true;
        ChannelLinks::awaitNews();
    }
    std::shared_ptr<const quor::units::UnitSystem> unitSystem() const;

    /// Fills a block from this sample on, and answers with how many: fewer at the end, none behind it.
    virtual size_t readSamples(SampleBlock& block, uint64_t first) = 0;
    /// The last one at or before a time.
    virtual std::optional<uint64_t> findSample(LogTime time) = 0;
    virtual LogTime sampleTime(uint64_t index) = 0;
    /// Just behind the last sample.
    virtual LogTime endTime() = 0;
    virtual bool hasData() const { return info()->sampleCount != 0; }
    virtual bool isCalculated() const { return false; }

    /// Gives it a changed copy of its info. Nobody is told.
    void changeInfo(const std::function<void(LogChannelInfo&)>& change);
    /// For a channel that has none; answers whether it took them.
    bool setDefaultUnits(const quor::units::UnitID& units);
    void markAsDistanceChannel();
    /// From now on its info follows this channel. Throws as `LogChannelInfo::fixupSource` does, and when the
    /// other one's sources lead back here.
    void linkSource(const LogChannel& channel);

    /// A sample near one with this value, by the index that was set since the last change.
    std::optional<uint64_t> lookupValue(const quor::TaggedNumber& value) const;
    void setValueIndex(ValueIndex index) {
        valueIndex.set(std::make_shared<const ValueIndex>(std::move(index)));
    }

    // Limits and peak data are found in the background.

    void queueLimits();
    void withdrawLimits();
    void prioritiseLimits();
    /// Finds an automatic range that is missing, on the caller's thread.
    void computeLimitsNow();
    /// Answers whether anything changed. Both store nothing once a stop is requested.
    bool setLimits(const ChannelLimits& limits, bool isDataRange, const std::stop_token& stop = {});
    void installPeakData(PeakData data, const std::stop_token& stop = {});
    /// Never null.
    std::shared_ptr<const PeakData> peakData() const { return peaks.get(); }
    /// Takes limits and peak data from its cache file, if that fits the log and the settings.
    virtual bool loadCache() { return loadCacheOf(*this); }
    void saveCache();

    // A channel may be made of others. Only the thread of its log compiles.

    /// Brings it up to date, and before that what it is made of.
    MathParseResult compile();
    bool needsCompile() const { return links.isOutOfDate(); }
    /// Another one once it was compiled again.
    int compiledGeneration() const { return links.generation(); }
    /// Never null for one that can be out of date.
    virtual std::unique_ptr<ChannelCompilation> beginCompilation();
    /// The log lists other channels now: what it is made of may be another one.
    virtual void followList() {}
    /// Whether others can be computed from it.
    virtual bool isSound() const { return true; }
    /// Whether every reader computes its samples again. Then those that are made of it had better keep
    /// theirs.
    virtual bool isComputedByReaders() const { return false; }
    virtual MathsState mathsState() const;
    ChannelLinks links{*this};

    // What concerns maths channels alone. The answers to news tell whether the channel is affected.

    virtual void setMathsContext(std::shared_ptr<const MathInfo>) {}
    virtual void refreshMathsContext() {}
    virtual void setLayers(const MathLayers&) {}
    /// Frees what can be computed again.
    virtual void releaseEvaluation() {}
    /// Lets go of its program, and with that of other channels and of data sources.
    virtual void resetEvaluation() {}
    virtual bool onChannelNameChanged(const quor::String&) { return false; }
    virtual bool onLapsChanged() { return false; }
    /// Another channel of the log tells distance, or none does any more.
    virtual bool onDistanceChanged() { return false; }

    /// Its samples or its settings are others: what is made of it has to follow.
    virtual void notifyChanged();

  protected:
    /// Guards what changes in a channel; a thread may take it again. Throws a quor::Exception in a thread
    /// that holds the data source exclusively.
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
    /// Before a lock that comes earlier in the order: throws as that does, in a thread that holds this one.
    void requireUnlocked() const;

    void beforeDelete() override { links.unlink(); }
    /// The host hears that it has been compiled.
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
