#include "can/receive/can_setup_signal.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <limits>
#include <unordered_map>

#include "can/receive/can_port_setup.h"
#include "framework/base/exception.h"
#include "framework/base/numbers.h"
#include "framework/base/translate.h"
#include "framework/units/unit_system.h"
#include "setup/channels/channel_filter.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_scaling.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/can_port_items.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/can_identifiers.h"

using quor::CanBitField;
using quor::CanEndian;
using quor::CanId;
using quor::RCPtr;
using quor::String;
using quor::translate;

namespace {

constexpr uint16_t classicProtocol = 1;
constexpr uint16_t fdProtocol = 2;
constexpr uint16_t longestSignal = 64;

/// Doesn't make the model catch up with the step that is open.
const UnifiedChannel* knownFamilyOf(const RCPtr<SetupItem>& item) {
    return item && item->getChannel() ? item->getChannel()->ownFamily() : nullptr;
}

uint16_t lastBitOfFrame(bool isFd) {
    return 8 * (isFd ? CanBitField::fdBytes : CanBitField::classicBytes) - 1;
}

uint16_t readPlaceOfSource(const RCPtr<SetupItem>& source, uint16_t fdVid, uint16_t classicVid,
                           uint16_t CanDbcData::*decoded) {
    if (!source || !source->isValid()) return 0;
    if (const auto value = source->getValueTP<uint16_t>(fdVid)) return *value;
    if (const auto value = source->getValueTP<uint8_t>(classicVid)) return *value;
    const std::optional<CanDbcData> layout = CanDbcData::read(source.get());
    return layout ? (*layout).*decoded : 0;
}

CanMultiplexor multiplexOfSource(const SetupItem& source) {
    if (source.hasValue(VID_CAN_DBC_MULTIPLEXOR) || source.hasValue(VID_PROTECTED_CAN_DBC_MULTIPLEXOR))
        return {CanMultiplexor::Mode::Multiplexor};
    for (const uint16_t vid : {VID_CAN_DBC_MULTIPLEX_INDEX, VID_PROTECTED_CAN_DBC_MULTIPLEX_INDEX})
        if (const auto index = source.getValueTP<uint32_t>(vid)) return CanMultiplexor::multiplexed(*index);
    return {};
}

bool isMultiplexorSource(const RCPtr<SetupItem>& source) {
    return multiplexOfSource(*source).mode == CanMultiplexor::Mode::Multiplexor;
}

/// A link has one byte for the start bit. None is better than one that leads to other bits.
void linkToMultiplexor(SetupItem& source, const RCPtr<SetupItem>& multiplexor) {
    const auto place = multiplexor ? CanDbcData::read(multiplexor.get()) : std::nullopt;
    if (place && place->startBit <= std::numeric_limits<uint8_t>::max()) {
        source.changeValueT<uint8_t>(VID_CAN_MULTIPLEX_START_BIT, uint8_t(place->startBit));
        source.changeValueT<uint8_t>(VID_CAN_MULTIPLEX_LENGTH, uint8_t(place->length));
    } else {
        source.deleteValue(VID_CAN_MULTIPLEX_START_BIT);
        source.deleteValue(VID_CAN_MULTIPLEX_LENGTH);
    }
}

void relinkMessage(const std::vector<RCPtr<SetupItem>>& sources) {
    const auto last = std::find_if(sources.rbegin(), sources.rend(), isMultiplexorSource);
    const RCPtr<SetupItem> multiplexor = last == sources.rend() ? nullptr : *last;
    for (const RCPtr<SetupItem>& source : sources)
        if (multiplexOfSource(*source).mode == CanMultiplexor::Mode::Multiplexed)
            linkToMultiplexor(*source, multiplexor);
}

void writeSourceRate(SetupItem& source, uint64_t milliseconds) {
    if (milliseconds == 0)
        source.deleteValue(VID_RATE_64);
    else
        source.changeValueT<uint64_t>(VID_RATE_64, milliseconds);
}

/// The nearest number that so many bits can hold, in two's complement.
uint64_t nearestInteger(double number, int bitCount, bool isSigned) {
    if (std::isnan(number) || bitCount <= 0) return 0;
    const int valueBits = std::min<int>(bitCount, longestSignal) - (isSigned ? 1 : 0);
    const uint64_t largest = valueBits == 0 ? 0 : ~uint64_t(0) >> (longestSignal - valueBits);
    const double limit = std::ldexp(1.0, valueBits);
    const double rounded = std::round(number);
    if (rounded >= limit) return largest;
    if (rounded >= 0) return uint64_t(rounded);
    if (!isSigned) return 0;
    return rounded <= -limit ? ~largest : uint64_t(int64_t(rounded));
}

} // namespace

