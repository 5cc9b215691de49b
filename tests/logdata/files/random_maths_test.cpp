/*
 * Lets a second thread compile and compute random maths channels while the test keeps replacing
 * their definitions, and then compares the settled values with those of a simple evaluation. The
 * test's thread hands lists to WorkingLog and reads channels in between; the log's thread takes
 * the lists, chooses the distance channel and starts the channels. Once awaitRest() has returned,
 * PlainEvaluation reads the log's channels from the test's thread and computes them one at a time,
 * sources first. A failure names the channel, its script and the seed of its set.
 */
#include <gmock/gmock.h>

#include "logdata/files/distance_channel.h"
#include "logdata/script_test.h"

// Tests random maths channels that read one another, and change while they are computed.

namespace qtr {

namespace {

using Channel = quor::RCPtr<LogChannel>;
using Definitions = std::vector<std::shared_ptr<LogChannelInfo>>;

/// Does the work of a log's thread: updates the lists of maths channels, and compiles channels when that is
/// needed.
class WorkingLog : public MemoryLog {
  public:
    explicit WorkingLog(const DistanceSettings& distance) : distance(distance) {
        source->setSuspended(false);
        source->findsLimits = true;
        host.onChannelsChanged = [this] { demand([this] { hasNews = true; }); };
    }
    // The thread ends first, so that it can't start channels again while they are withdrawn from
    // the scheduler. start() must have been called, because joining a thread that never ran
    // throws.
    ~WorkingLog() {
        demand([this] { isEnding = true; });
        thread.join();
        for (const Channel& channel : source->channels())
            LimitsScheduler::instance().withdrawAndWait(*channel);
    }

    void start() {
        thread = std::thread([this] { run(); });
    }
    void setMathChannels(size_t list, Definitions definitions) {
        demand([&] { given.emplace_back(list, std::move(definitions)); });
    }
    // The scheduler's work can bring news to the thread, and the thread's work can fill the
    // scheduler, so neither being idle is enough on its own. The last look at the scheduler
    // happens while the mutex is held and the thread has nothing to do, so no new pass can begin
    // in between. If anything is pending after all, both waits are repeated.
    void awaitRest() {
        for (bool isAtRest = false; !isAtRest;) {
            LimitsScheduler::instance().waitUntilIdle();
            std::unique_lock lock(mutex);
            // isWorking alone wouldn't do: after a demand it stays false until the thread wakes
            // up, and only hasNews or given show that a pass is due.
            changed.wait(lock, [this] { return !isWorking && !hasNews && given.empty(); });
            isAtRest = !LimitsScheduler::instance().isAnyPending([](const LogChannel&) { return true; });
        }
    }

  private:
    // Changing the state under the mutex keeps a waiting thread from missing the change between
    // its check and its sleep. Both run() and awaitRest() wait on the same condition variable,
    // hence notify_all().
    template <class Change>
    void demand(Change change) {
        const std::lock_guard lock(mutex);
        change();
        changed.notify_all();
    }
    void run() {
        for (std::unique_lock lock(mutex);;) {
            changed.wait(lock, [this] { return hasNews || isEnding || !given.empty(); });
            // Comes before the lists are taken, so lists that are still waiting at the end are
            // dropped.
            if (isEnding) return;
            isWorking = true;
            // Cleared before the work rather than after it, so that news which arrives during a
            // pass leads to another one.
            hasNews = false;
            const auto lists = std::exchange(given, {});
            // The work runs without the lock, so that the test can hand over more lists meanwhile.
            // Besides, onChannelsChanged takes this mutex, which isn't recursive, and would block
            // for good if it were called from here with the lock held.
            lock.unlock();
            for (const auto& [list, definitions] : lists) source->updateMathChannels(list, definitions);
            source->selectDistanceChannel(distance);
            source->startChannels();
            lock.lock();
            isWorking = false;
            changed.notify_all();
        }
    }

    const DistanceSettings distance;
    std::mutex mutex;
    std::condition_variable changed;
    std::vector<std::pair<size_t, Definitions>> given;
    // hasNews starts as true, so the first pass happens even if no list was given.
    bool hasNews = true, isWorking = false, isEnding = false;
    std::thread thread;
};

/// Computes each channel once, from recorded copies of the channels that it reads.
class PlainEvaluation {
  public:
    explicit PlainEvaluation(const LogDataSource& log) : log(log) {}

