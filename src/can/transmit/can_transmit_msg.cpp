/*
 * Stores each transmitted CAN frame as an output item whose RID_SENSOR reference decides its
 * format, and reads or changes it through small handles. A handle holds just a pointer to the
 * item, so copies of it work on the same data. The format also selects the kind of child item that
 * holds the signals, so it is settled before signals are added. Creating a message goes from the
 * shared sensor to the channel item and its values. Adding a signal goes from its shape to the
 * search for free bits, which needs the length and byte order.
 */
#include "can/transmit/can_transmit_msg.h"

#include <algorithm>

#include "can/layout/can_message_layout.h"
#include "can/layout/dbc_identifier.h"
#include "can/receive/can_request_item.h"
#include "can/transmit/free_can_id.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/setup_channel.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/can_port_items.h"
#include "setup/model/rate_code.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/can_identifiers.h"

using quor::CanBitField;
using quor::CanEndian;
using quor::CanId;
using quor::RCPtr;
using quor::String;
using quor::translate;

namespace {

// These are the stored values of VID_PROTOCOL_TYPE. A message without the value reads as classic,
// and so does a number other than 2.
constexpr uint16_t classicTransmitProtocol = 1;
constexpr uint16_t fdTransmitProtocol = 2;

/// Returns the format of a message, which its sensor determines. Empty for a channel that is no message.
std::optional<CanTransmitFormat> formatOfChannel(const SetupItem& channel) {
    // The TID is tested first, so other kinds of item give a null sensor and end at the empty
    // result. An output with a different kind of sensor ends there too.
    const RCPtr<SetupItem> sensor =
        channel.getTid() == TID_OUTPUT ? channel.getReference(RID_SENSOR) : nullptr;
    if (sensor && sensor->getTid() == TID_CAN_TRANSMIT) return CanTransmitFormat::Dbc;
    if (sensor && sensor->getTid() == TID_CAN_OUTPUT_SSR) return CanTransmitFormat::ByteAligned;
    return {};
}

/// Returns the sensor that all messages of a format share. Adds it if it is missing.
RCPtr<SetupItem> findOrAddFormatItem(const Setup& setup, CanTransmitFormat format) {
    const bool isDbc = format == CanTransmitFormat::Dbc;
    const uint16_t tid = isDbc ? TID_CAN_TRANSMIT : TID_CAN_OUTPUT_SSR;
    // The first sensor of this kind is reused whatever its name, so the name matters only when one
    // is added.
    if (RCPtr<SetupItem> found = setup.getInfoItem()->itemAt(tid, 0)) return found;
    RCPtr<SetupItem> added = setup.getInfoItem()->appendItem(tid);
    added->setUtf8(VID_NAME, isDbc ? "CANOUTDBC" : "CANOUTSSR");
    return added;
}

/// Numbers a frame's bits so that each field has successive numbers. Also converts the numbers back.
int linearBit(int bit, CanEndian order) {
    // Big endian mirrors the bits within each byte: 7 becomes 0, 0 becomes 7 and 15 becomes 8. A
    // 16-bit field that starts at bit 7 thus has the numbers 0 to 15. The mirroring is its own
    // inverse, so the same formula converts back.
    return order == CanEndian::Big ? bit / 8 * 8 + 7 - bit % 8 : bit;
}

/// Returns the start bit of the first free place after the reference. The search continues at the beginning
/// of the frame.
std::optional<int> findFreeStartBit(const CanTransmitSignal& added, const CanTransmitSignal& reference) {
    const CanTransmitMsg message = added.message();
    CanBitField::Mask used;
    // The new signal is already in the message, so it must be left out, or its own bits would
    // count as taken.
    for (const CanTransmitSignal& other : message.signals())
        if (other != added) used |= other.bits().mask();

    const int frameBits = 8 * message.payloadLength();
    const int length = added.bitLength();
    const CanEndian order = added.byteOrder();
    // After a little-endian reference at bit 8 with 16 bits, the search starts at 24. In a frame
    // of 64 bits it runs up to 63 and then goes on from 0.
    const int first =
        reference ? linearBit(reference.startBit(), reference.byteOrder()) + reference.bitLength() : 0;
    // Byte-aligned signals move by whole bytes, because their position is stored in bytes.
    const int step = added.isDbcSignal() ? 1 : 8;
    // An empty payload never enters the loop, which also keeps the modulo below from dividing by
    // zero.
    for (int tried = 0; length > 0 && tried < frameBits; tried += step) {
        const int place = (first + tried) % frameBits;
        // A field can't continue at the start of the frame: with 64 bits, a 16-bit field at place
        // 56 is skipped.
        if (place + length > frameBits) continue;
        const int startBit = linearBit(place, order);
        if ((CanBitField::fromDbcStartBit(startBit, length, order).mask() & used).none()) return startBit;
    }
    return {};
}

// The reference may be empty, hence the explicit byte order for that case. A byte-aligned signal
// takes over just the type and has its scaling reset; the data type, length and byte order are set
// for DBC signals only.
void copySignalShape(const CanTransmitSignal& added, const CanTransmitSignal& reference) {
    added.setType(reference.type());
    if (!added.isDbcSignal()) return added.setScaling({});
    added.setDbcDataType(reference.dbcDataType());
    added.setBitLength(reference.bitLength());
    added.setByteOrder(reference ? reference.byteOrder() : CanEndian::Little);
}

/// Makes the signal an integer of 16 bits: a single byte is too small for an engine speed.
void makeUsualInteger(const CanTransmitSignal& added) {
    // UInt8 isn't the final width of a DBC signal, as the 16 bits are set separately below.
    added.setType(added.isDbcSignal() ? CanTransmitType::UInt8 : CanTransmitType::UInt16LE);
    if (!added.isDbcSignal()) return;
    added.setDbcDataType(CanDataType::Unsigned);
    added.setBitLength(16);
}

/// Returns a channel that always has a value in the display; null if there is none.
RCPtr<SetupItem> findEverPresentChannel(const Setup& setup) {
    constexpr ChannelFilterWord filter = ChannelFlag::Predefined | ChannelFlag::Numeric;
    auto& channels = setup.part<UnifiedChannelModel>();
    // The names are tried in this order. If none is found, the first row with a matching member is
    // taken.
    for (const char* name : {"Time", "A0 Raw", "A00 Raw"})
        if (UnifiedChannel* const named = channels.findChannel(name, filter))
            return named->firstMatching(filter)->item();
    for (const auto& channel : channels.rows())
        if (const SetupChannel* const member = channel->firstMatching(filter)) return member->item();
    return nullptr;
}

} // namespace

