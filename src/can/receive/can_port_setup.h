#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "can/layout/can_message_layout.h"
#include "can/receive/can_setup_signal.h"

struct DisplayTypeInfo;

/// The signals of one identifier on a port, in the order of the channels. The identifier and the kind of
/// frame are those of the first signal.
struct CanMessage {
    std::vector<CanSetupSignal> signals;

    quor::CanId canId() const { return signals.empty() ? quor::CanId() : signals.front().canId(); }
    bool isCanFd() const { return !signals.empty() && signals.front().isCanFd(); }
    /// Returns the greatest length of the frame's data in bytes.
    int length() const { return isCanFd() ? quor::CanBitField::fdBytes : quor::CanBitField::classicBytes; }
    /// Returns the layout, with a field for each signal in the same order. The field of a signal with a
    /// secret layout has no bits.
    CanMessageLayout layout() const;
};

/// A bit rate that a bus can have.
struct CanBitRate {
    uint8_t code;
    uint32_t bitsPerSecond;
    const char* text; ///< the text for the bit rate in files
};
/// Returns all bit rates, the fastest first.
std::span<const CanBitRate> canBitRates();
/// Returns a text such as "500 kbit/s".
quor::String formatBitRate(uint32_t bitsPerSecond);

/// True if only the display's own channels may use an identifier.
bool isReservedCanId(const DisplayTypeInfo& display, quor::CanId id);

/// The kind of signals that a port has. It determines the columns of the port's tables.
enum class CanSignalMode : uint16_t { Can = 1, CanFd = 2, Obdii = 7 };

/// The settings and the received signals of one of the display's CAN ports. This class gives access to the
/// port's connection in the setup. If the setup doesn't have the port, getters return defaults, and setters
/// do nothing.
///
/// The caller of a setter makes the undo step.
class CanPortSetup {
  public:
    CanPortSetup() = default;
    /// Ports count from 0.
    CanPortSetup(const Setup& setup, uint32_t port);
    explicit CanPortSetup(quor::RCPtr<SetupItem> connection) : connection(std::move(connection)) {}

    explicit operator bool() const { return connection && connection->isValid(); }
    const quor::RCPtr<SetupItem>& item() const { return connection; }
    /// Returns the port's number; -1 if the setup doesn't have the port.
    int port() const { return *this ? connection->indexInGroup() : -1; }
    /// True if the port has no wires, but leads to a processor inside the display.
    bool isVirtual() const;
    /// True if a model package protects the port.
    bool isProtected() const;
    CanSignalMode signalMode() const;

    // The bus

    uint8_t bitRateCode() const;
    void setBitRateCode(uint8_t code) const;
    /// Returns the bit rate in bits per second; 0 for an unknown code.
    uint32_t bitRate() const;
    /// Returns a text such as "500k", or "?3" for the unknown code 3.
    quor::String bitRateText() const;
    /// Returns false for an unknown text.
    bool setBitRateText(const quor::String& text) const;
    /// The stored bit rate for the data of CAN FD frames. 0 switches CAN FD off.
    uint32_t dataBitRate() const;
    void setDataBitRate(uint32_t bitsPerSecond) const;
    /// Returns the bit rate for the data of CAN FD frames; 0 if the port doesn't use CAN FD.
    uint32_t fdDataBitRate() const;
    bool isTerminationEnabled() const;
    void setTerminationEnabled(bool isOn) const;

    // Receiving

    bool monitorAllDefined() const;
    void setMonitorAllDefined(bool isOn) const;
    bool monitorAny() const;
    void setMonitorAny(bool isOn) const;
    /// The time without frames after which the display warns, in milliseconds. Empty if the setup has none.
    std::optional<uint32_t> noRxTimeout() const;
    void setNoRxTimeout(std::optional<uint32_t> milliseconds) const;
    /// The mask selects the bits of an identifier that matter. Empty if there is no mask.
    std::optional<quor::CanId> addressMask() const;
    void setAddressMask(std::optional<quor::CanId> mask) const;
    bool isObdiiMode() const;
    /// Switches the OBD-II mode on or off. Keeps the signals, unlike `setPortMode`.
    void setObdiiMode(bool isOn) const;

    /// True if a channel is received on this port, or isn't received by CAN at all.
    bool belongsToPort(const Channel& channel) const;
    /// Returns the port's signals in the order of the channels, including protected ones.
    std::vector<CanSetupSignal> signals() const;
    /// Returns the port's messages in the order of their first signals.
    std::vector<CanMessage> messages() const;

    // Sending. `quor::CanId::none()` stands for no identifier.

    quor::CanId statusTxId() const;
    void setStatusTxId(quor::CanId id) const;
    /// The seconds between the display's start and the requests that are sent only once.
    uint16_t transmitDelay() const;
    void setTransmitDelay(uint16_t seconds) const;

    // XCP. The display can read from one XCP device, on one of its ports.

    bool isXcpAvailable() const;
    bool isXcpEnabled() const { return !xcpDeviceTxId().isNone() || !xcpDeviceRxId().isNone(); }
    quor::CanId xcpDeviceTxId() const;
    quor::CanId xcpDeviceRxId() const;
    /// Switches XCP on, and returns an empty text. If that isn't possible, returns the reason and changes
    /// nothing.
    quor::String enableXcp(quor::CanId deviceTxId, quor::CanId deviceRxId) const;
    void disableXcp() const;
    /// Returns what is wrong with the XCP settings. Empty if nothing is wrong, or if XCP is off.
    quor::String xcpError() const;

  private:
    template <Velmora5::StoredNumber T>
    std::optional<T> read(uint16_t vid) const;
    /// Writes a value, or deletes it if `value` is empty.
    template <Velmora5::StoredNumber T>
    void write(uint16_t vid, std::optional<T> value) const;
    quor::CanId readId(uint16_t vid) const;
    void writeId(uint16_t vid, quor::CanId id) const;
    quor::String refusalOfXcp(quor::CanId deviceTxId, quor::CanId deviceRxId) const;

    quor::RCPtr<SetupItem> connection;
};

/// Returns the connections of a setup that are CAN buses, in their order.
std::vector<CanPortSetup> listCanConnections(const Setup& setup);
