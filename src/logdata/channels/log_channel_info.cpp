/*
 * Ties channel descriptions into a tree and answers questions by walking it towards the root. An
 * info owns its `derived` infos through shared pointers but refers to its sources through weak
 * ones, so the two directions form no ownership cycle. `source()` is the step upwards that rate,
 * layout, conversion and ancestry share. It prefers the linked channel's present info over the
 * stored one, so a walk sees a replaced info. A source must be attached before `fixupSource` can
 * bind it to a channel.
 */
#include "logdata/channels/log_channel_info.h"

#include <algorithm>

#include "framework/base/exception.h"
#include "logdata/channels/log_channel_base.h"
#include "logdata/channels/sample_block.h"
#include "logdata/channels/sensor_conversion.h"

namespace qtr {

namespace {

/// True if `start` or one of its sources is linked to the channel with this identifier.
bool followsChannel(const LogChannelInfoPtr& start, const quor::Uuid& id) {
    // Identifiers are compared, because a linked channel may hold a copy, which has the same
    // identifier but another address.
    for (LogChannelInfoPtr step = start; step; step = step->source())
        if (const LogChannelInfoPtr linked = step->linkedSource(); linked && linked->guid == id) return true;
    return false;
}

} // namespace

std::shared_ptr<LogChannelInfo> LogChannelInfo::cloneBare() const {
    const auto copy = std::make_shared<LogChannelInfo>();
    // The assignment of the class itself is deleted, so the fields are copied through the base.
    // Sensor, place and derived infos stay at their defaults.
    static_cast<LogChannelFields&>(*copy) = *this;
    copy->sourceInfo = sourceInfo;
    copy->sourceChannel = sourceChannel;
    copy->furtherSources = furtherSources;
    return copy;
}

std::shared_ptr<LogChannelInfo> LogChannelInfo::cloneWithSensor() const {
    const auto copy = cloneBare();
    if (ownSensor) copy->ownSensor = ownSensor->clone();
    return copy;
}

std::shared_ptr<LogChannelInfo> LogChannelInfo::cloneDeep() const {
    const auto copy = cloneWithSensor();
    for (const auto& child : derived) {
        const auto& childCopy = copy->derived.emplace_back(child->cloneDeep());
        // The copied child still refers to the original's source, and a linked channel would win
        // over `sourceInfo`. Both links must go before the copy becomes the parent.
        childCopy->detachSource();
        childCopy->sourceInfo = copy;
    }
    return copy;
}

std::shared_ptr<LogChannelInfo> LogChannelInfo::copyForChange() const {
    const auto copy = cloneBare();
    // Both infos now hold the same sensor object, so an edit must set a new sensor and not alter
    // this one.
    copy->ownSensor = ownSensor;
    copy->place = place;
    return copy;
}

void LogChannelInfo::setSensor(quor::RCPtr<LogSensorInfo> sensor) {
    ownSensor = std::move(sensor);
    updateRawFlag();
    for (const auto& child : derived) child->updateRawFlag();
}

LogSensorInfo& LogChannelInfo::ensureSensor() {
    if (!ownSensor) ownSensor = new LogSensorInfo;
    return *ownSensor;
}

void LogChannelInfo::rangeFromSensor() {
    // A sensor whose range runs from 10 down to -10 gives a minimum of -10 and a maximum of 10.
    if (ownSensor) std::tie(minimum, maximum) = std::minmax(ownSensor->minimum, ownSensor->maximum);
}

void LogChannelInfo::updateRawFlag() {
    if (const LogChannelInfoPtr parent = source()) isRaw = parent->isRaw && !ownSensor && !hasOwnData;
}

LogChannelInfoPtr LogChannelInfo::source() const {
    const LogChannelInfoPtr linked = linkedSource();
    return linked ? linked : sourceInfo.lock();
}

LogChannelInfoPtr LogChannelInfo::linkedSource() const {
    const auto channel = sourceChannel.lock();
    return channel ? channel->get() : nullptr;
}

quor::Uuid LogChannelInfo::sourceGuid() const {
    const LogChannelInfoPtr parent = source();
    return parent ? parent->guid : quor::Uuid();
}

LogChannelInfoPtr LogChannelInfo::rootSource() const {
    LogChannelInfoPtr root;
    for (LogChannelInfoPtr step = source(); step; step = step->source()) root = step;
    return root;
}

LogChannelInfoPtr LogChannelInfo::rateOwner() const {
    LogChannelInfoPtr step = source();
    while (step && !step->hasOwnData) step = step->source();
    return step;
}

bool LogChannelInfo::isDerivedFrom(const LogChannelInfo& ancestor) const {
    for (LogChannelInfoPtr step = source(); step; step = step->source()) {
        if (step.get() == this) throw quor::InternalException("Cyclic channel source graph detected.");
        if (step.get() == &ancestor) return true;
    }
    return false;
}

bool LogChannelInfo::containsDerived(const LogChannelInfo& info) const {
    return std::ranges::any_of(
        derived, [&](const auto& child) { return child.get() == &info || child->containsDerived(info); });
}

void LogChannelInfo::attachSource(const LogChannelInfoPtr& info) {
    // Both directions are checked, since `derived` and the source links are set independently and
    // either could close a cycle.
    if (!info || info.get() == this || containsDerived(*info) || info->isDerivedFrom(*this)) return;
    if (followsChannel(info, guid)) return;
    if (source()) return furtherSources.push_back(info);
    sourceInfo = info;
    inheritSampleLayout();
}

void LogChannelInfo::replaceSource(const LogChannelInfoPtr& info) {
    if (info == source()) return;
    sourceInfo.reset();
    attachSource(info);
}

void LogChannelInfo::detachSource() {
    sourceInfo.reset();
    sourceChannel.reset();
}

void LogChannelInfo::fixupSource(const LogChannelBase& channel) {
    const LogChannelInfoPtr parent = sourceInfo.lock();
    if (!parent) throw quor::Exception("Invalid source info in channel fixup routine");
    if (parent->guid != channel.id()) throw quor::Exception("Invalid source channel fixup");
    sourceChannel = channel.publishedInfo();
}

void LogChannelInfo::inheritSampleLayout() {
    const LogChannelInfoPtr parent = source();
    if (!parent) return;
    sampleCount = parent->sampleCount;
    layout.rawSize = parent->layout.rawSize;
    layout.rawType = parent->layout.rawType;
}

void LogChannelInfo::setSampleCount(uint64_t count) {
    sampleCount = count;
    for (const auto& child : derived) child->setSampleCount(count);
}

LogRate LogChannelInfo::rate() const {
    const LogChannelInfoPtr parent = hasOwnData ? nullptr : source();
    return parent ? parent->rate() : ownRate;
}

bool LogChannelInfo::isConstant() const {
    const LogRateKind kind = rate().kind;
    // A fixed-rate channel with one sample counts as constant; a variable-rate one doesn't,
    // whatever its count.
    return kind == LogRateKind::Constant || (kind != LogRateKind::Variable && sampleCount < 2);
}

uint32_t LogChannelInfo::rootRawSize() const {
    const LogChannelInfoPtr root = rootSource();
    return root ? root->layout.rawSize : layout.rawSize;
}

LoggerInput LogChannelInfo::rootInput() const {
    const LogChannelInfoPtr root = rootSource();
    return root ? root->input : input;
}

bool LogChannelInfo::isAnalogue(uint16_t loggerType) const {
    constexpr uint16_t withOneAnalogueType[] = {25, 28, 30, 31}, withoutAnalogueInputs = 21;
    const uint32_t type = rootInput().type;
    // Logger type 28 accepts only input type 1, while a logger type that isn't named here accepts
    // 4 and 5.
    if (std::ranges::count(withOneAnalogueType, loggerType) != 0) return type == 1;
    return loggerType != withoutAnalogueInputs && (type == 4 || type == 5);
}

RawSampleLayout LogChannelInfo::rawSampleLayout() const {
    const LogChannelInfoPtr parent = source();
    RawSampleLayout whole = parent ? parent->rawSampleLayout() : RawSampleLayout();
    // The recursion has already appended the layouts from the root down to the parent, so this one
    // goes last.
    whole.append(layout, parent ? &parent->layout : nullptr, hasRawLayout);
    return whole;
}

void LogChannelInfo::convertBlock(SampleBlock& block) const {
    const LogChannelInfoPtr parent = hasOwnData ? nullptr : source();
    // The block still holds raw samples here, so the own sensor reads them directly. The `qtr::`
    // is needed, because the member of the same name hides the free function.
    if (!parent || parent->isRaw)
        return ownSensor ? qtr::convertBlock(*ownSensor, block) : block.convertGeneric();
    // The source goes first, unless it has its own data. If A has a sensor and a raw source, and B
    // is derived from A, then A converts the raw samples and B scales the result.
    if (!parent->hasOwnData) parent->convertBlock(block);
    if (ownSensor) scaleBlock(*ownSensor, block);
}

quor::TaggedNumber LogChannelInfo::rawValueOf(const quor::TaggedNumber& sample) const {
    const LogChannelInfoPtr parent = source();
    // The call climbs as long as the next source has a sensor, so the last sensor in that unbroken
    // run reads the integer.
    if (parent && parent->ownSensor) return parent->rawValueOf(sample);
    if (!ownSensor || layout.rawType == recordRawType) return sample;
    return valueFromRaw(*ownSensor, uint64_t(sample.toInt64()), rootRawSize());
}

quor::TaggedNumber LogChannelInfo::rawFromValue(const quor::TaggedNumber& value) const {
    // The conversion is undone in reverse: if this sensor multiplies by 10 and the source's by 2,
    // then 60 becomes 6 here and 3 in the source.
    const quor::TaggedNumber own = ownSensor ? qtr::rawFromValue(*ownSensor, value, rootRawSize()) : value;
    const LogChannelInfoPtr parent = source();
    return parent ? parent->rawFromValue(own) : own;
}

} // namespace qtr