// Collects from two places: the port's output items, both messages and requests, and the sources
// of the port's equipment item. An output without a readable identifier puts CanId() in the set,
// while such a source is skipped.
std::set<CanId> knownCanIds(const Setup& setup, uint32_t port) {
    std::set<CanId> known;
    if (const RCPtr<SetupGroup> outputs = setup.getInfoItem()->findGroup(TID_OUTPUT))
        for (const RCPtr<SetupItem>& output : outputs->items())
            if (CanTransmitMsg::isOnPort(*output, port) || CanRequestItem::isOnPort(*output, port))
                known.insert(readCanId(*output, canOutputId).value_or(CanId()));
    const RCPtr<SetupItem> equipment = getCanPortItem(setup, port);
    for (uint32_t index = 0; equipment && index < equipment->itemCount(TID_SOURCE); ++index)
        if (const auto id = readCanId(*equipment->itemAt(TID_SOURCE, index), canOutputId)) known.insert(*id);
    return known;
}

bool supportsCanTransmit(const DisplayTypeInfo& display, CanTransmitFormat format) {
    return (format == CanTransmitFormat::Dbc ? display.canTransmitDbc : display.canTransmitByteAligned)
        .canBeAvailable();
}

// Testing the preferred format is enough: it is byte-aligned only if DBC isn't supported, so the
// result is false only if both are unsupported.
bool supportsCanTransmit(const DisplayTypeInfo& display) {
    return supportsCanTransmit(display, preferredCanTransmitFormat(display));
}

CanTransmitFormat preferredCanTransmitFormat(const DisplayTypeInfo& display) {
    return supportsCanTransmit(display, CanTransmitFormat::Dbc) ? CanTransmitFormat::Dbc
                                                                : CanTransmitFormat::ByteAligned;
}

