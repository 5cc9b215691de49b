/*
 * Keeps a channel that is computed by a script in step with its settings and surroundings. A
 * change of the script, layers, context, laps or channels ends in `invalidate`, after which the
 * channel has to be compiled. A Compilation copies what it needs under the channel's lock, works
 * without the lock, and publishes its result only if no newer change has overtaken it. Samples
 * come from the evaluator, which holds the published script and reports errors back to the
 * channel. The evaluator must be entered without the channel's lock.
 */
#include "logdata/evaluation/math_channel.h"

#include "logdata/channels/adjustment_script.h"
#include "logdata/channels/channel_compilation.h"
#include "logdata/channels/fixed_rate_samples.h"
#include "logdata/channels/i_log_data_source.h"
#include "logdata/channels/log_data_source_host.h"
#include "logdata/evaluation/math_program.h"
#include "maths/math_errors.h"

namespace qtr {

namespace {

LogChannelInfoPtr computedInfoOf(const LogChannelInfo& definition) {
    // Works on a copy, so the caller's definition stays as it is. The rate is undefined until a
    // compilation has found the time base.
    const std::shared_ptr<LogChannelInfo> info = definition.copyForChange();
    info->hasOwnData = true;
    info->setDoubleLayout();
    info->ensureSensor();
    info->ownRate = LogRate::undefined();
    buildAdjustmentScript(*info);
    return info;
}

// Used to keep quiet when compiling fails again in the same way.
bool isSameStatus(const MathParseResult& left, const MathParseResult& right) {
    return left.ok == right.ok && left.error.offset == right.error.offset &&
           left.error.length == right.error.length && left.message == right.message;
}

quor::String messageOfFailure(const std::exception& error) {
    const auto* const own = dynamic_cast<const quor::Exception*>(&error);
    return own ? own->message() : quor::String(error.what());
}

/// The changes that were made when a definition was copied.
struct DefinitionChanges {
    // `samples` calls for compiling again, `range` for telling listeners about new limits, and
    // `anything` for storing the new info at all.
    bool samples = false, range = false, anything = false;
};

DefinitionChanges mergeDefinition(const LogChannelInfo& from, LogChannelInfo& to, bool isCompiled) {
    DefinitionChanges changes;
    const auto take = [&](auto... members) {
        // Compares before it copies. The comparison may stop at the first difference, but the
        // assignment below it covers all of the members.
        const bool differs = ((to.*members != from.*members) || ...);
        ((to.*members = from.*members), ...);
        changes.anything |= differs;
        return differs;
    };
    using Info = LogChannelFields;
    // Compared again at the end, so that a new script is noticed whichever of the steps below has
    // changed it.
    const quor::String oldScript = to.script;
    changes.anything = copyAdjustmentSettings(from, to);
    // A definition that is an adjustment doesn't replace the script here.
    if (!from.isAdjustment) take(&Info::script, &Info::isAdjustment);
    changes.samples =
        take(&Info::name, &Info::isResampled, &Info::resampleMs, &Info::cacheTime) || to.script != oldScript;
    take(&Info::isEnabled);
    // `take` has to stand to the left of `&&`, here and below. Otherwise, the members wouldn't be
    // copied when the condition on the right is false.
    changes.range |= take(&Info::sourceUnits, &Info::displayUnits, &Info::originalUnits, &Info::unitGain,
                          &Info::unitOffset) &&
                     isCompiled;
    changes.range |= take(&Info::autoRange) && to.autoRange;
    // A new minimum is copied even while the range is automatic, but it doesn't count as a change
    // of the range then.
    changes.range |= take(&Info::minimum, &Info::maximum) && !to.autoRange;
    if (take(&Info::format)) to.updateFormatter();
    return changes;
}

} // namespace

// One attempt to compile the channel, in two steps. The constructor parses a snapshot of the
// settings and finds the sources. `finish` prepares the program and hands it to the channel. An
// error in either step ends up in `status`, which is published like a success.
class MathChannel::Compilation final : public ChannelCompilation {
  public:
    /// Reads the script, and finds the channels that it names.
    explicit Compilation(MathChannel& channel);
    void finish(int changes, bool isMadeOfItself) override;

