#include "can/receive/can_port_setup.h"

#include <algorithm>
#include <unordered_map>

#include "framework/base/translate.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/can_port_items.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/store/can_identifiers.h"

using quor::CanId;
using quor::String;

namespace {

constexpr CanBitRate bitRateTable[] = {{2, 1000000, "1M"},  {4, 500000, "500k"}, {6, 250000, "250k"},
                                       {1, 160000, "160k"}, {8, 125000, "125k"}, {7, 100000, "100k"}};

const CanBitRate* findBitRate(uint8_t code) {
    const auto* const found = std::ranges::find(bitRateTable, code, &CanBitRate::code);
    return found == std::end(bitRateTable) ? nullptr : found;
}

constexpr CanIdPlace addressMaskPlace{VID_ADDRESS_MASK_16, VID_ADDRESS_MASK_32, true, false};

/// Converts the bits of a CanId into those that a port stores, and back. The port marks an extended
/// identifier in the highest bit.
uint32_t exchangeIdFlags(uint32_t bits) {
    constexpr uint32_t both = CanId::extendedFlag | CanId::errorFlag;
    const bool differ = (bits & both) != 0 && (bits & both) != both;
    return differ ? bits ^ both : bits;
}

std::vector<CanPortSetup> allConnections(const Setup& setup) {
    std::vector<CanPortSetup> ports;
    for (uint32_t port = 0; port < setup.getInfoItem()->itemCount(TID_CONNECTION); ++port)
        ports.emplace_back(setup, port);
    return ports;
}

} // namespace

CanMessageLayout CanMessage::layout() const {
    CanMessageLayout layout;
    layout.isCanFd = isCanFd();
    if (!signals.empty()) layout.usedBytes = length();
    for (const CanSetupSignal& signal : signals) {
        CanMessageLayout::Field& field = layout.fields.emplace_back();
        field.name = signal.name();
        if (!signal.hasLayout()) continue;
        field.bits = signal.place().bitField();
        field.comment = signal.comment();
        if (signal.multiplexing().isMultiplexed()) field.multiplexValue = signal.multiplexing().value().index;
    }
    return layout;
}

bool isReservedCanId(const DisplayTypeInfo& display, quor::CanId id) {
    return std::ranges::any_of(display.reservedCanIds, [id](const auto& range) {
        if (range.first >= range.last) return id == range.first;
        return id.isExtended() == range.first.isExtended() && id.number() >= range.first.number() &&
               id.number() <= range.last.number();
    });
}

String formatBitRate(uint32_t bitsPerSecond) {
    if (bitsPerSecond % 1000000 == 0) return String("%0 Mbit/s").arg(bitsPerSecond / 1000000);
    return String("%0 kbit/s").arg(bitsPerSecond / 1000);
}

std::span<const CanBitRate> canBitRates() {
    return bitRateTable;
}

std::vector<CanPortSetup> listCanConnections(const Setup& setup) {
    constexpr uint8_t virtualBusCode = 255;
    std::vector<CanPortSetup> ports = allConnections(setup);
    std::erase_if(ports, [](const CanPortSetup& port) {
        return !port.item()->hasValue(VID_CAN_LOAD_ENABLED) && port.bitRate() == 0 &&
               port.bitRateCode() != virtualBusCode;
    });
    return ports;
}

CanPortSetup::CanPortSetup(const Setup& setup, uint32_t port) : connection(getConnectionItem(setup, port)) {}

template <Velmora5::StoredNumber T>
std::optional<T> CanPortSetup::read(uint16_t vid) const {
    return *this ? connection->getValueTP<T>(vid) : std::nullopt;
}

template <Velmora5::StoredNumber T>
void CanPortSetup::write(uint16_t vid, std::optional<T> value) const {
    if (!*this) return;
    if (value)
        connection->changeValueT<T>(vid, *value);
    else
        connection->deleteValue(vid);
}

CanId CanPortSetup::readId(uint16_t vid) const {
    const std::optional<uint32_t> stored = read<uint32_t>(vid);
    return stored ? CanId(exchangeIdFlags(*stored)) : CanId::none();
}