String CanMultiplexor::text() const {
    if (mode == Mode::Multiplexed) return String("m=%0").arg(index);
    return translate(mode == Mode::Multiplexor ? "Multiplexor" : "Off");
}

String CanMultiplexor::description() const {
    if (mode == Mode::Multiplexor) return translate("This signal is the multiplexor for this CAN frame");
    if (mode != Mode::Multiplexed) return translate("Not Multiplexed");
    const int digits = index <= 0xFF ? 2 : index <= 0xFFFF ? 4 : 8;
    const String hexadecimal = quor::formatInteger(index, digits, 16, '0').Upper();
    return String("Multiplex Index: %0 (0x%1)").arg(index).arg(hexadecimal);
}

// ---- Making and removing

CanSetupSignal::CanSetupSignal(const Item& channelItem)
    : channel(channelItem), source(channelItem ? getRootSourceItem(channelItem) : nullptr) {
    // A channel that is shown in other units than it has goes by the item of its companion.
    if (const UnifiedChannel* const family = knownFamilyOf(channel)) channel = family->item();
}

CanSetupSignal::CanSetupSignal(const Channel& member) : CanSetupSignal(member.item()) {}

CanSetupSignal CanSetupSignal::with(CanSourceIndex& portIndex) const {
    CanSetupSignal indexed = *this;
    indexed.index = &portIndex;
    return indexed;
}

CanSetupSignal CanSetupSignal::addItems(Setup& setup, uint32_t port, const String& name,
                                        const String& sourceName) {
    constexpr auto lastPort = uint32_t(ChannelKind::CanSource8) - uint32_t(ChannelKind::CanSource1);
    if (port > lastPort) throw quor::InternalException("Unhandled port index");
    CanSetupSignal signal;
    signal.source = addCanSource(setup, sourceName, port);
    writeCanId(*signal.source, canOutputId, CanId::standard(0x400));
    signal.writePlace(false, 8, 16);
    signal.source->insertValueT<bool>(VID_BOOL, false);
    signal.source->insertValueT<CanDataType>(VID_CAN_DBC_DATA_TYPE, CanDataType::Unsigned);
    signal.channel = addChannel(setup, ChannelKind::Scalar, name);
    signal.channel->setReference(RID_INPUT, signal.source);
    return signal;
}

CanSetupSignal CanSetupSignal::createOnPort(Setup& setup, const CanSetupSignal& like, uint32_t port) {
    return create(setup, like, port, {.prefix = String("CAN%0.").arg(port + 1)});
}

CanSetupSignal CanSetupSignal::create(Setup& setup, const CanSetupSignal& like, uint32_t port,
                                      const NamePattern& names) {
    if (isCanPortProtected(setup, int(port)))
        throw quor::Exception("Cannot add signals to a protected model IPC port.");
    return runAsStep(setup, translate("Create CAN signal"), [&] {
        const String name = makeUniqueName(setup, TID_OUTPUT, names);
        const String sourceName = makeUniqueName(setup, TID_SOURCE, {name + " (", ")", name});
        CanSetupSignal signal = addItems(setup, port, name, sourceName);
        if (!channelOfItem(signal.channel))
            throw quor::InternalException(translate("Unexpected failure to create channel"));
        if (!signal.unifiedChannel())
            throw quor::InternalException(translate("Unexpected failure to create channel (2)"));
        if (!like.hidesLayout()) {
            signal.takeLayoutOf(like);
        } else if (const CanSetupSignal sibling = signal.firstSibling()) {
            signal.setCanFd(sibling.isCanFd());
            signal.setCanId(signal.canId());
        }
        return signal;
    });
}