  private:
    void findChannels();
    void build(bool isMadeOfItself);
    /// Stores the result in the channel. Returns false if the channel has changed since the compilation
    /// began.
    bool publish(int changes);
    /// Runs a step. If it throws, `status` gets the error.
    void attempt(const std::function<void()>& step);

    MathChannel& channel;
    LogChannelInfoPtr settings;
    std::shared_ptr<const MathInfo> context;
    MathLayers layers;
    // `statusBefore` is the channel's status when the attempt began, for comparison with the
    // outcome.
    MathParseResult statusBefore, status;
    std::vector<NamedChannel> names;
    // Just compared with the log's current channel later, as are the pointers in `names`. Neither
    // keeps a channel alive.
    const LogChannel* finestChannel = nullptr;
    std::unique_ptr<MathProgram> program;
    MathChannelEvaluator::ScriptPtr script;
    // The rate that remains if the script has no time base.
    LogRate rate{LogRateKind::Constant};
    uint64_t sampleCount = 0;
    bool usesLayers = false, isCached = true, hadPeaks = false;
};

MathChannel::MathChannel(const LogChannelInfo& definition, ILogDataSource* source)
    : LogChannel(computedInfoOf(definition), source),
      evaluator(*this, std::bind_front(&MathChannel::setEvaluationError, this)) {
    // A new channel has no compiled script yet, so it starts out of date.
    links.beginOutOfDate();
}

MathChannel::~MathChannel() = default;

MathChannelEvaluator& MathChannel::evaluatorInOrder() {
    // A failing read holds the script's lock when it takes the channel's lock in
    // `setEvaluationError`. Entering the evaluator with the channel's lock held would reverse that
    // order and could deadlock.
    requireUnlocked();
    return evaluator;
}

void MathChannel::setScript(const quor::String& text) {
    const Lock lock(*this);
    // Setting the same text again doesn't cost a compilation.
    if (text == script()) return;
    changeInfo([&](LogChannelInfo& copy) { copy.script = text; });
    invalidate();
}

bool MathChannel::updateDefinition(const LogChannelInfo& definition) {
    DefinitionChanges changes;
    {
        const Lock lock(*this);
        const std::shared_ptr<LogChannelInfo> copy = info()->copyForChange();
        // New units affect the range only if the channel is compiled, since otherwise it has no
        // samples.
        changes = mergeDefinition(definition, *copy, !needsCompile());
        if (!changes.anything) return false;
        setInfo(copy);
        if (changes.samples) invalidate();
    }
    // Listeners are called after the lock has been released, so they can use the channel.
    notifyChanged();
    queueLimits();
    if (changes.range && !definition.autoRange) notifyLimitsChanged();
    return true;
}

std::unique_ptr<ChannelCompilation> MathChannel::beginCompilation() {
    return std::make_unique<Compilation>(*this);
}

MathChannel::Compilation::Compilation(MathChannel& channel) : channel(channel) {
    {
        const Lock lock(channel);
        // Limits of an up-to-date channel aren't withdrawn, as `finish` wouldn't queue them again.
        if (channel.needsCompile()) channel.withdrawLimits();
        settings = channel.info();
        context = channel.context;
        layers = channel.layers;
        statusBefore = channel.state.status;
    }
    // Runs without the lock, since it parses the script and searches other channels.
    attempt([this] { findChannels(); });
}

void MathChannel::Compilation::attempt(const std::function<void()>& step) {
    try {
        step();
    } catch (const std::exception& error) {
        // Clears `ok`, so that `finish` skips the build and publishes the error.
        status = {false, {-1, 0}, messageOfFailure(error)};
    }
}

void MathChannel::Compilation::findChannels() {
    if (!settings->allowsMaths) throw quor::Exception(quor::translate("Maths is not allowed on this file"));
    // The channel fails for now. `takeContext` invalidates it once a context arrives.
    if (!context) throw MathVMWaitingForContextException();
    program = std::make_unique<MathProgram>(context, settings->script);
    status = program->parse();
    if (!status.ok) return;
    ILogDataSource* const log = channel.dataSource();
    // A script that doesn't refer to layers gets a single one for its own log, whatever layers
    // have been set.
    if (!program->usesLayers()) layers = {.layers = {makeLayer(log)}};
    sources = program->findChannels(layers, &channel);
    if (!log) return;
    // Names without a channel are kept with a null pointer, so that `followList` notices when such
    // a channel appears.
    for (const quor::String& name : program->namesOfChannels(&channel))
        names.push_back({name, log->findChannel(name).get()});
    if (program->mayNeedTimebase()) finestChannel = log->finestChannel().get();
}

void MathChannel::Compilation::build(bool isMadeOfItself) {
    // A channel that reads itself, directly or through others, can't have samples, so this becomes
    // its compile error.
    if (isMadeOfItself) throwRecursiveReference(settings->name);
    status.ok = program->prepare(layers, &channel);
    if (!status.ok) return;
    if (MathChannelReader* const timebase = program->timebase()) rate = timebase->rate();
    sampleCount = program->timebaseSampleCount();
    usesLayers = program->usesLayers();
    // A chain of channels without a cache would be too slow. Variables depend on all earlier samples.
    isCached = settings->isAlwaysCached || program->needsCache() || program->hasVariables() ||
               !program->timebase() ||
               std::ranges::any_of(sources, &LogChannel::isComputedByReaders, &quor::RCPtr<LogChannel>::get);
    // The program is moved away here, so everything that is needed from it has to be read before.
    script = MathChannelEvaluator::makeScript(std::move(program), isCached);
}

void MathChannel::Compilation::finish(int changes, bool isMadeOfItself) {
    if (status.ok) attempt([&] { build(isMadeOfItself); });
    // A result that has been overtaken is dropped without notifying anyone.
    if (!publish(changes)) return;
    if (status.ok) channel.queueLimits();
    if (hadPeaks) channel.notifyPeakDataChanged();
    if (status.ok || !isSameStatus(status, statusBefore)) channel.notifyCompiled();
}

bool MathChannel::Compilation::publish(int changes) {
    const Lock lock(channel);
    // The settings may have changed while the program was built without the lock.
    if (!channel.links.awaits(changes)) return false;
    // Starts from a clean state with just the new status, so messages from an earlier evaluation
    // disappear.
    const MathsState stateBefore = std::exchange(channel.state, {.status = status});
    channel.names = std::move(names);
    channel.finestChannel = finestChannel;
    channel.isCached = isCached;
    channel.changeInfo([&](LogChannelInfo& copy) {
        copy.sampleCount = status.ok ? sampleCount : 0;
        copy.dataRange = {}; // the old range belongs to other samples
        if (!status.ok) return;
        copy.ownRate = rate;
        copy.usesLayers = usesLayers;
    });
    // Has to be asked before the peaks are cleared. `finish` notifies later, without the lock.
    hadPeaks = channel.peakData()->samplesPerRecord != 0;
    channel.clearPeakData();
    // After a failure this is null, which makes the evaluator return no samples.
    channel.evaluator.install(std::move(script));
    // This comes last: once the channel is up to date, other channels rely on its info.
    if (channel.links.settle(changes)) return true;
    // The result doesn't count after all, so the earlier status returns.
    channel.state = stateBefore;
    return false;
}

void MathChannel::followList() {
    const ILogDataSource* const log = dataSource();
    // A channel that is out of date looks up its names when it is compiled anyway.
    if (!log || needsCompile()) return;
    bool isOther = false;
    {
        const Lock lock(*this);
        isOther = finestChannel && log->finestChannel() != finestChannel;
        // Comparing pointers finds channels that were added, removed or replaced under the same
        // name.
        for (const NamedChannel& named : names) isOther |= log->findChannel(named.name) != named.found;
    }
    if (isOther) invalidate();
}

LogChannel::MathsState MathChannel::mathsState() const {
    const Lock lock(*this);
    return state;
}

void MathChannel::setEvaluationError(const std::exception& error,
                                     const MathChannelEvaluator::Script& script) {
    {
        const Lock lock(*this);
        // The script may have been replaced while it was running. Its error must not overwrite the
        // status of the new one.
        if (!evaluator.isInUse(script)) return;
        state = {messageOfFailure(error), error.what(), {.ok = false}};
    }
    links.invalidateReaders(); // they may have read samples before the failure
}

std::optional<uint64_t> MathChannel::findSample(LogTime time) {
    // At a fixed rate, times follow from the info alone. Otherwise they are those of the time
    // base, and there are none while no script is in use.
    if (const LogChannelInfoPtr own = info(); own->isFixedRate()) return FixedRateSamples(*own).find(time);
    const quor::RCPtr<LogChannel> timebase = evaluatorInOrder().timebase();
    return timebase ? timebase->findSample(time) : std::nullopt;
}

LogTime MathChannel::sampleTime(uint64_t index) {
    if (const LogChannelInfoPtr own = info(); own->isFixedRate()) return FixedRateSamples(*own).timeOf(index);
    const quor::RCPtr<LogChannel> timebase = evaluatorInOrder().timebase();
    return timebase ? timebase->sampleTime(index) : 0;
}

LogTime MathChannel::endTime() {
    // The end is the time that one more sample after the last would have.
    if (const LogChannelInfoPtr own = info(); own->isFixedRate())
        return FixedRateSamples(*own).timeOf(own->sampleCount);
    const quor::RCPtr<LogChannel> timebase = evaluatorInOrder().timebase();
    return timebase ? timebase->endTime() : 0;
}

void MathChannel::refreshMathsContext() {
    if (const ILogDataSource* const log = dataSource()) takeContext(log->mathInfo(), true);
}

void MathChannel::takeContext(std::shared_ptr<const MathInfo> next, bool firstOneCounts) {
    const Lock lock(*this);
    // The new context is stored in any case, but it leads to a compilation only if the channel
    // waits for one, or if this is the first and the caller wants that to count.
    const bool isFirst = !std::exchange(context, std::move(next));
    if (!waitsForContext && !(isFirst && firstOneCounts)) return;
    // A null context keeps the channel waiting for the next one.
    waitsForContext = !context;
    invalidate();
}

void MathChannel::setLayers(const MathLayers& next) {
    const Lock lock(*this);
    if (layers == next) return;
    layers = next;
    invalidate();
}

void MathChannel::resetEvaluation() {
    // Comes before the lock, since it waits for reads that may need the channel's lock to finish.
    evaluatorInOrder().reset();
    // The old layers are destroyed after the lock is released, since this may delete a data source.
    MathLayers dropped;
    const Lock lock(*this);
    std::swap(layers, dropped);
}

void MathChannel::invalidate() {
    // Pending limits belong to the old samples. `finish` queues new ones after a success.
    withdrawLimits();
    links.invalidate();
}

bool MathChannel::onChannelNameChanged(const quor::String& functionName) {
    // Asked before the lock is taken, as the evaluator requires.
    const bool isCalled = evaluatorInOrder().callsFunction(functionName);
    const Lock lock(*this);
    // A working script that doesn't call this function isn't affected. One that failed might
    // succeed with the new name.
    if (!needsCompile() && state.status.ok && !isCalled) return false;
    // Makes the next context count even if it isn't the first, so the channel is compiled again
    // with it.
    waitsForContext = true;
    invalidate();
    return true;
}

bool MathChannel::onLapsChanged() {
    // A channel that is out of date is invalidated as well, since its installed script can't tell
    // what the next one will use.
    if (!needsCompile() && !evaluatorInOrder().usesLapInformation()) return false;
    invalidate();
    return true;
}

bool MathChannel::onDistanceChanged() {
    // The script may have failed because there was no distance channel.
    if (!needsCompile() && !evaluatorInOrder().usesDistance() && isSound()) return false;
    invalidate();
    return true;
}

} // namespace qtr
