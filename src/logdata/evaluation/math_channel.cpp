#include "logdata/evaluation/math_channel.h"

#include "logdata/channels/adjustment_script.h"
#include "logdata/channels/fixed_rate_samples.h"
#include "logdata/channels/i_log_data_source.h"
#include "logdata/channels/log_data_source_host.h"
#include "logdata/evaluation/math_program.h"
#include "maths/math_errors.h"

namespace qtr {

namespace {

LogChannelInfoPtr computedInfoOf(const LogChannelInfo& definition) {
    const std::shared_ptr<LogChannelInfo> info = definition.copyForChange();
    info->hasOwnData = true;
    info->setDoubleLayout();
    info->ensureSensor();
    info->ownRate = LogRate::undefined();
    buildAdjustmentScript(*info);
    return info;
}

bool isSameStatus(const MathParseResult& left, const MathParseResult& right) {
    return left.ok == right.ok && left.error.offset == right.error.offset &&
           left.error.length == right.error.length && left.message == right.message;
}

quor::String messageOfFailure(const std::exception& error) {
    const auto* const own = dynamic_cast<const quor::Exception*>(&error);
    return own ? own->message() : quor::String(error.what());
}

/// What taking over a definition has changed.
struct DefinitionChanges {
    bool samples = false, range = false, anything = false;
};

DefinitionChanges mergeDefinition(const LogChannelInfo& from, LogChannelInfo& to, bool isCompiled) {
    DefinitionChanges changes;
    const auto take = [&](auto... members) {
        const bool differs = ((to.*members != from.*members) || ...);
        ((to.*members = from.*members), ...);
        changes.anything |= differs;
        return differs;
    };
    using Info = LogChannelFields;
    const quor::String oldScript = to.script;
    changes.anything = copyAdjustmentSettings(from, to);
    if (!from.isAdjustment) take(&Info::script, &Info::isAdjustment);
    changes.samples =
        take(&Info::name, &Info::isResampled, &Info::resampleMs, &Info::cacheTime) || to.script != oldScript;
    take(&Info::isEnabled);
    changes.range |= take(&Info::sourceUnits, &Info::displayUnits, &Info::originalUnits, &Info::unitGain,
                          &Info::unitOffset) &&
                     isCompiled;
    changes.range |= take(&Info::autoRange) && to.autoRange;
    changes.range |= take(&Info::minimum, &Info::maximum) && !to.autoRange;
    if (take(&Info::format)) to.updateFormatter();
    return changes;
}

} // namespace

/// One attempt, for one generation of the settings.
struct MathChannel::Compilation {
    int generation;
    LogChannelInfoPtr settings;
    std::shared_ptr<const MathInfo> context;
    MathLayers layers;
    bool isWithinItself;