void CanSetupSignal::takeLayoutOf(const CanSetupSignal& like) const {
    setCanId(like.canId());
    setCanFd(like.isCanFd());
    setByteOrder(like.byteOrder());
    setBitLength(like.bitLength());
    setBitOffset(like.bitOffset());
    setDbcDataType(like.dbcDataType());
}

CanSetupSignal CanSetupSignal::createNamed(Setup& setup, uint32_t port, const String& name) {
    CanSourceIndex index(setup, port);
    return createNamed(index, name);
}

CanSetupSignal CanSetupSignal::createNamed(CanSourceIndex& index, const String& name) {
    Setup& setup = index.getSetup();
    return runAsStep(setup, translate("Create CAN signal"), [&] {
        // A reference finds its source by the name, so that of a renamed channel's source can't be had again.
        const String sourceName = makeUniqueName(setup, TID_SOURCE, {name + " (", ")", name});
        CanSetupSignal signal = addItems(setup, index.port(), name, sourceName).with(index);
        signal.setCanId(signal.canId());
        return signal;
    });
}

void CanSetupSignal::erase() const {
    if (!channel || !channel->isValid()) return;
    const SetupUndoScope scope(*channel, stepName("Remove channel %0"));
    std::vector<Item> message = isMultiplexor() ? sourcesOf(messageKey()) : std::vector<Item>();
    if (UnifiedChannel* const family = unifiedChannel())
        family->remove();
    else
        removeChannelItem(*channel);
    std::erase_if(message, [](const Item& each) { return !each->isValid(); });
    relinkMessage(message);
}

// ---- Its items

template <Velmora5::StoredNumber T>
T CanSetupSignal::sourceValue(uint16_t vid, std::type_identity_t<T> fallback) const {
    return source ? source->getValueOr<T>(vid, fallback) : fallback;
}

CanSetupSignal::Item CanSetupSignal::scalingItem() const {
    return channel ? channel->getReference(RID_SENSOR) : nullptr;
}

UnifiedChannel* CanSetupSignal::unifiedChannel() const {
    return unifiedChannelOfItem(channel);
}

String CanSetupSignal::stepName(const char* text) const {
    return translate(text).arg(name());
}

std::vector<CanSetupSignal::Item> CanSetupSignal::sourcesOf(uint32_t key) const {
    if (index) return index->find(key);
    const RCPtr<SetupGroup> group = source->getGroup();
    std::vector<Item> sources = group ? group->items() : std::vector<Item>();
    std::erase_if(sources, [key](const Item& each) { return CanSourceIndex::messageKey(*each) != key; });
    return sources;
}

CanSetupSignal CanSetupSignal::firstSibling() const {
    for (const Item& other : sourcesOf(messageKey()))
        if (other != source) return CanSetupSignal(other);
    return {};
}

// ---- What it is called, and who may change it

String CanSetupSignal::name() const {
    if (!channel) return {};
    const UnifiedChannel* const family = knownFamilyOf(channel);
    return family ? family->name() : channel->getString(VID_NAME);
}

void CanSetupSignal::setName(const String& newName) const {
    if (UnifiedChannel* const family = unifiedChannel())
        family->getSetup().part<UnifiedChannelModel>().renameChannel(*family, newName);
}

String CanSetupSignal::comment() const {
    return source ? source->getString(VID_COMMENT) : String();
}

void CanSetupSignal::setComment(const String& text) const {
    if (!*this || text == comment()) return;
    const SetupUndoScope scope(*source, stepName("Set Comment on %0"));
    source->setString(VID_COMMENT, text);
}

String CanSetupSignal::toolTip() const {
    const String text = comment();
    return text.empty() || isProtected() ? name() : text;
}

bool CanSetupSignal::isPredefined() const {
    return channel && channel->isPredefined();
}

void CanSetupSignal::setPredefined() const {
    if (!*this) return;
    const SetupUndoScope scope(*source, stepName("Set Predefined on %0"));
    source->changeValueT<bool>(VID_PREDEFINED, true);
    channel->changeValueT<bool>(VID_PREDEFINED, true);
}

bool CanSetupSignal::isProtected() const {
    return *this && isProtectedModelSource(*source);
}