// Above 8 bytes the steps widen: 9 gives 12, 33 gives 48, and 49 or more gives 64. Negative counts
// give 0.
uint8_t roundUpToCanFdLength(int byteCount) {
    for (const int length : {0, 1, 2, 3, 4, 5, 6, 7, 8, 12, 16, 20, 24, 32, 48})
        if (length >= byteCount) return uint8_t(length);
    return CanBitField::fdBytes;
}

// ---- Creating and removing

CanTransmitMsg::CanTransmitMsg(const RCPtr<SetupItem>& item)
    : channel(item && item->isValid() && formatOfChannel(*item) ? item : nullptr) {}

CanTransmitMsg CanTransmitMsg::create(Setup& setup, uint32_t port, const String& name, CanId id,
                                      uint8_t rateCode) {
    const DisplayTypeInfo& display = setup.getDisplayType();
    if (!supportsCanTransmit(display))
        throw quor::Exception(translate("CAN transmit is not supported by this display"));
    // New messages try byte-aligned first, the reverse of `preferredCanTransmitFormat`. The test
    // above guarantees that DBC is supported when this falls back to it.
    const CanTransmitFormat format = supportsCanTransmit(display, CanTransmitFormat::ByteAligned)
                                         ? CanTransmitFormat::ByteAligned
                                         : CanTransmitFormat::Dbc;
    return runAsStep(setup, translate("Create CAN transmit output"), [&] {
        // The sensor is fetched inside the step, so that one added for this message belongs to the
        // same undo step.
        const RCPtr<SetupItem> sensor = findOrAddFormatItem(setup, format);
        const RCPtr<SetupItem> item = setup.getInfoItem()->appendItem(TID_OUTPUT);
        item->setString(VID_NAME, name);
        item->insertValueT<uint8_t>(VID_CAN_PORT, uint8_t(port));
        item->insertValueT<bool>(VID_HIDDEN, true);
        item->setReference(RID_SENSOR, sensor);
        writeCanId(*item, canOutputId, id);
        item->insertValueT<uint8_t>(VID_ABS_RATE, rateCode);
        item->insertValueT<uint8_t>(VID_CAN_DLC, CanBitField::classicBytes);
        monitorNewChannel(item);

        const CanTransmitMsg message(item);
        // Reads the item back through the new handle. The port is stored in 8 bits, so port 256
        // would read as 0 and fail here.
        if (!message || message.port() != port)
            throw quor::InternalException("Unexpected failure to create CAN transmit message (3)");
        return message;
    });
}

CanTransmitMsg CanTransmitMsg::createLike(Setup& setup, const CanTransmitMsg& like, uint32_t port,
                                          const NamePattern& names) {
    // This test comes before the step, so a refused port leaves the setup unchanged.
    if (isCanPortProtected(setup, int(port)))
        throw quor::Exception(translate("Cannot add messages to a protected model IPC port."));
    return runAsStep(setup, translate("Create CAN transmit output"), [&] {
        // The name and identifier are arguments, so both are chosen before the new item exists and
        // can't clash with it.
        const CanTransmitMsg message = create(setup, port, makeUniqueName(setup, TID_OUTPUT, names),
                                              freeCanId(setup, port), like ? like.rate() : usualRate);
        // Both lookups must find the new item. `setName`, for one, renames through the unified
        // channel.
        if (!channelOfItem(message.item()))
            throw quor::InternalException("Unexpected failure to create CAN transmit message");
        if (!unifiedChannelOfItem(message.item()))
            throw quor::InternalException("Unexpected failure to create CAN transmit message (2)");
        return message;
    });
}

NamePattern CanTransmitMsg::usualNames(uint32_t port) {
    // Ports count from 0 but names from 1, so port 0 gives the prefix "CAN Tx1-".
    return {.prefix = String("CAN Tx%0-").arg(port + 1)};
}

CanTransmitMsg CanTransmitMsg::createOnPort(Setup& setup, const CanTransmitMsg& like, uint32_t port) {
    return createLike(setup, like, port, usualNames(port));
}

