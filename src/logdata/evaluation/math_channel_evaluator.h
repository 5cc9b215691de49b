#pragma once

#include <atomic>
#include <functional>
#include <map>
#include <memory>
#include <thread>

#include "logdata/channels/log_channel.h"
#include "logdata/channels/rw_mutex.h"

namespace qtr {

class MathProgram;

/// Turns a maths channel's program into samples, for any number of threads. What is cheap, each thread
/// computes anew with a copy of the program; all else is computed once, by one thread at a time, and cached.
class MathChannelEvaluator {
  public:
    /// A prepared program with its caches.
    class Script;
    struct ScriptDeleter {
        void operator()(Script* script) const;
    };
    using ScriptPtr = std::unique_ptr<Script, ScriptDeleter>;
    /// Throws as `SampleCache::reserve` does.
    static ScriptPtr makeScript(std::unique_ptr<MathProgram> program, bool isCached);

    /// Failures of the program are told to the function, while no other can be installed.
    using FailureHandler = std::function<void(const std::exception&)>;
    MathChannelEvaluator(const LogChannel& channel, FailureHandler failed)
        : channel(channel), failed(std::move(failed)) {}

    /// All samples of a block are those of one program. There are none while the channel has to be compiled,
    /// nor once the program has failed.
    size_t read(SampleBlock& block, uint64_t first);
    /// The channel that paces the program; null without one, and while there are no samples.
    quor::RCPtr<LogChannel> timebase() const;

    /// Takes a script, which may be null, if `isWanted` says so. That is asked while nobody reads.
    bool install(ScriptPtr script, const std::function<bool()>& isWanted);
    /// Frees what can be computed again.
    void releaseEvaluation();
    /// Lets go of the script.
    void reset();

    bool callsFunction(const quor::String& name) const;
    bool usesLapInformation() const;
    bool usesDistance() const;

  private:
    using Guard = quor::RwMutex::UpgradableSharedLock;

    bool isUsable() const { return script && !hasFailed && !channel.needsCompile() && !channel.isClosing(); }
    /// Answers whether the script is still the same.
    bool upgrade(Guard& guard);
    size_t readHere(SampleBlock& block, uint64_t first);
    size_t readCached(SampleBlock& block, uint64_t first, size_t count, Guard& guard);
    size_t readDirectly(SampleBlock& block, uint64_t first, size_t count);

    const LogChannel& channel;
    const FailureHandler failed;
    mutable quor::RwMutex mutex;
    int generation = 0; ///< counts the scripts
    ScriptPtr script;
    std::atomic<bool> hasFailed = false;
};

} // namespace qtr