bool CanSetupSignal::hidesLayout() const {
    constexpr uint16_t secrets[] = {VID_PROTECTED_CANCODE, VID_PROTECTED_EXT_CAN_CODE,
                                    VID_PROTECTED_CAN_DBC_DATA_TYPE, VID_PROTECTED_CAN_DBC_LENGTH};
    return !*this || isProtected() ||
           std::ranges::any_of(secrets, [this](uint16_t vid) { return source->hasValue(vid); });
}

bool CanSetupSignal::hasLayout() const {
    return !hidesLayout() && source->getTid() != TID_DUDAZ_CAN_SOURCE;
}

bool CanSetupSignal::isReservedId() const {
    return *this && !isPredefined() && isReservedCanId(source->getSetup().getDisplayType(), canId());
}

// ---- Its frame, and where it lies there

CanId CanSetupSignal::canId() const {
    return source ? readCanId(*source, canOutputId).value_or(CanId()) : CanId();
}

void CanSetupSignal::setCanId(CanId id) const {
    if (!*this) return;
    const SetupUndoScope scope(*source, stepName("Set CAN ID on %0"));
    const uint32_t formerKey = messageKey();
    writeCanId(*source, canOutputId, id);
    if (index) index->update(source);
    if (const CanSetupSignal sibling = firstSibling()) writeSourceRate(*source, sibling.rate());
    if (isMultiplexed()) refreshMultiplexLink();
    if (isMultiplexor()) relinkMessage(sourcesOf(formerKey));
    relinkIfMultiplexor();
}

bool CanSetupSignal::isCanFd() const {
    return sourceValue<uint16_t>(VID_PROTOCOL_TYPE, classicProtocol) == fdProtocol;
}

void CanSetupSignal::writePlace(bool isFd, uint16_t offset, uint16_t length) const {
    if (isFd) {
        source->changeValueT<uint16_t>(VID_CAN_DBC_START_BIT_16, offset);
        source->changeValueT<uint16_t>(VID_CAN_DBC_LENGTH_16, length);
    } else {
        source->changeValueT<uint8_t>(VID_CAN_DBC_LENGTH, uint8_t(std::min(length, longestSignal)));
        source->changeValueT<uint8_t>(VID_CAN_DBC_START_BIT, uint8_t(std::min(offset, lastBitOfFrame(isFd))));
    }
    source->deleteValue(isFd ? VID_CAN_DBC_START_BIT : VID_CAN_DBC_START_BIT_16);
    source->deleteValue(isFd ? VID_CAN_DBC_LENGTH : VID_CAN_DBC_LENGTH_16);
}

void CanSetupSignal::setCanFd(bool isFd) const {
    if (!*this || isFd == isCanFd()) return;
    const SetupUndoScope scope(*source, stepName(isFd ? "Set CAN-FD mode on %0" : "Set CAN mode on %0"));
    source->insertValueT<uint16_t>(VID_PROTOCOL_TYPE, isFd ? fdProtocol : classicProtocol);
    if (!source->hasValue(VID_CAN_DBC_DATA_TYPE))
        source->insertValueT<CanDataType>(VID_CAN_DBC_DATA_TYPE,
                                          isFloat() ? dbcDataType() : CanDataType::Unsigned);
    writePlace(isFd, bitOffset(), bitLength());
    relinkIfMultiplexor();
}

void CanSetupSignal::setMessageCanFd(bool isFd) const {
    if (!*this) return;
    const char* const text = isFd ? "Set CAN-FD mode on Message %0" : "Set CAN mode on Message %0";
    const SetupUndoScope scope(*source, translate(text).arg(formatCanIdText(canId())));
    for (const Item& each : sourcesOf(messageKey())) {
        CanSetupSignal member(each);
        member.index = index;
        member.setCanFd(isFd);
    }
}

CanBitField CanSetupSignal::bitField() const {
    return {bitOffset(), bitLength(), byteOrder()};
}

CanEndian CanSetupSignal::byteOrder() const {
    return sourceValue<uint8_t>(VID_BOOL, 0) != 0 ? CanEndian::Little : CanEndian::Big;
}

