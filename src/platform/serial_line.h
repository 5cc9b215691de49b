#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <span>
#include <string>
#include <vector>

#include "platform/device_tree.h"
#include "platform/poll_set.h"

namespace platform {

/// The serial line of a USB converter.
struct UsbSerialLine {
    std::filesystem::path path;
    std::string driver;
    UsbIdentity usb;
};

/// Returns the lines of all USB converters, sorted by name. Doesn't open any of them.
std::vector<UsbSerialLine> listUsbSerialLines(const std::filesystem::path& deviceTree = deviceTreeRoot);

enum class Parity { None, Odd, Even, Mark, Space };
enum class FlowControl { None, RtsCts, XonXoff };
enum class LineControl { ClearBreak, ClearDtr, ClearRts, SetBreak, SetDtr, SetRts, Xoff, Xon };

struct LineFormat {
    std::uint32_t baudRate;
    int dataBits; ///< 5 to 8
    Parity parity;
    bool hasLongStop; ///< two stop bits, or one and a half with five data bits
    FlowControl flowControl;
};

struct LineErrors {
    bool bufferOverrun = false;
    bool overrun = false;
    bool parity = false;
    bool framing = false;
    bool breakReceived = false;
};

struct ModemLines {
    bool clearToSend = false;
    bool dataSetReady = false;
    bool ring = false;
    bool carrier = false;
};

/// An open serial line that passes on bytes unchanged. Nobody else can open it meanwhile. To wait for its
/// input, use a `PollSet`. All failures throw a `std::system_error`.
class SerialLine : public Descriptor {
  public:
    /// Fails with EACCES if the user may not use the line, and with EBUSY if somebody else is using it.
    explicit SerialLine(const std::filesystem::path& path);
    ~SerialLine();

    /// Returns false if the line doesn't support the parity.
    bool setFormat(const LineFormat& format);
    /// Asks a converter to pass on received bytes immediately. Other lines ignore this.
    void preferLowLatency();

    /// Reads the bytes that are available, and returns how many. Never waits.
    std::size_t read(std::span<std::uint8_t> buffer);
    /// Writes bytes, and returns how many the line has accepted within the time.
    std::size_t write(std::span<const std::uint8_t> bytes, std::chrono::milliseconds timeout);
    /// Waits until everything that was written has been sent.
    void drain();
    std::size_t bytesWaiting() const;
    void discardInput();

    /// Returns the errors since the last call. Some lines don't count any.
    LineErrors takeErrors();
    void control(LineControl action);
    ModemLines modemLines() const;

  private:
    struct ErrorCounts {
        int bufferOverruns = 0, overruns = 0, parity = 0, framing = 0, breaks = 0;
    };

    ErrorCounts counted;
};

} // namespace platform
