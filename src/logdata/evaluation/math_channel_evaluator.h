#pragma once

#include <functional>
#include <memory>
#include <mutex>

#include "logdata/channels/log_channel.h"
#include "logdata/channels/rw_mutex.h"

namespace qtr {

class MathProgram;

/// Computes a maths channel's samples with its program, for any number of threads. Without a cache, each
/// thread runs its own copy of the program. With a cache, one thread at a time computes missing samples.
class MathChannelEvaluator {
  public:
    /// A prepared program with its caches. Each script has its own lock, so that threads that still read an
    /// old script don't block others.
    class Script;
    using ScriptPtr = std::shared_ptr<Script>;
    static ScriptPtr makeScript(std::unique_ptr<MathProgram> program, bool isCached);

    using FailureHandler = std::function<void(const std::exception&, const Script&)>;
    MathChannelEvaluator(const LogChannel& channel, FailureHandler failed)
        : channel(channel), failed(std::move(failed)) {}

    /// Reads samples into the block, beginning with sample `first`, and returns how many. Returns 0 while the
    /// channel has to be compiled, and after the program has failed.
    size_t read(SampleBlock& block, uint64_t first);
    /// Returns the program's time base. Null if it has none, or while there are no samples.
    quor::RCPtr<LogChannel> timebase() const;

    /// Replaces the script. Null removes it. Doesn't wait for threads that read the old one.
    void install(ScriptPtr next);
    /// True if samples are read from this script.
    bool isInUse(const Script& script) const;
    /// Frees all data that can be computed again.
    void releaseEvaluation();
    /// Removes the script, and waits until no thread reads it.
    void reset();

    bool callsFunction(const quor::String& name) const;
    bool usesLapInformation() const;
    bool usesDistance() const;

  private:
    using Guard = quor::RwMutex::UpgradableSharedLock;

    ScriptPtr present() const;
    size_t readHere(SampleBlock& block, uint64_t first);
    size_t readCached(Script& script, SampleBlock& block, uint64_t first, size_t count, Guard& guard) const;
    size_t readDirectly(Script& script, SampleBlock& block, uint64_t first, size_t count) const;

    const LogChannel& channel;
    const FailureHandler failed;
    mutable std::mutex mutex;
    ScriptPtr script;
};

} // namespace qtr