void CanSetupSignal::setByteOrder(CanEndian order) const {
    if (!*this) return;
    const SetupUndoScope scope(*source, stepName("Set Byte Order on %0"));
    source->changeValueT<bool>(VID_BOOL, order == CanEndian::Little);
    relinkIfMultiplexor(); // the start of an old layout depends on it
}

uint16_t CanSetupSignal::bitOffset() const {
    return readPlaceOfSource(source, VID_CAN_DBC_START_BIT_16, VID_CAN_DBC_START_BIT, &CanDbcData::startBit);
}

uint16_t CanSetupSignal::bitLength() const {
    return readPlaceOfSource(source, VID_CAN_DBC_LENGTH_16, VID_CAN_DBC_LENGTH, &CanDbcData::length);
}

void CanSetupSignal::makeLayoutExplicit() const {
    if (!*this) return;
    const CanDataType type = dbcDataType();
    writePlace(isCanFd(), bitOffset(), bitLength());
    source->changeValueT<CanDataType>(VID_CAN_DBC_DATA_TYPE, type);
}

void CanSetupSignal::setBitOffset(uint16_t offset) const {
    if (!*this) return;
    const SetupUndoScope scope(*source, stepName("Set Bit Offset on %0"));
    makeLayoutExplicit();
    writePlace(isCanFd(), std::min(offset, lastBitOfFrame(isCanFd())), bitLength());
    relinkIfMultiplexor();
}

void CanSetupSignal::setBitLength(uint16_t length) const {
    if (!*this) return;
    const SetupUndoScope scope(*source, stepName("Set Bit Length on %0"));
    makeLayoutExplicit();
    if (isFloat()) length = dbcDataType() == CanDataType::Float ? 32 : 64;
    writePlace(isCanFd(), bitOffset(), std::min(length, longestSignal));
    relinkIfMultiplexor();
}

CanDataType CanSetupSignal::dbcDataType() const {
    if (!*this) return CanDataType::Signed;
    if (const auto type = source->getValueTP<CanDataType>(VID_CAN_DBC_DATA_TYPE)) return *type;
    const std::optional<CanDbcData> layout = CanDbcData::read(source.get());
    return layout ? layout->dataType : CanDataType::Signed;
}

void CanSetupSignal::setDbcDataType(CanDataType type) const {
    if (!*this) return;
    const SetupUndoScope scope(*source, stepName("Set DBC Data Type on %0"));
    makeLayoutExplicit();
    source->changeValueT<CanDataType>(VID_CAN_DBC_DATA_TYPE, type);
    if (isFloat())
        setBitLength(bitLength());
    else
        setSigned(type == CanDataType::Signed);
}

bool CanSetupSignal::isFloat() const {
    const CanDataType type = dbcDataType();
    return type == CanDataType::Float || type == CanDataType::Double;
}

void CanSetupSignal::encode(double value, std::span<uint8_t> frame) const {
    const Item sensor = scalingItem();
    ChannelScaling scaling = sensor ? ChannelScaling(sensor.get()) : ChannelScaling();
    scaling.gainCode = ChannelScaling().gainCode; // the layout tells which bits count
    const double raw = scaling.valueToRaw(value);
    const CanBitField field = bitField();
    const CanDataType type = dbcDataType();
    if (type == CanDataType::Float)
        field.write(frame, std::bit_cast<uint32_t>(float(raw)));
    else if (type == CanDataType::Double)
        field.write(frame, std::bit_cast<uint64_t>(raw));
    else
        field.write(frame, nearestInteger(raw, field.length, type == CanDataType::Signed));
}

// ---- Multiplexing

CanMultiplexor CanSetupSignal::multiplex() const {
    return source ? multiplexOfSource(*source) : CanMultiplexor();
}