std::vector<CanTransmitMsg> CanTransmitMsg::listAll(const Setup& setup) {
    // Finds the messages by their shared sensors, as there may be very many other channels.
    std::vector<CanTransmitMsg> found;
    // The parent of each reference is the candidate channel. The constructor leaves the handle
    // empty if that parent is no message, and empty handles are dropped.
    for (const uint16_t format : {TID_CAN_OUTPUT_SSR, TID_CAN_TRANSMIT})
        for (const RCPtr<SetupItem>& sensor : setup.getInfoItem()->getGroup(format)->items())
            for (const RCPtr<SetupItem>& reference : sensor->getReferrers())
                if (const CanTransmitMsg message(reference->getParent()); message) found.push_back(message);
    // The loops yield byte-aligned messages before DBC ones, so sorting is needed to get the order
    // of the channels.
    std::ranges::sort(found, {},
                      [](const CanTransmitMsg& message) { return message.item()->indexInGroup(); });
    return found;
}

std::vector<CanTransmitMsg> CanTransmitMsg::listOnPort(const Setup& setup, uint32_t port) {
    std::vector<CanTransmitMsg> found = listAll(setup);
    std::erase_if(found, [port](const CanTransmitMsg& message) { return message.port() != port; });
    return found;
}

bool CanTransmitMsg::isOnPort(const SetupItem& item, uint32_t port) {
    // The port is read only from a valid message. If none is stored, the message counts as being
    // on port 0, which agrees with `port`.
    return item.isValid() && formatOfChannel(item) && item.getValueOr<uint8_t>(VID_CAN_PORT, 0) == port;
}

void CanTransmitMsg::remove() const {
    if (!*this) return;
    const SetupUndoScope scope(*channel, translate("Remove CAN Transmit Message %0").arg(name()));
    // Going backwards keeps the lower indexes valid while signals disappear. The channel goes last
    // because the signals are reached through it.
    for (int index = signalCount() - 1; index >= 0; --index) signalAt(index).remove();
    removeChannelItem(*channel);
}

// ---- Identity

template <Velmora5::StoredNumber T>
T CanTransmitMsg::read(uint16_t vid, T fallback) const {
    // The fallback covers both an empty handle and an item that lacks the value.
    return *this ? channel->getValueOr<T>(vid, fallback) : fallback;
}

template <Velmora5::StoredNumber T>
void CanTransmitMsg::write(uint16_t vid, T value, const String& undoText) const {
    // This must precede the undo scope, which dereferences the channel.
    if (!*this) return;
    const SetupUndoScope scope(*channel, undoText);
    channel->changeValueT<T>(vid, value);
}

String CanTransmitMsg::name() const {
    return *this ? channel->getString(VID_NAME) : String();
}

void CanTransmitMsg::setName(const String& newName) const {
    // An unchanged name returns before the scope opens, so it makes no undo step.
    if (!*this || newName == name()) return;
    const SetupUndoScope scope(*channel, translate("Set CAN Transmit Message Name"));
    // A channel that belongs to a unified channel is renamed through the model, which handles the
    // whole family. The item's own name is set directly only if there is no such family.
    if (UnifiedChannel* const family = unifiedChannelOfItem(channel))
        family->getSetup().part<UnifiedChannelModel>().renameChannel(*family, newName);
    else
        channel->setName(newName);
}

uint32_t CanTransmitMsg::port() const {
    return read<uint8_t>(VID_CAN_PORT, 0);
}

CanTransmitFormat CanTransmitMsg::format() const {
    // An empty handle reports byte-aligned, so `signalTid` still has a definite result for it.
    return (*this ? formatOfChannel(*channel) : std::nullopt).value_or(CanTransmitFormat::ByteAligned);
}

void CanTransmitMsg::setFormat(CanTransmitFormat newFormat) const {
    // Signals block the change because `signalTid` follows the format. Existing TID_GROUP items
    // would no longer be found once it returned TID_SIGNAL.
    if (!*this || isPredefined() || signalCount() > 0) return;
    Setup& setup = channel->getSetup();
    if (!supportsCanTransmit(setup.getDisplayType(), newFormat)) return;
    // The scope covers the setup and not just the channel, as the shared sensor may be added
    // outside the channel.
    const SetupUndoScope scope(setup, translate("Set CAN transmit message format"));
    channel->setReference(RID_SENSOR, findOrAddFormatItem(setup, newFormat));
}

bool CanTransmitMsg::isPredefined() const {
    return *this && channel->isPredefined();
}

