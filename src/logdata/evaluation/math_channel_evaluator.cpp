/*
 * Computes the samples of a compiled script for readers on several threads. A read takes hold of
 * the current Script and its lock, and then either copies samples from the cache, filling gaps
 * under the exclusive lock, or runs a clone of the program that belongs to its thread. Scripts are
 * shared by pointer, so one that has been replaced lives until its last reader is done. Readers
 * keep asking `isInUse` and give up once their script is outdated. An error marks the script as
 * failed, and later reads return no samples.
 */
#include "logdata/evaluation/math_channel_evaluator.h"

#include <algorithm>
#include <atomic>
#include <future>
#include <map>
#include <thread>

#include "framework/base/value_scope.h"
#include "logdata/evaluation/math_program.h"
#include "logdata/evaluation/math_vm.h"

namespace qtr {

using quor::TaggedNumber;

namespace {

// Also bounds how long a read goes on before it checks again whether its script is still in use.
constexpr size_t samplesComputedAtOnce = 1024;
constexpr int mostReadsOnOneStack = 200;

/// A sample in nine bytes.
struct SampleRecord {
    uint8_t tag;
    // Bytes instead of a `uint64_t`, whose alignment would pad the record to 16 bytes.
    std::array<uint8_t, 8> payload;
};

/// A program and the machine that runs it.
struct ProgramRunner {
    std::unique_ptr<MathProgram> program;
    MathVM machine{};

    /// Computes samples for all `cells`, or up to the end of the time base. Returns how many. `times` may be
    /// empty.
    size_t compute(uint64_t first, std::span<TaggedNumber> cells, std::span<LogTime> times) {
        size_t done = 0;
        // Without a time base nothing ends the samples, so the caller must not ask for more cells
        // than there are samples.
        while (done < cells.size() && (!program->timebase() || program->timebase()->seek(first + done))) {
            const size_t lanes = std::min(cells.size() - done, program->mostLanes());
            const MathValueBlock& values = machine.run(*program, first + done, lanes);
            for (size_t lane = 0; lane < lanes; ++lane, ++done) {
                cells[done] = values[lane].toSample();
                if (!times.empty()) times[done] = program->timebaseTimeOf(first + done);
            }
        }
        return done;
    }
};

} // namespace

// A compiled program with its caches and the lock that protects them.
class MathChannelEvaluator::Script {
  public:
    // Members are initialised in the order of their declaration. `shared` takes the program away,
    // so the members that are read from it must stay declared before it.
    Script(std::unique_ptr<MathProgram> prepared, bool isCached)
        : sampleCount(prepared->timebaseSampleCount()),
          period(prepared->timebase() ? prepared->timebase()->fixedPeriod() : 0),
          isCached(isCached),
          shared{std::move(prepared)} {
        if (isCached) reserveCaches();
    }

    const uint64_t sampleCount;
    const LogTime period; ///< 0 unless the rate is fixed
    const bool isCached;
    // Atomic because `isInUse` reads it without holding `mutex`.
    std::atomic<bool> hasFailed = false;
    // Held shared to read the cache or to run a thread's own runner. Held exclusively to run
    // `shared`, write to the caches or release them.
    quor::RwMutex mutex;

    const MathProgram& program() const { return *shared.program; }

    ProgramRunner& runnerOfThisThread() {
        const std::lock_guard lock(runnersMutex);
        // Entries of a `std::map` don't move when others are added, so the reference outlives the
        // lock on `runnersMutex`. `release` removes entries, which is why it needs the exclusive
        // lock.
        ProgramRunner& runner = runners[std::this_thread::get_id()];
        if (!runner.program) runner.program = program().clone();
        return runner;
    }

