#pragma once

#include <functional>
#include <memory>
#include <mutex>

#include "logdata/channels/log_channel.h"
#include "logdata/channels/rw_mutex.h"

namespace qtr {

class MathProgram;

/// Turns a maths channel's program into samples, for any number of threads. What is cheap, each thread
/// computes anew with a copy of the program; all else is computed once, by one thread at a time, and cached.
class MathChannelEvaluator {
  public:
    /// A prepared program with its caches. Each has a lock of its own, so that those who still read an old
    /// one hold up nobody.
    class Script;
    using ScriptPtr = std::shared_ptr<Script>;
    /// Throws as `SampleCache::reserve` does.
    static ScriptPtr makeScript(std::unique_ptr<MathProgram> program, bool isCached);

    /// Hears of a failure of the program.
    using FailureHandler = std::function<void(const std::exception&, const Script&)>;
    MathChannelEvaluator(const LogChannel& channel, FailureHandler failed)
        : channel(channel), failed(std::move(failed)) {}

    /// All samples of a block are those of one program. There are none while the channel has to be compiled,
    /// nor once the program has failed.
    size_t read(SampleBlock& block, uint64_t first);
    /// The channel that paces the program; null without one, and while there are no samples.
    quor::RCPtr<LogChannel> timebase() const;

    /// Needs no lock. The script may be null.
    void install(ScriptPtr next);
    /// Whether samples come from this one.
    bool isInUse(const Script& script) const;
    /// Frees what can be computed again.
    void releaseEvaluation();
    /// Lets go of the script, once nobody reads it.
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