    const std::vector<double>& valuesOf(const Channel& channel) { return resultOf(channel).values; }

  private:
    // A default result isn't sound and has neither samples nor info. It stands for channels that
    // read themselves, lack a source or don't compile.
    struct Result {
        bool isSound = false;
        std::vector<double> values{};
        std::vector<LogTime> times{};
        LogChannelInfoPtr info{};
    };

    /// Returns the channels that the script names, and then the distance channel if it needs that.
    std::vector<Channel> sourcesOf(const Channel& channel) const {
        if (!channel->isCalculated()) return {};
        MathProgram program(CountingHost::wholeLanguage(), channel->info()->script);
        program.parse();
        std::vector<Channel> sources;
        // Null entries are kept for names without a channel: evaluate() gives up on them, while
        // isMadeOfItself() skips them.
        for (const quor::String& name : program.namesOfChannels(nullptr))
            sources.push_back(log.findChannel(name));
        if (program.usesDistance()) sources.push_back(log.distanceChannel());
        return sources;
    }
    // Follows the sources of sources until it meets the channel again. The set of reached channels
    // ends the search in loops that the channel isn't part of: if A reads B and B reads itself, B
    // is made of itself but A isn't.
    bool isMadeOfItself(const Channel& channel) const {
        std::set<Channel> reached;
        for (std::vector<Channel> next = sourcesOf(channel); !next.empty();) {
            const Channel source = next.back();
            next.pop_back();
            if (source == channel) return true;
            if (!source || !reached.insert(source).second) continue;
            for (const Channel& further : sourcesOf(source)) next.push_back(further);
        }
        return false;
    }

    // evaluate() calls this again for the sources, which adds entries while found is in use. That
    // works because a std::map leaves its other entries in place when it grows.
    const Result& resultOf(const Channel& channel) {
        const auto [found, isNew] = results.try_emplace(channel);
        if (isNew && !isMadeOfItself(channel)) found->second = evaluate(channel);
        return found->second;
    }
    Result evaluate(const Channel& channel) {
        if (!channel->isCalculated()) return samplesOf(channel);
        MemoryLog plain;
        const Channel distance = log.distanceChannel();
        for (const Channel& read : sourcesOf(channel)) {
            if (!read || (read != distance && !resultOf(read).isSound)) return {};
            // A channel can come up twice, as in 'Speed' + 'Speed', or when the script names the
            // distance channel and also calls metres_abs(). It is recorded once.
            if (!plain.source->findChannel(read->name())) provide(plain, *read, resultOf(read));
            if (read == distance) plain.source->setDistance(plain.source->findChannel(read->name()));
        }
        plain.source->duration = log.length(); // channels with irregular samples end there
        const auto computed = plain.maths("Computed", channel->info()->script);
        return computed->compile().ok ? samplesOf(computed) : Result();
    }

    static Result samplesOf(const Channel& channel) {
        Result result{.info = channel->info()};
        MathChannelReader reader(channel, MathChannelReader::Leading::Omitted);
        // A constant reader is read once and never advanced, so a constant gives a single sample.
        for (bool hasSample = reader.seek(0); hasSample;
             hasSample = !reader.isConstant() && reader.advance(1)) {
            result.values.push_back(realOfSample(reader.valueAtCursor()));
            result.times.push_back(reader.timeAtCursor());
        }
        result.isSound = channel->isSound();
        return result;
    }

    /// Provides a result as a recorded channel.
    static void provide(MemoryLog& plain, const LogChannel& original, const Result& result) {
        // A result without info, such as that of a distance channel that couldn't be evaluated, is
        // recorded with an undefined rate and no samples.
        const LogRate rate = result.info ? result.info->rate() : LogRate::undefined();
        plain.record(original.name(),
                     {.values = result.values,
                      .times = rate.isFixed() ? std::vector<LogTime>() : result.times,
                      .period = periodNs(rate)},
                     [&](LogChannelInfo& info) {
                         info.interpolation = original.info()->interpolation;
                         info.sourceUnits = original.info()->sourceUnits;
                         info.ownRate = rate;
                     });
    }

    const LogDataSource& log;
    std::map<Channel, Result> results;
};

// names must be filled before the first name, script or definition is drawn, because below()
// divides by its limit, which mustn't be zero.
class RandomMaths {
  public:
    explicit RandomMaths(unsigned seed) : random(seed) {}