void CanPortSetup::writeId(uint16_t vid, CanId id) const {
    write<uint32_t>(vid, id.isNone() ? std::nullopt : std::optional(exchangeIdFlags(id.bits())));
}

bool CanPortSetup::isVirtual() const {
    return *this && connection->getSetup().getDisplayType().hasCanPortName(uint32_t(port()));
}

bool CanPortSetup::isProtected() const {
    return *this && isCanPortProtected(connection->getSetup(), port());
}

CanSignalMode CanPortSetup::signalMode() const {
    if (isVirtual()) return CanSignalMode::CanFd;
    if (isObdiiMode()) return CanSignalMode::Obdii;
    return fdDataBitRate() != 0 ? CanSignalMode::CanFd : CanSignalMode::Can;
}

// ---- The bus

uint8_t CanPortSetup::bitRateCode() const {
    return read<uint8_t>(VID_CONNECTION).value_or(0);
}

void CanPortSetup::setBitRateCode(uint8_t code) const {
    write<uint8_t>(VID_CONNECTION, code);
}

uint32_t CanPortSetup::bitRate() const {
    const CanBitRate* const rate = findBitRate(bitRateCode());
    return rate ? rate->bitsPerSecond : 0;
}

String CanPortSetup::bitRateText() const {
    const CanBitRate* const rate = findBitRate(bitRateCode());
    return rate ? String(rate->text) : "?" + quor::formatInteger(bitRateCode());
}

bool CanPortSetup::setBitRateText(const String& text) const {
    const auto* const rate =
        std::ranges::find_if(bitRateTable, [&](const CanBitRate& each) { return text == each.text; });
    if (rate == std::end(bitRateTable)) return false;
    setBitRateCode(rate->code);
    return true;
}

uint32_t CanPortSetup::dataBitRate() const {
    return read<uint32_t>(VID_CANFD_DATA_BIT_RATE).value_or(0);
}

void CanPortSetup::setDataBitRate(uint32_t bitsPerSecond) const {
    write<uint32_t>(VID_CANFD_DATA_BIT_RATE, bitsPerSecond);
}

uint32_t CanPortSetup::fdDataBitRate() const {
    return *this && connection->getSetup().getDisplayType().hasCANFD && !isVirtual() ? dataBitRate() : 0;
}

bool CanPortSetup::isTerminationEnabled() const {
    return read<uint8_t>(VID_CAN_LOAD_ENABLED).value_or(0) != 0;
}

void CanPortSetup::setTerminationEnabled(bool isOn) const {
    write<uint8_t>(VID_CAN_LOAD_ENABLED, isOn);
}

// ---- Receiving

bool CanPortSetup::monitorAllDefined() const {
    return read<uint8_t>(VID_MONITOR_ALL_USED_CAN).value_or(0) != 0;
}

void CanPortSetup::setMonitorAllDefined(bool isOn) const {
    write<uint8_t>(VID_MONITOR_ALL_USED_CAN, isOn);
}

bool CanPortSetup::monitorAny() const {
    return read<uint8_t>(VID_MONITOR_ANY_CAN).value_or(0) != 0;
}

void CanPortSetup::setMonitorAny(bool isOn) const {
    write<uint8_t>(VID_MONITOR_ANY_CAN, isOn);
}

std::optional<uint32_t> CanPortSetup::noRxTimeout() const {
    return read<uint32_t>(VID_TIMEOUT_MS_32);
}

void CanPortSetup::setNoRxTimeout(std::optional<uint32_t> milliseconds) const {
    write(VID_TIMEOUT_MS_32, milliseconds);
}

std::optional<CanId> CanPortSetup::addressMask() const {
    return *this ? readCanId(*connection, addressMaskPlace) : std::nullopt;
}

void CanPortSetup::setAddressMask(std::optional<CanId> mask) const {
    if (!*this) return;
    if (mask) return writeCanId(*connection, addressMaskPlace, *mask);
    connection->deleteValue(addressMaskPlace.standardVid);
    connection->deleteValue(addressMaskPlace.extendedVid);
}