    /// Copies cached samples into the block, from `place` on. Stops at the first one that isn't cached, and
    /// returns how many were copied.
    size_t copyCached(uint64_t first, SampleBlock& block, size_t place, size_t wanted) const {
        // Sized by what is cached, so a large request with an empty cache allocates nothing.
        std::vector<SampleRecord> records(std::min(wanted, values.available(first)));
        const size_t count = values.read(first, records);
        for (size_t index = 0; index < count; ++index)
            block.cells[place + index] = {std::bit_cast<uint64_t>(records[index].payload),
                                          TaggedNumber::Tag(records[index].tag)};
        // At a fixed rate, `readHere` fills in the times instead.
        if (period == 0 && !block.times.empty())
            times.read(first, std::span(block.times).subspan(place, count));
        return count;
    }

    /// Computes some of the samples up to `end`, and caches them. Returns false if none could be computed.
    bool computeIntoCache(uint64_t first, uint64_t end) {
        if (!values.isReserved()) reserveCaches();
        // Variables depend on all earlier samples, so computing continues where the cache ends. If
        // sample 5000 is wanted and 2000 are cached, this call adds up to 1024 samples from 2000
        // on, and `readCached` repeats it until 5000 is reached.
        if (program().hasVariables()) first = values.available(0);
        std::vector<TaggedNumber> cells(std::min(end - first, samplesComputedAtOnce));
        std::vector<LogTime> cellTimes(period == 0 ? cells.size() : 0);
        std::vector<SampleRecord> records(shared.compute(first, cells, cellTimes));
        for (size_t index = 0; index < records.size(); ++index)
            records[index] = {uint8_t(cells[index].tag),
                              std::bit_cast<std::array<uint8_t, 8>>(cells[index].payload)};
        // `copyCached` decides by `values` alone what is available, so the times of these samples
        // must be cached as well.
        times.write(first, std::span(cellTimes).first(std::min(cellTimes.size(), records.size())));
        values.write(first, records);
        // Once all samples are cached, the program has nothing left to run and can drop its state.
        if (values.available(0) == sampleCount) shared.program->resetRunState();
        return !records.empty();
    }

    // Needs the exclusive lock. The program itself is kept, so samples can be computed again
    // afterwards.
    void release() {
        shared.program->resetRunState();
        shared.machine = {};
        values.clear();
        times.clear();
        runners.clear();
    }

  private:
    void reserveCaches() {
        if (period == 0) times.reserve(sampleCount);
        values.reserve(sampleCount);
    }