void CanTransmitMsg::setPredefined() const {
    if (*this) channel->changeValueT<bool>(VID_PREDEFINED, true);
}

bool CanTransmitMsg::isProtected() const {
    return *this && isProtectedModelTransmit(*channel);
}

// ---- The frame

bool CanTransmitMsg::isEnabled() const {
    // A message without the stored value counts as enabled.
    return read(VID_ENABLED, true);
}

void CanTransmitMsg::setEnabled(bool isOn) const {
    write(VID_ENABLED, isOn,
          translate(isOn ? "Enable CAN Transmit message" : "Disable CAN Transmit message"));
}

CanId CanTransmitMsg::canId() const {
    // An unreadable identifier gives the same CanId() as an empty handle, so callers can't tell
    // the two apart.
    return *this ? readCanId(*channel, canOutputId).value_or(CanId()) : CanId();
}

void CanTransmitMsg::setCanId(CanId id) const {
    if (!*this) return;
    const SetupUndoScope scope(*channel, translate("Set CAN Transmit Message CAN ID"));
    writeCanId(*channel, canOutputId, id);
}

bool CanTransmitMsg::isCanFd() const {
    return read(VID_PROTOCOL_TYPE, classicTransmitProtocol) == fdTransmitProtocol;
}

// With 64 bytes stored, switching to classic makes `payloadLength` 8 while `dlc` stays 64.
// Switching back makes all 64 bytes count again.
void CanTransmitMsg::setCanFd(bool isOn) const {
    write(VID_PROTOCOL_TYPE, isOn ? fdTransmitProtocol : classicTransmitProtocol,
          translate("Set CAN Transmit Message 'CAN FD': %0").arg(isOn));
}

bool CanTransmitMsg::isBrs() const {
    // On if nothing is stored. The flag is independent of `isCanFd`, so a classic message can
    // return true here.
    return read(VID_CANFD_BRS_ENABLED, true);
}

void CanTransmitMsg::setBrs(bool isOn) const {
    write(VID_CANFD_BRS_ENABLED, isOn,
          translate("Set CAN Transmit Message 'Baud Rate Switch': %0").arg(isOn));
}

bool CanTransmitMsg::isWaitForAll() const {
    return read(VID_BOOL, true);
}

void CanTransmitMsg::setWaitForAll(bool isOn) const {
    write(VID_BOOL, isOn, translate("Set CAN Transmit Message 'Wait for All': %0").arg(isOn));
}

uint8_t CanTransmitMsg::rate() const {
    return read<uint8_t>(VID_ABS_RATE, 0);
}

void CanTransmitMsg::setRate(uint8_t code) const {
    write(VID_ABS_RATE, code, translate("Set CAN Transmit Message Rate"));
}

uint32_t CanTransmitMsg::ratePeriodMs() const {
    // The `::` is needed, because the member of the same name hides the free function.
    return ::ratePeriodMs(rate());
}

uint8_t CanTransmitMsg::dlc() const {
    return read<uint8_t>(VID_CAN_DLC, CanBitField::classicBytes);
}

void CanTransmitMsg::setDlc(uint8_t byteCount) const {
    // The limit depends on the current protocol: 20 bytes become 8 in a classic frame and stay 20
    // in CAN FD. For more than 8 bytes, call `setCanFd` first.
    write(VID_CAN_DLC, roundUpToCanFdLength(std::min<int>(byteCount, capacity())),
          translate("Set CAN Transmit Message DLC"));
}

int CanTransmitMsg::capacity() const {
    return isCanFd() ? CanBitField::fdBytes : CanBitField::classicBytes;
}

// ---- The signals

int CanTransmitMsg::signalCount() const {
    return *this ? int(channel->itemCount(signalTid())) : 0;
}

CanTransmitSignal CanTransmitMsg::signalAt(int index) const {
    // A negative index must be caught before the cast, which would turn -1 into 4294967295.
    return CanTransmitSignal(*this && index >= 0 ? channel->itemAt(signalTid(), uint32_t(index)) : nullptr);
}