    MathParseResult status{};
    std::set<quor::String> names{};
    MathChannelEvaluator::ScriptPtr script{};
    LogRate rate{LogRateKind::Constant};
    uint64_t sampleCount = 0;
    bool usesLayers = false, areDependenciesReady = true;
    std::vector<quor::RCPtr<LogChannel>> dependencies{};
};

MathChannel::MathChannel(const LogChannelInfo& definition, ILogDataSource* source)
    : LogChannel(computedInfoOf(definition), source),
      evaluator(*this, [this](const std::exception& error) { setEvaluationError(error); }) {}

MathChannel::~MathChannel() = default;

MathChannelEvaluator& MathChannel::evaluatorInOrder() {
    requireUnlocked();
    return evaluator;
}

void MathChannel::setScript(const quor::String& text) {
    const Lock lock(*this);
    if (text == script()) return;
    changeInfo([&](LogChannelInfo& copy) { copy.script = text; });
    invalidate();
}

bool MathChannel::updateDefinition(const LogChannelInfo& definition) {
    DefinitionChanges changes;
    {
        const Lock lock(*this);
        const std::shared_ptr<LogChannelInfo> copy = info()->copyForChange();
        changes = mergeDefinition(definition, *copy, !needsCompile());
        if (!changes.anything) return false;
        setInfo(copy);
        if (changes.samples) invalidate();
    }
    notifyChanged();
    queueLimits();
    if (changes.range && !definition.autoRange) notifyLimitsChanged();
    return true;
}

MathParseResult MathChannel::compile() {
    const MathParseResult before = mathsState().status;
    bool hasTried = false, hasSucceeded = false;
    for (std::unique_ptr<Compilation> attempt = beginCompilation(); attempt; attempt = beginCompilation()) {
        build(*attempt);
        const bool isInstalled = evaluatorInOrder().install(
            std::move(attempt->script), std::move(attempt->names), [&] { return publish(*attempt); });
        hasTried = true;
        hasSucceeded |= isInstalled && attempt->status.ok;
        if (!attempt->areDependenciesReady) notifyHostChannelsChanged();
    }
    const MathParseResult status = mathsState().status;
    if (hasSucceeded) queueLimits();
    if (hasSucceeded || (hasTried && !isSameStatus(status, before))) notifyChanged();
    return status;
}

std::unique_ptr<MathChannel::Compilation> MathChannel::beginCompilation() {
    const Lock lock(*this);
    if (compiled == requested) return nullptr;
    const bool isWithinItself =
        std::exchange(compilingThreads[std::this_thread::get_id()], requested) == requested;
    withdrawLimits();
    return std::make_unique<Compilation>(requested, info(), context, layers, isWithinItself);
}

void MathChannel::build(Compilation& attempt) {
    const LogChannelInfo& settings = *attempt.settings;
    auto program = std::make_unique<MathProgram>(attempt.context, settings.script);
    try {
        if (attempt.isWithinItself) throwRecursiveReference(settings.name);
        if (!settings.allowsMaths)
            throw quor::Exception(quor::translate("Maths is not allowed on this file"));
        if (!attempt.context) throw MathVMWaitingForContextException();
        attempt.status = program->parse();
        if (!attempt.status.ok) return;
        if (!program->usesLayers()) attempt.layers = {.layers = {makeLayer(dataSource())}};
        attempt.status.ok = program->prepare(attempt.layers, this);
        attempt.names = program->usedChannelNames();
        if (!attempt.status.ok) return;

        if (MathChannelReader* const timebase = program->timebase()) attempt.rate = timebase->rate();
        attempt.sampleCount = program->timebaseSampleCount();
        attempt.usesLayers = program->usesLayers();
        attempt.dependencies = program->collectChannels();
        attempt.areDependenciesReady = program->isCurrent();
        attempt.script = MathChannelEvaluator::makeScript(std::move(program), settings.isAlwaysCached);
    } catch (const std::exception& error) {
        attempt.status = {false, {-1, 0}, messageOfFailure(error)};
        if (program) attempt.names = program->usedChannelNames();
    }
}

bool MathChannel::publish(const Compilation& attempt) {
    const Lock lock(*this);
    if (requested != attempt.generation || compiled == requested) return false;
    compiled = requested;
    compilingThreads.clear();
    state = {.status = attempt.status};
    dependencies = attempt.status.ok ? attempt.dependencies : decltype(dependencies)();
    changeInfo([&](LogChannelInfo& copy) {
        copy.sampleCount = attempt.status.ok ? attempt.sampleCount : 0;
        copy.dataRange = {}; // it was that of other samples
        if (!attempt.status.ok) return;
        copy.ownRate = attempt.rate;
        copy.usesLayers = attempt.usesLayers;
    });
    evaluator.setInvalid(false);
    return true;
}

bool MathChannel::needsCompile() const {
    const Lock lock(*this);
    return requested != compiled;
}

int MathChannel::compiledGeneration() const {
    const Lock lock(*this);
    return compiled;
}

LogChannel::MathsState MathChannel::mathsState() const {
    const Lock lock(*this);
    return state;
}

void MathChannel::setEvaluationError(const std::exception& error) {
    const Lock lock(*this);
    state = {messageOfFailure(error), error.what(), {.ok = false}};
}

std::vector<quor::RCPtr<LogChannel>> MathChannel::directDependencies() const {
    const Lock lock(*this);
    return dependencies;
}

std::optional<uint64_t> MathChannel::findSample(LogTime time) {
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
    if (const LogChannelInfoPtr own = info(); own->isFixedRate())
        return FixedRateSamples(*own).timeOf(own->sampleCount);
    const quor::RCPtr<LogChannel> timebase = evaluatorInOrder().timebase();
    return timebase ? timebase->endTime() : 0;
}

void MathChannel::refreshMathsContext() {
    if (const ILogDataSource* const log = dataSource()) takeContext(log->mathInfo(), true);
}

void MathChannel::takeContext(std::shared_ptr<const MathInfo> next, bool firstOneCounts) {
    {
        const Lock lock(*this);
        const bool isFirst = !std::exchange(context, std::move(next));
        if (!waitsForContext && !(isFirst && firstOneCounts)) return;
        waitsForContext = !context;
        invalidate();
    }
    notifyHostChannelsChanged();
}

void MathChannel::setLayers(const MathLayers& next) {
    const Lock lock(*this);
    if (layers == next) return;
    layers = next;
    invalidate();
}

void MathChannel::resetEvaluation() {
    evaluatorInOrder().reset();
    MathLayers dropped; // a data source may go with them
    const Lock lock(*this);
    std::swap(layers, dropped);
    dependencies.clear();
}

void MathChannel::invalidate() {
    withdrawLimits();
    evaluator.setInvalid(true);
    ++requested;
    clearPeakData();
}

void MathChannel::invalidateAndNotify() {
    {
        const Lock lock(*this);
        invalidate();
    }
    notifyPeakDataChanged();
}

void MathChannel::tellOtherChannels() {
    if (ILogDataSource* const log = dataSource()) log->notifyChannelChanged(*this);
}

bool MathChannel::onChannelChanged(LogChannel& other) {
    if (&other == this) return false;
    bool wasOutOfDate = false;
    {
        const Lock lock(*this);
        wasOutOfDate = needsCompile();
        if (wasOutOfDate) invalidate(); // what is being compiled may have seen the old state
    }
    if (evaluatorInOrder().referencesName(other.name())) {
        invalidateAndNotify();
    } else if (!wasOutOfDate) {
        if (!evaluator.usesChannel(other)) return false;
        invalidateAndNotify();
        tellOtherChannels();
    }
    notifyHostChannelsChanged();
    return true;
}

bool MathChannel::onChannelNameChanged(const quor::String& name) {
    const bool isCalled = evaluatorInOrder().callsFunction(name);
    bool hadSamples = false;
    {
        const Lock lock(*this);
        hadSamples = !needsCompile() && state.status.ok;
        if (hadSamples && !isCalled) return false;
        waitsForContext = true;
        invalidate();
    }
    if (hadSamples) {
        notifyPeakDataChanged();
        tellOtherChannels();
    }
    notifyHostChannelsChanged();
    return true;
}

bool MathChannel::onLapsChanged() {
    if (!evaluatorInOrder().usesLapInformation()) return needsCompile();
    invalidateAndNotify();
    return true;
}

bool MathChannel::onDistanceChanged() {
    // Its script may have failed for want of a distance.
    if (!evaluatorInOrder().usesDistance() && mathsState().status.ok) return needsCompile();
    invalidateAndNotify();
    return true;
}

void MathChannel::notifyHostChannelsChanged() {
    const ILogDataSource* const log = dataSource();
    if (log && log->host()) log->host()->notifyChannelsChanged();
}

} // namespace qtr