void CanSetupSignal::setMultiplex(CanMultiplexor multiplex) const {
    using Mode = CanMultiplexor::Mode;
    if (!*this) return;
    if (multiplex.mode > Mode::Multiplexed) throw quor::InternalException("Unexpected multiplex mode value");
    const SetupUndoScope scope(*source, stepName("Set multiplex mode on %0"));
    if (multiplex.mode == Mode::Multiplexor)
        source->changeValueT<bool>(VID_CAN_DBC_MULTIPLEXOR, true);
    else
        source->deleteValue(VID_CAN_DBC_MULTIPLEXOR);
    if (multiplex.mode == Mode::Multiplexed) {
        source->changeValueT<uint32_t>(VID_CAN_DBC_MULTIPLEX_INDEX, multiplex.index);
    } else {
        source->deleteValue(VID_CAN_DBC_MULTIPLEX_INDEX);
        linkToMultiplexor(*source, nullptr);
    }
    relinkMessage(sourcesOf(messageKey()));
}

bool CanSetupSignal::matchesMultiplexIndex(uint32_t value) const {
    return !isMultiplexed() || multiplex().index == value;
}

String CanSetupSignal::multiplexText() const {
    return hidesLayout() ? String("-") : multiplex().text();
}

String CanSetupSignal::multiplexToolTip() const {
    return hidesLayout() ? String("-") : multiplex().description();
}

CanSetupSignal::Item CanSetupSignal::findMultiplexor() const {
    if (!*this) return nullptr;
    const std::vector<Item> sources = sourcesOf(messageKey());
    const auto found = std::ranges::find_if(sources, isMultiplexorSource);
    return found == sources.end() ? nullptr : *found;
}

bool CanSetupSignal::isMultiplexLinkMissing() const {
    return isMultiplexed() &&
           !(source->hasValue(VID_CAN_MULTIPLEX_START_BIT) && source->hasValue(VID_CAN_MULTIPLEX_LENGTH)) &&
           findMultiplexor();
}

void CanSetupSignal::refreshMultiplexLink() const {
    if (*this) linkToMultiplexor(*source, multiplex() == CanMultiplexor() ? nullptr : findMultiplexor());
}

void CanSetupSignal::relinkIfMultiplexor() const {
    if (isMultiplexor()) relinkMessage(sourcesOf(messageKey()));
}

// ---- Scaling

template <Velmora5::StoredNumber T>
T CanSetupSignal::scalingValue(uint16_t vid, std::type_identity_t<T> fallback) const {
    const Item sensor = scalingItem();
    return sensor ? sensor->getValueOr<T>(vid, fallback) : fallback;
}

template <Velmora5::StoredNumber T>
void CanSetupSignal::setScalingValue(uint16_t vid, T value, T present, const char* undoText) const {
    if (!*this || !scalingItem() || value == present) return;
    const SetupUndoScope scope(*source, stepName(undoText));
    unshareSensor(*channel)->insertValueT<T>(vid, value);
}

double CanSetupSignal::multiplier() const {
    return scalingValue<double>(VID_MULTIPLIER, 1);
}

void CanSetupSignal::setMultiplier(double value) const {
    setScalingValue(VID_MULTIPLIER, value, multiplier(), "Set Multipler on %0");
}

double CanSetupSignal::offset() const {
    return scalingValue<double>(VID_OFFSET, 0);
}

void CanSetupSignal::setOffset(double value) const {
    setScalingValue(VID_OFFSET, value, offset(), "Set Offset on %0");
}

bool CanSetupSignal::isSigned() const {
    return scalingValue<bool>(VID_SIGNED, false);
}

void CanSetupSignal::setSigned(bool isOn) const {
    setScalingValue(VID_SIGNED, isOn, isSigned(), "Set Signed Scaling on %0");
}

bool CanSetupSignal::isReciprocal() const {
    return scalingValue<bool>(VID_RECIPROCAL, false);
}

void CanSetupSignal::setReciprocal(bool isOn) const {
    setScalingValue(VID_RECIPROCAL, isOn, isReciprocal(), "Set Reciprocal Scaling on %0");
}

quor::units::UnitID CanSetupSignal::units() const {
    return *this ? getSensorUnits(*channel) : quor::units::UnitID();
}

String CanSetupSignal::unitsText() const {
    return *this ? source->getSetup().getUnitSystem()->abbreviationOf(units()) : String();
}

void CanSetupSignal::setUnits(const quor::units::UnitID& newUnits) const {
    if (!*this || !scalingItem() || newUnits == units()) return;
    const SetupUndoScope scope(*source, stepName("Set Units on %0"));
    setSensorUnits(*channel, newUnits);
}