std::vector<CanTransmitSignal> CanTransmitMsg::signals() const {
    std::vector<CanTransmitSignal> all;
    // The group can be null, for instance for an empty handle, and the list then stays empty.
    if (const RCPtr<SetupGroup> group = *this ? channel->findGroup(signalTid()) : nullptr)
        for (const RCPtr<SetupItem>& item : group->items()) all.emplace_back(item);
    return all;
}

std::vector<String> CanTransmitMsg::dbcIdentifiers() const {
    std::vector<String> names;
    // One set serves the whole loop, so names are unique across the message. The result has the
    // order of `signals`, which lets callers match names by index.
    std::set<std::string> used;
    for (const CanTransmitSignal& signal : signals()) {
        const String typed = signal.identifier();
        const std::string name = toDbcIdentifier(typed.empty() ? signal.defaultName() : typed);
        names.emplace_back(uniqueDbcIdentifier(name, used));
    }
    return names;
}

CanMessageLayout CanTransmitMsg::layout() const {
    if (!*this) return {};
    CanMessageLayout drawn{.fields = {}, .isCanFd = isCanFd(), .usedBytes = payloadLength()};
    for (const CanTransmitSignal& signal : signals()) {
        // A DBC signal without a channel shows its identifier.
        const bool isNameless =
            signal.isDbcSignal() && !signal.isNamedByEncoding() && !signal.sourceChannel();
        const String name = isNameless ? signal.identifier() : String();
        drawn.fields.push_back({name.empty() ? signal.defaultName() : name, signal.bits()});
    }
    return drawn;
}

CanTransmitSignal CanTransmitMsg::addSignal(int referenceIndex, std::optional<CanTransmitType> type) const {
    if (!*this) return {};
    const CanTransmitSignal reference = signalAt(referenceIndex);
    // Read before the insertion, after which the new signal could itself be the last. In a message
    // without signals the index is -1, and the position comes from an empty signal.
    const uint16_t lastPosition = signalAt(signalCount() - 1).position();
    const SetupUndoScope scope(*channel, translate("Add CAN transmit signal"));
    const CanTransmitSignal added(
        channel->insertItem(signalTid(), uint32_t(reference ? referenceIndex + 1 : signalCount())));
    // The shape is copied first and then overridden, either by the requested type or by the usual
    // integer. The latter also replaces a copied type that no channel feeds, since such a type
    // suits only special signals.
    copySignalShape(added, reference);
    if (type)
        added.setType(*type);
    else if (!reference || !reference.typeInfo().isFedByChannel())
        makeUsualInteger(added);
    // The search uses the length and byte order of the new signal, so it must follow all changes
    // to its shape.
    const std::optional<int> startBit = findFreeStartBit(added, reference);
    // Start bit 24 is stored as 24 in a DBC signal and as byte 3 in a byte-aligned one. If no
    // place is free, the signal shares the position of the former last one.
    added.setPosition(startBit ? uint16_t(*startBit / (added.isDbcSignal() ? 1 : 8)) : lastPosition);
    return added;
}

std::vector<CanTransmitSignal> CanTransmitMsg::addChannelSignals(
    int referenceIndex, std::span<const RCPtr<SetupItem>> channels) const {
    if (!*this) return {};
    return runAsStep(channel->getSetup(), translate("Add CAN transmit signal"), [&] {
        std::vector<CanTransmitSignal> added;
        for (const RCPtr<SetupItem>& source : channels) {
            added.push_back(addSignal(referenceIndex));
            added.back().setSourceChannel(source);
            // Each signal becomes the reference of the next. From index 2, three channels land at
            // 3, 4 and 5; a fixed index would reverse their order. From -1, the first is appended
            // and the others follow it.
            referenceIndex = added.back().item()->indexInGroup();
        }
        return added;
    });
}

CanTransmitSignal CanTransmitMsg::addSpecialSignal(int referenceIndex, CanTransmitType type) const {
    if (!*this) return {};
    const SetupUndoScope scope(*channel, translate("Add CAN transmit signal"));
    const CanTransmitSignal added = addSignal(referenceIndex, type);
    // A byte-aligned special signal always gets a source channel here, but a DBC one only if its
    // content is the time. The type must therefore be set already, which `addSignal` does.
    if (!isDbcFormat() || added.typeInfo().content == CanTransmitTypeInfo::Content::Time)
        added.setSourceChannel(findEverPresentChannel(channel->getSetup()));
    return added;
}
