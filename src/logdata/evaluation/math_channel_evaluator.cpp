#include "logdata/evaluation/math_channel_evaluator.h"

#include <algorithm>
#include <future>

#include "framework/base/value_scope.h"
#include "logdata/evaluation/math_program.h"
#include "logdata/evaluation/math_vm.h"

namespace qtr {

using quor::TaggedNumber;

namespace {

constexpr size_t samplesComputedAtOnce = 1024;
constexpr int mostReadsOnOneStack = 200;

/// A sample in nine bytes.
struct SampleRecord {
    uint8_t tag;
    std::array<uint8_t, 8> payload;
};

/// A program and the machine that runs it.
struct ProgramRunner {
    std::unique_ptr<MathProgram> program;
    MathVM machine{};

    /// Answers with how many samples the time base has there. The times may be none.
    size_t compute(uint64_t first, std::span<TaggedNumber> cells, std::span<LogTime> times) {
        size_t done = 0;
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

class MathChannelEvaluator::Script {
  public:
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

    const MathProgram& program() const { return *shared.program; }

    ProgramRunner& runnerOfThisThread() {
        const std::lock_guard lock(runnersMutex);
        ProgramRunner& runner = runners[std::this_thread::get_id()];
        if (!runner.program) runner.program = program().clone();
        return runner;
    }

    /// Into a block from one of its places on, as far as they were computed.
    size_t copyCached(uint64_t first, SampleBlock& block, size_t place, size_t wanted) const {
        std::vector<SampleRecord> records(std::min(wanted, values.available(first)));
        const size_t count = values.read(first, records);
        for (size_t index = 0; index < count; ++index)
            block.cells[place + index] = {std::bit_cast<uint64_t>(records[index].payload),
                                          TaggedNumber::Tag(records[index].tag)};
        if (period == 0 && !block.times.empty())
            times.read(first, std::span(block.times).subspan(place, count));
        return count;
    }

    /// Some of the samples that lead to the end; false when the time base has none.
    bool computeIntoCache(uint64_t first, uint64_t end) {
        if (!values.isReserved()) reserveCaches();
        if (program().hasVariables()) first = values.available(0);
        std::vector<TaggedNumber> cells(std::min(end - first, samplesComputedAtOnce));
        std::vector<LogTime> cellTimes(period == 0 ? cells.size() : 0);
        std::vector<SampleRecord> records(shared.compute(first, cells, cellTimes));
        for (size_t index = 0; index < records.size(); ++index)
            records[index] = {uint8_t(cells[index].tag),
                              std::bit_cast<std::array<uint8_t, 8>>(cells[index].payload)};
        times.write(first, std::span(cellTimes).first(std::min(cellTimes.size(), records.size())));
        values.write(first, records);
        if (values.available(0) == sampleCount) shared.program->resetRunState();
        return !records.empty();
    }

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

    ProgramRunner shared; ///< only a writer runs it
    SampleCache<SampleRecord> values;
    SampleCache<LogTime> times;
    std::mutex runnersMutex;
    std::map<std::thread::id, ProgramRunner> runners;
};

void MathChannelEvaluator::ScriptDeleter::operator()(Script* script) const {
    delete script;
}

MathChannelEvaluator::ScriptPtr MathChannelEvaluator::makeScript(std::unique_ptr<MathProgram> program,
                                                                 bool isCached) {
    return ScriptPtr(new Script(std::move(program), isCached));
}

size_t MathChannelEvaluator::read(SampleBlock& block, uint64_t first) {
    static thread_local int readsAround = 0;
    const quor::ValueScope scope(readsAround, readsAround + 1);
    const auto readOn = [&] { return readHere(block, first); };
    // A chain of channels may be longer than one stack allows.
    return readsAround < mostReadsOnOneStack ? readOn() : std::async(std::launch::async, readOn).get();
}

size_t MathChannelEvaluator::readHere(SampleBlock& block, uint64_t first) {
    Guard guard(mutex);
    if (!isUsable() || first >= script->sampleCount) return 0;
    const int generationAtStart = generation;
    const size_t wanted = std::min(block.size(), script->sampleCount - first);
    const LogTime period = script->period;
    try {
        const size_t count =
            script->isCached ? readCached(block, first, wanted, guard) : readDirectly(block, first, wanted);
        if (period != 0) block.fillTimes(first, count, period);
        return count;
    } catch (const std::exception& error) {
        guard.upgrade();
        if (generation != generationAtStart) return 0;
        hasFailed = true;
        script->release();
        failed(error);
        return 0;
    }
}

bool MathChannelEvaluator::upgrade(Guard& guard) {
    const int before = generation;
    guard.upgrade();
    return generation == before;
}

size_t MathChannelEvaluator::readCached(SampleBlock& block, uint64_t first, size_t count, Guard& guard) {
    size_t done = 0;
    while (done < count) {
        const size_t copied = script->copyCached(first + done, block, done, count - done);
        done += copied;
        if (copied != 0) continue;
        if (!guard.isUpgraded()) {
            if (!upgrade(guard)) return 0;
            continue; // another reader may have computed them meanwhile
        }
        if (!isUsable()) return 0;
        if (!script->computeIntoCache(first + done, first + count)) break;
    }
    return done;
}

size_t MathChannelEvaluator::readDirectly(SampleBlock& block, uint64_t first, size_t count) {
    ProgramRunner& runner = script->runnerOfThisThread();
    const bool needsTimes = script->period == 0 && !block.times.empty();
    size_t done = 0;
    while (done < count) {
        if (!isUsable()) return 0;
        const size_t part = std::min(count - done, samplesComputedAtOnce);
        const size_t computed =
            runner.compute(first + done, std::span(block.cells).subspan(done, part),
                           needsTimes ? std::span(block.times).subspan(done, part) : std::span<LogTime>());
        done += computed;
        if (computed < part) break;
    }
    return done;
}

quor::RCPtr<LogChannel> MathChannelEvaluator::timebase() const {
    const quor::RwMutex::SharedLock lock(mutex);
    const MathChannelReader* const reader = isUsable() ? script->program().timebase() : nullptr;
    return reader && !reader->channel()->isClosing() ? reader->channel() : nullptr;
}

bool MathChannelEvaluator::install(ScriptPtr next, const std::function<bool()>& isWanted) {
    const quor::RwMutex::ExclusiveLock lock(mutex);
    if (!isWanted()) return false;
    ++generation;
    hasFailed = false;
    script.swap(next);
    return true;
}

void MathChannelEvaluator::releaseEvaluation() {
    const quor::RwMutex::ExclusiveLock lock(mutex);
    if (script) script->release();
}

void MathChannelEvaluator::reset() {
    install(nullptr, [] { return true; });
}

bool MathChannelEvaluator::callsFunction(const quor::String& name) const {
    const quor::RwMutex::SharedLock lock(mutex);
    return script && script->program().callsFunction(name);
}

bool MathChannelEvaluator::usesLapInformation() const {
    const quor::RwMutex::SharedLock lock(mutex);
    return script && script->program().usesLaps();
}

bool MathChannelEvaluator::usesDistance() const {
    const quor::RwMutex::SharedLock lock(mutex);
    return script && script->program().usesDistance();
}

} // namespace qtr