    ProgramRunner shared; ///< only run under the exclusive lock
    SampleCache<SampleRecord> values;
    SampleCache<LogTime> times;
    std::mutex runnersMutex;
    std::map<std::thread::id, ProgramRunner> runners;
};

MathChannelEvaluator::ScriptPtr MathChannelEvaluator::makeScript(std::unique_ptr<MathProgram> program,
                                                                 bool isCached) {
    return std::make_shared<Script>(std::move(program), isCached);
}

size_t MathChannelEvaluator::read(SampleBlock& block, uint64_t first) {
    // Counted per thread, so it starts from 0 again on the new thread. The 200th nested read is
    // the first to move.
    static thread_local int readsAround = 0;
    const quor::ValueScope scope(readsAround, readsAround + 1);
    const auto readOn = [&] { return readHere(block, first); };
    // After many nested reads, continues on a new thread: a chain of channels may be too long for one stack.
    return readsAround < mostReadsOnOneStack ? readOn() : std::async(std::launch::async, readOn).get();
}

size_t MathChannelEvaluator::readHere(SampleBlock& block, uint64_t first) {
    // This pointer keeps the script alive during the read, even if another one is installed
    // meanwhile.
    const ScriptPtr read = present();
    if (!read || !isInUse(*read) || first >= read->sampleCount) return 0;
    // Can't wrap around, since `first` is below the sample count here.
    const size_t wanted = std::min(block.size(), read->sampleCount - first);
    Guard guard(read->mutex);
    try {
        const size_t count = read->isCached ? readCached(*read, block, first, wanted, guard)
                                            : readDirectly(*read, block, first, wanted);
        if (read->period != 0) block.fillTimes(first, count, read->period);
        return count;
    } catch (const std::exception& error) {
        guard.upgrade();
        // Other readers may have run during the upgrade, and one of them may have reported a
        // failure already.
        if (!isInUse(*read)) return 0;
        // Comes before `hasFailed` is set, since the channel ignores errors of a script that is no
        // longer in use.
        failed(error, *read);
        read->hasFailed = true;
        read->release();
        return 0;
    }
}

size_t MathChannelEvaluator::readCached(Script& read, SampleBlock& block, uint64_t first, size_t count,
                                        Guard& guard) const {
    size_t done = 0;
    while (done < count) {
        if (!isInUse(read)) return 0;
        const size_t copied = read.copyCached(first + done, block, done, count - done);
        done += copied;
        if (copied != 0) continue;
        // The first miss takes the exclusive lock and looks again. Only a second miss computes
        // samples, and the next round copies them.
        if (!guard.isUpgraded())
            guard.upgrade(); // another reader may compute the samples meanwhile
        else if (!read.computeIntoCache(first + done, first + count))
            break;
    }
    return done;
}

size_t MathChannelEvaluator::readDirectly(Script& read, SampleBlock& block, uint64_t first,
                                          size_t count) const {
    // Needs just the shared lock, so several threads can compute at the same time.
    ProgramRunner& runner = read.runnerOfThisThread();
    const bool needsTimes = read.period == 0 && !block.times.empty();
    size_t done = 0;
    while (done < count) {
        if (!isInUse(read)) return 0;
        const size_t part = std::min(count - done, samplesComputedAtOnce);
        const size_t computed =
            runner.compute(first + done, std::span(block.cells).subspan(done, part),
                           needsTimes ? std::span(block.times).subspan(done, part) : std::span<LogTime>());
        done += computed;
        // Fewer samples than requested mean that the time base has ended.
        if (computed < part) break;
    }
    return done;
}

MathChannelEvaluator::ScriptPtr MathChannelEvaluator::present() const {
    const std::lock_guard lock(mutex);
    return script;
}

bool MathChannelEvaluator::isInUse(const Script& asked) const {
    // Compares identity, so a script that has been replaced counts as outdated even if its text is
    // the same.
    return !asked.hasFailed && !channel.needsCompile() && !channel.isClosing() && present().get() == &asked;
}

quor::RCPtr<LogChannel> MathChannelEvaluator::timebase() const {
    const ScriptPtr read = present();
    const MathChannelReader* const reader = read && isInUse(*read) ? read->program().timebase() : nullptr;
    // A time base that is closing isn't handed out any more.
    return reader && !reader->channel()->isClosing() ? reader->channel() : nullptr;
}

void MathChannelEvaluator::install(ScriptPtr next) {
    const std::lock_guard lock(mutex);
    script.swap(next); // the old script is destroyed after the mutex has been unlocked
}

void MathChannelEvaluator::releaseEvaluation() {
    const ScriptPtr released = present();
    if (!released) return;
    // Waits until the current readers are done, since they use the caches and runners.
    const quor::RwMutex::ExclusiveLock lock(released->mutex);
    released->release();
}

void MathChannelEvaluator::reset() {
    const ScriptPtr dropped = present();
    install(nullptr);
    // Waits for reads that still use the old script. It has been uninstalled first, so they stop
    // at their next check and no new ones begin.
    if (dropped) const quor::RwMutex::ExclusiveLock lock(dropped->mutex);
}

bool MathChannelEvaluator::callsFunction(const quor::String& name) const {
    const ScriptPtr asked = present();
    // Without a script the answer is false, here and below, so callers have to check separately
    // whether the channel needs compiling.
    return asked && asked->program().callsFunction(name);
}

bool MathChannelEvaluator::usesLapInformation() const {
    const ScriptPtr asked = present();
    return asked && asked->program().usesLaps();
}

bool MathChannelEvaluator::usesDistance() const {
    const ScriptPtr asked = present();
    return asked && asked->program().usesDistance();
}

} // namespace qtr
