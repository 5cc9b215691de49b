#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <mutex>
#include <span>
#include <vector>

#include "can/ports/port.h"
#include "framework/base/flags.h"

namespace quor {

enum class CommsError : uint32_t {
    // Of serial lines
    ReceiveOverrun = 0x1,
    Overrun = 0x2,
    Parity = 0x4,
    Framing = 0x8,
    Break = 0x10,
    TransmitBufferFull = 0x100,

    Timeout = 0x01000000,
    ParityUnsupported = 0x02000000,
    Refused = 0x04000000, ///< to open, or to take settings
    NotOpen = 0x10000000,
    UsbOpenFailed = 0x20000000,
    DriverFailed = 0x40000000,
    Incomplete = 0x80000000, ///< some bytes have been moved
};

/// Empty for success.
using CommsResult = Flags<CommsError>;
constexpr CommsResult operator|(CommsError left, CommsError right) {
    return CommsResult(left) | right;
}
constexpr bool failed(CommsResult result) {
    return result.bits() != 0;
}

/// A result, and a number of bytes.
struct CommsCount {
    CommsResult result;
    size_t count = 0;
};

/// Whether a read may go on waiting. Without one, it always may.
using PortCanRunChecker = std::function<bool()>;

/// A stream of bytes to a display or an adapter. What goes wrong is answered, never thrown. One thread drives
/// it at a time: threads that share one hold `lockIo` for their calls.
class PortBase : public Port {
  public:
    /// It may be taken again by who holds it. `open`, `close` and `writeAll` take it themselves.
    [[nodiscard]] std::unique_lock<std::recursive_mutex> lockIo() { return std::unique_lock(ioLock); }

    virtual bool isOpen() const = 0;
    virtual void close() = 0;
    /// The errors since they were last asked for, and how many bytes wait.
    virtual CommsCount statusAndQueued() = 0;
    CommsResult status() { return statusAndQueued().result; }
    /// Drops what has been received. Does nothing to a closed port.
    virtual void purgeReceive() = 0;

    /// Fills the buffer; a time-out is a failure.
    virtual CommsCount read(std::span<uint8_t> buffer, const PortCanRunChecker& canRun = {}) = 0;
    /// Reads until the bytes are longer by `count`, a read fails, or the checker says no. They are longer by
    /// what was read then.
    virtual CommsResult readExact(std::vector<uint8_t>& bytes, size_t count,
                                  const PortCanRunChecker& canRun = {});
    virtual CommsCount write(std::span<const uint8_t> bytes) = 0;
    /// To write only some of them is a failure.
    CommsResult writeAll(std::span<const uint8_t> bytes);

    /// How long a byte is on the wire.
    virtual double byteTimeMs() const = 0;
    virtual CommsResult setReadTimeout(std::chrono::milliseconds timeout) = 0;
    virtual std::chrono::milliseconds readTimeout() const = 0;

  protected:
    static bool mayRun(const PortCanRunChecker& canRun) { return !canRun || canRun(); }

  private:
    std::recursive_mutex ioLock;
};

} // namespace quor