InputModifierChain CanSetupSignal::filters() const {
    return *this ? InputModifierChain(channel, RID_INPUT) : InputModifierChain();
}

String CanSetupSignal::filterText() const {
    const InputModifierChain chain = filters();
    return chain.filters().empty() ? String() : ChannelFilter::summarize(chain).text;
}

// ---- Time

std::optional<double> CanSetupSignal::initialValue() const {
    return source ? source->getValueTP<double>(VID_INITIAL_VALUE_DOUBLE) : std::nullopt;
}

void CanSetupSignal::setInitialValue(double value) const {
    if (!*this) return;
    const SetupUndoScope scope(*source, stepName("Set Initial Value on %0"));
    source->changeValueT<double>(VID_INITIAL_VALUE_DOUBLE, value);
}

void CanSetupSignal::clearInitialValue() const {
    if (!*this) return;
    const SetupUndoScope scope(*source, stepName("Clear Initial Value on %0"));
    source->deleteValue(VID_INITIAL_VALUE_DOUBLE);
}

String CanSetupSignal::initialValueText() const {
    const std::optional<double> value = initialValue();
    return value ? quor::toString(*value) : String("-");
}

bool CanSetupSignal::setInitialValueText(const String& text) const {
    if (text.empty() || text == "-") {
        clearInitialValue();
        return true;
    }
    // The text has fewer digits than the value, which an editor that is merely left mustn't cut off.
    if (text == initialValueText()) return true;
    const std::optional<double> value = quor::stringToDouble(text);
    if (value) setInitialValue(*value);
    return value.has_value();
}

uint64_t CanSetupSignal::rate() const {
    return sourceValue<uint64_t>(VID_RATE_64, 0);
}

uint32_t CanSetupSignal::ensureRate(uint64_t milliseconds) const {
    if (milliseconds <= largestRate) return uint32_t(milliseconds);
    throw quor::Exception(translate("CAN Rx signal '%0' (CAN ID %1) has Rate [ms] %2. Enter a whole number "
                                    "from 0 to 2147483647 milliseconds; use 0 for an unspecified rate.")
                              .arg(name())
                              .arg(formatCanIdText(canId()))
                              .arg(milliseconds));
}

void CanSetupSignal::checkRate(uint64_t milliseconds) const {
    ensureRate(milliseconds);
    if (!*this) return;
    for (const Item& each : sourcesOf(messageKey())) {
        const CanSetupSignal member(each);
        if (member.rate() == milliseconds || !member.isReadOnly()) continue;
        throw quor::Exception(
            translate("Cannot change Rate [ms] for CAN ID %0 because signal '%1' is "
                      "read-only. Choose a different CAN ID or edit an unprotected message.")
                .arg(formatCanIdText(canId()))
                .arg(member.name()));
    }
}

void CanSetupSignal::setRate(uint64_t milliseconds) const {
    if (!*this) return;
    checkRate(milliseconds);
    const SetupUndoScope scope(*source,
                               translate("Set CAN Rx Message Rate on %0").arg(formatCanIdText(canId())));
    for (const Item& each : sourcesOf(messageKey())) writeSourceRate(*each, milliseconds);
}

// ---- OBD-II

uint8_t CanSetupSignal::obdiiMode() const {
    return sourceValue<uint8_t>(VID_OBDII_MODE, 1);
}

uint16_t CanSetupSignal::obdiiPid() const {
    return sourceValue<uint16_t>(VID_EXTENDED_OBDII_PID, sourceValue<uint8_t>(VID_OBDII_PID, 0));
}

uint8_t CanSetupSignal::obdiiSize() const {
    return sourceValue<uint8_t>(VID_EXTENDED_OBDII_SIZE, 0);
}

ObdiiRate CanSetupSignal::obdiiRate() const {
    return sourceValue<ObdiiRate>(VID_REL_RATE, ObdiiRate::Slow);
}

void CanSetupSignal::setObdiiRate(ObdiiRate newRate) const {
    if (!*this) return;
    const SetupUndoScope scope(*source, stepName("Set Request Rate on %0"));
    source->changeValueT<ObdiiRate>(VID_REL_RATE, newRate);
}
