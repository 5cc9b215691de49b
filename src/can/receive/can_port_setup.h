#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "can/layout/can_message_layout.h"
#include "can/receive/can_setup_signal.h"

struct DisplayTypeInfo;

/// The signals of one identifier on one port, in the order of the channels. The first speaks for all.
struct CanMessage {
    std::vector<CanSetupSignal> signals;

    quor::CanId canId() const { return signals.empty() ? quor::CanId() : signals.front().canId(); }
    bool isCanFd() const { return !signals.empty() && signals.front().isCanFd(); }
    /// In bytes.
    int length() const { return isCanFd() ? quor::CanBitField::fdBytes : quor::CanBitField::classicBytes; }
    /// A field for each signal, in their order. One whose layout is secret has no bits.
    CanMessageLayout layout() const;
};

/// A speed that a bus can have.
struct CanBitRate {
    uint8_t code;
    uint32_t bitsPerSecond;
    const char* text; ///< as files hold it
};
/// The fastest first.
std::span<const CanBitRate> canBitRates();
/// "500 kbit/s"
quor::String formatBitRate(uint32_t bitsPerSecond);

/// Whether a display keeps an identifier for itself.
bool isReservedCanId(const DisplayTypeInfo& display, quor::CanId id);

/// Which kind of signals a port has, and so which columns its tables have.
enum class CanSignalMode : uint16_t { Can = 1, CanFd = 2, Obdii = 7 };

/// The settings of one of the display's CAN ports, and what is received there. It is a view of the port's
/// connection. That of a port which the setup lacks answers defaults and takes no values.
///
/// Setters write only what changes, and belong to the caller's undo step.
class CanPortSetup {
  public:
    CanPortSetup() = default;
    /// Ports count from 0.
    CanPortSetup(const Setup& setup, uint32_t port);
    explicit CanPortSetup(quor::RCPtr<SetupItem> connection) : connection(std::move(connection)) {}

    explicit operator bool() const { return connection && connection->isValid(); }
    const quor::RCPtr<SetupItem>& item() const { return connection; }
    /// -1 for no port.
    int port() const { return *this ? connection->indexInGroup() : -1; }
    /// Whether it leads to a processor inside the display, and has no wires.
    bool isVirtual() const;
    /// Whether a model package protects it.
    bool isProtected() const;
    CanSignalMode signalMode() const;

    // The bus

    uint8_t bitRateCode() const;
    void setBitRateCode(uint8_t code) const;
    /// In bits per second; 0 for an unknown code.
    uint32_t bitRate() const;
    /// "500k", or "?3" for an unknown code.
    quor::String bitRateText() const;
    /// False, and nothing changes, for a text that no rate has.
    bool setBitRateText(const quor::String& text) const;
    /// Of the data of CAN FD frames, as it is stored; 0 switches CAN FD off.
    uint32_t dataBitRate() const;
    void setDataBitRate(uint32_t bitsPerSecond) const;
    /// The same, but 0 where the port can't have one.
    uint32_t fdDataBitRate() const;
    bool isTerminationEnabled() const;
    void setTerminationEnabled(bool isOn) const;

    // Receiving

    bool monitorAllDefined() const;
    void setMonitorAllDefined(bool isOn) const;
    bool monitorAny() const;
    void setMonitorAny(bool isOn) const;
    /// After how many milliseconds of silence the display warns.
    std::optional<uint32_t> noRxTimeout() const;
    void setNoRxTimeout(std::optional<uint32_t> milliseconds) const;
    /// The bits of an identifier that count.
    std::optional<quor::CanId> addressMask() const;
    void setAddressMask(std::optional<quor::CanId> mask) const;
    bool isObdiiMode() const;
    /// The signals stay. `setPortMode` removes them.
    void setObdiiMode(bool isOn) const;

    /// Also true for a channel that isn't received at all.
    bool belongsToPort(const Channel& channel) const;
    /// In the order of the channels; protected ones too.
    std::vector<CanSetupSignal> signals() const;
    /// In the order of their first signals.
    std::vector<CanMessage> messages() const;

    // Sending. `quor::CanId::none()` stands for no identifier.

    quor::CanId statusTxId() const;
    void setStatusTxId(quor::CanId id) const;
    /// Seconds until the requests go out that are sent once.
    uint16_t transmitDelay() const;
    void setTransmitDelay(uint16_t seconds) const;

    // XCP, by which the display reads from one device on one of its ports

    bool isXcpAvailable() const;
    bool isXcpEnabled() const { return !xcpDeviceTxId().isNone() || !xcpDeviceRxId().isNone(); }
    quor::CanId xcpDeviceTxId() const;
    quor::CanId xcpDeviceRxId() const;
    /// Answers why it can't be, and writes nothing then; else an empty text.
    quor::String enableXcp(quor::CanId deviceTxId, quor::CanId deviceRxId) const;
    void disableXcp() const;
    /// What is wrong with the stored identifiers; empty when nothing is, or XCP is off.
    quor::String xcpError() const;

  private:
    template <Velmora5::StoredNumber T>
    std::optional<T> read(uint16_t vid) const;
    /// Nothing deletes the value.
    template <Velmora5::StoredNumber T>
    void write(uint16_t vid, std::optional<T> value) const;
    quor::CanId readId(uint16_t vid) const;
    void writeId(uint16_t vid, quor::CanId id) const;
    quor::String refusalOfXcp(quor::CanId deviceTxId, quor::CanId deviceRxId) const;

    quor::RCPtr<SetupItem> connection;
};

/// Those of a setup's connections that are CAN buses, in their order.
std::vector<CanPortSetup> listCanConnections(const Setup& setup);
