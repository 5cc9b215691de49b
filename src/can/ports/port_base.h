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
    // Errors of serial lines
    ReceiveOverrun = 0x1,
    Overrun = 0x2,
    Parity = 0x4,
    Framing = 0x8,
    Break = 0x10,
    TransmitBufferFull = 0x100,

    Timeout = 0x01000000,
    ParityUnsupported = 0x02000000,
    Refused = 0x04000000, ///< the port couldn't be opened, or its settings are wrong
    NotOpen = 0x10000000,
    UsbOpenFailed = 0x20000000,
    DriverFailed = 0x40000000,
    Incomplete = 0x80000000, ///< only a part of the bytes was read or written
};

/// The errors of a call; empty for success.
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

/// Returns false when a read has to stop waiting. Without a checker, a read waits until its time-out.
using PortCanRunChecker = std::function<bool()>;

/// A stream of bytes to a display or an adapter. Failures are returned, not thrown. Only one thread may use
/// it at a time: threads that share a port must hold `lockIo` during their calls.
class PortBase : public Port {
  public:
    /// Locks the port. The thread that holds the lock may take it again.
    [[nodiscard]] std::unique_lock<std::recursive_mutex> lockIo() { return std::unique_lock(ioLock); }

    virtual bool isOpen() const = 0;
    virtual void close() = 0;
    /// Returns the errors since the last call, and how many bytes are known to be waiting.
    virtual CommsCount statusAndQueued() = 0;
    CommsResult status() { return statusAndQueued().result; }
    /// Drops all received bytes.
    virtual void purgeReceive() = 0;

    /// Fills the buffer. A time-out is a failure.
    virtual CommsCount read(std::span<uint8_t> buffer, const PortCanRunChecker& canRun = {}) = 0;
    /// Reads `count` bytes, and appends them. Appends fewer when a read fails or the checker returns false.
    virtual CommsResult readExact(std::vector<uint8_t>& bytes, size_t count,
                                  const PortCanRunChecker& canRun = {});
    virtual CommsCount write(std::span<const uint8_t> bytes) = 0;
    /// Writes all bytes. It is a failure if only some of them are written.
    CommsResult writeAll(std::span<const uint8_t> bytes);

    /// Returns how long the transfer of a byte takes.
    virtual double byteTimeMs() const = 0;
    virtual CommsResult setReadTimeout(std::chrono::milliseconds timeout) = 0;
    virtual std::chrono::milliseconds readTimeout() const = 0;

  protected:
    static bool mayRun(const PortCanRunChecker& canRun) { return !canRun || canRun(); }

  private:
    std::recursive_mutex ioLock;
};

} // namespace quor
