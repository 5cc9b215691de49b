#pragma once

#include <concepts>

#include "can/ports/ftdi_port.h"

namespace quor {

/// A serial port whose control lines, such as RTS and CTS, can be set and read. An example is
/// `WithControlLines<FtdiPort>`.
template <std::derived_from<SerialPort> Port>
class WithControlLines : public Port {
  public:
    using LineControl = platform::LineControl;
    // The bits of `modemStatus`.
    static constexpr uint32_t clearToSend = 0x10, dataSetReady = 0x20, ring = 0x40, carrier = 0x80;

    using Port::Port;

    CommsResult setControlLine(LineControl action) {
        const bool isFlowControl = action == LineControl::Xoff || action == LineControl::Xon;
        if (isFlowControl && std::derived_from<Port, FtdiPort>) return CommsError::DriverFailed;
        return callLine([&](platform::SerialLine& line) { line.control(action); });
    }
    /// Returns the state of the lines; 0 if it can't be read.
    uint32_t modemStatus() {
        const auto locked = this->lockIo();
        platform::ModemLines lines;
        callLine([&](const platform::SerialLine& line) { lines = line.modemLines(); });
        return (lines.clearToSend ? clearToSend : 0) | (lines.dataSetReady ? dataSetReady : 0) |
               (lines.ring ? ring : 0) | (lines.carrier ? carrier : 0);
    }

    CommsCount write(std::span<const uint8_t> bytes) override {
        const CommsCount written = Port::write(bytes);
        if (pulsesRtsAfterWrite && !failed(written.result) &&
            this->currentSettings().flowControl == platform::FlowControl::None)
            callLine([](platform::SerialLine& line) {
                line.drain();
                line.control(LineControl::SetRts);
                line.control(LineControl::ClearRts);
            });
        return written;
    }

    bool pulsesRtsAfterWrite = false; ///< has no effect if the port uses flow control

  private:
    template <class Call>
    CommsResult callLine(Call call) {
        if (!this->line) return CommsError::DriverFailed;
        try {
            call(*this->line);
            return {};
        } catch (const std::system_error&) {
            return CommsError::DriverFailed;
        }
    }
};

} // namespace quor