    size_t below(size_t limit) { return random() % limit; }
    quor::String name() { return quor::String("'%0'").arg(names[below(names.size())]); }
    quor::String script() {
        static const char* const forms[] = {"%0 + %1",           "%0 * 0.5 - %1",         "integrate(%0)",
                                            "integrate_sum(%0)", "prev(%0) + %1",         "filter_lp(%0, 1)",
                                            "delta(%0)",         "if(%0 > 3, %1, %0)",    "%0 - 1",
                                            "metres_abs() + %0", "$held = %0; $held + 1", "7"};
        return quor::String(forms[below(std::size(forms))]).arg(name()).arg(name());
    }
    std::shared_ptr<LogChannelInfo> definition() {
        const auto info = std::make_shared<LogChannelInfo>();
        // Names are drawn with repetition, so definitions can share a name with one another or
        // with a recorded channel.
        info->name = names[below(names.size())];
        info->script = script();
        return info;
    }
    /// Adds, removes and renames channels, and changes scripts.
    void change(Definitions& definitions, size_t most) {
        for (auto& known : definitions) {
            if (below(4) != 0) continue;
            // A new object replaces the old one, which the log's thread may still be reading
            // through its shared pointer. The guid is kept, so the channel counts as changed
            // rather than as removed and added.
            const auto next = definition();
            next->guid = known->guid;
            known = next;
        }
        if (definitions.size() < most) definitions.push_back(definition());
        // The list can't be empty here as long as most is at least 1, since the line before has
        // then filled an empty list.
        if (below(3) == 0) definitions.erase(definitions.begin() + int(below(definitions.size())));
    }

    std::vector<quor::String> names;

  private:
    std::mt19937 random;
};

void checkSet(unsigned seed) {
    RandomMaths random(seed);
    const size_t count = 2 + random.below(49);
    // Nothing is recorded as "Off", so scripts that name it lack a source unless a definition
    // happens to take that name.
    random.names = {"Speed", "Torque", "Late", "Rare", "Off"};
    for (size_t number = 0; number < count; ++number)
        random.names.push_back(quor::String("Channel %0").arg(number));

    WorkingLog log({.speedNames = {"Speed"}});
    const auto wave = [&](size_t size) {
        return valuesBy(size, [step = double(1 + random.below(9))](double index) {
            return std::round(8 * std::sin(index / step));
        });
    };
    log.fixed("Speed", millisecond, wave(300));
    log.fixed("Torque", 2 * millisecond, wave(150));
    log.timed("Late", {7 * millisecond, 90 * millisecond, 91 * millisecond}, {1, 2, 3});
    log.fixed("Rare", 50 * millisecond, wave(6));
    log.start();
    std::array<Definitions, 3> lists;
    for (int round = 0; round < 6; ++round) {
        for (size_t list = 0; list < lists.size(); ++list) {
            while (lists[list].size() < count / 3) lists[list].push_back(random.definition());
            random.change(lists[list], count / 3 + 1);
            log.setMathChannels(list, lists[list]);
        }
        if (round % 2 != 0) std::this_thread::yield();
        for (const Channel& channel : log.source->channels()) // as a chart does
            if (random.below(4) == 0) valuesOf(channel);
    }
    // Needed before the comparison, since PlainEvaluation reads the scripts and the distance
    // channel of the log itself, which mustn't change meanwhile.
    log.awaitRest();

    PlainEvaluation plain(*log.source);
    for (const Channel& channel : log.source->channels()) {
        ASSERT_FALSE(channel->needsCompile()) << channel->name() << " in set " << seed;
        EXPECT_THAT(valuesOf(channel), areNear(plain.valuesOf(channel)))
            << channel->name() << " = " << channel->info()->script << " in set " << seed;
    }
}

} // namespace

TEST(RandomMathsChannels, SettleOnWhatAPlainEvaluationGives) {
    const auto seed = unsigned(testing::UnitTest::GetInstance()->random_seed());
    // Seeds of neighbouring runs don't overlap: seed 3 covers 3000 to 3039. The loop stops after
    // the first set that fails.
    for (unsigned set = 0; set < 40 && !testing::Test::HasFailure(); ++set) checkSet(1000 * seed + set);
}

} // namespace qtr