bool CanPortSetup::isObdiiMode() const {
    return read<uint8_t>(VID_OBDII_PID).has_value();
}

void CanPortSetup::setObdiiMode(bool isOn) const {
    if (isOn != isObdiiMode()) write(VID_OBDII_PID, isOn ? std::optional<uint8_t>(0) : std::nullopt);
}

bool CanPortSetup::belongsToPort(const Channel& channel) const {
    const int channelPort = getCanPort(channel.item());
    return channelPort < 0 || channelPort == port();
}

std::vector<CanSetupSignal> CanPortSetup::signals() const {
    std::vector<CanSetupSignal> found;
    if (!*this) return found;
    for (const auto& channel : connection->getSetup().part<UnifiedChannelModel>().rows())
        if (passesFilter(ChannelFlag::Can, channel->flags()) && channel->item()->isValid() &&
            belongsToPort(*channel))
            found.emplace_back(channel->item());
    return found;
}

std::vector<CanMessage> CanPortSetup::messages() const {
    std::vector<CanMessage> found;
    std::unordered_map<uint32_t, size_t> places;
    for (CanSetupSignal& signal : signals()) {
        const auto [place, isNew] = places.try_emplace(signal.canId().bits(), found.size());
        if (isNew) found.emplace_back();
        found[place->second].signals.push_back(std::move(signal));
    }
    return found;
}

// ---- Sending

CanId CanPortSetup::statusTxId() const {
    return readId(VID_CAN_STATUS_TX_ID);
}

void CanPortSetup::setStatusTxId(CanId id) const {
    writeId(VID_CAN_STATUS_TX_ID, id);
}

uint16_t CanPortSetup::transmitDelay() const {
    return read<uint16_t>(VID_MILLISECS).value_or(0);
}

void CanPortSetup::setTransmitDelay(uint16_t seconds) const {
    write<uint16_t>(VID_MILLISECS, seconds);
}

// ---- XCP

bool CanPortSetup::isXcpAvailable() const {
    if (!*this) return false;
    const DisplayTypeInfo& display = connection->getSetup().getDisplayType();
    return display.hasXcp && port() < display.nCAN && !isVirtual();
}

CanId CanPortSetup::xcpDeviceTxId() const {
    return readId(VID_CAN_XCP_DEVICE_TX_ID);
}

CanId CanPortSetup::xcpDeviceRxId() const {
    return readId(VID_CAN_XCP_DEVICE_RX_ID);
}

String CanPortSetup::refusalOfXcp(CanId deviceTxId, CanId deviceRxId) const {
    if (!*this) return quor::translate("XCP requires a physical CAN port.");
    if (!isXcpAvailable())
        return quor::translate("XCP is only supported on physical CAN ports of this display.");
    if (!deviceTxId.isValid() || !deviceRxId.isValid())
        return quor::translate("XCP requires valid device TX and RX CAN IDs.");
    for (const CanPortSetup& other : allConnections(connection->getSetup()))
        if (other.connection != connection && other.isXcpEnabled())
            return quor::translate("XCP can only be enabled on one CAN port.");
    return {};
}

String CanPortSetup::enableXcp(CanId deviceTxId, CanId deviceRxId) const {
    String refusal = refusalOfXcp(deviceTxId, deviceRxId);
    if (refusal.empty()) {
        writeId(VID_CAN_XCP_DEVICE_TX_ID, deviceTxId);
        writeId(VID_CAN_XCP_DEVICE_RX_ID, deviceRxId);
    }
    return refusal;
}

void CanPortSetup::disableXcp() const {
    writeId(VID_CAN_XCP_DEVICE_TX_ID, CanId::none());
    writeId(VID_CAN_XCP_DEVICE_RX_ID, CanId::none());
}

String CanPortSetup::xcpError() const {
    return isXcpEnabled() ? refusalOfXcp(xcpDeviceTxId(), xcpDeviceRxId()) : String();
}
