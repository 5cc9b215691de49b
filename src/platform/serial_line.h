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

/// The line that the kernel has made of a USB serial converter.
struct UsbSerialLine {
    std::filesystem::path path;
    std::string driver;
    UsbIdentity usb;
};

/// In the order of their names. No line is opened for it.
std::vector<UsbSerialLine> listUsbSerialLines(const std::filesystem::path& deviceTree = deviceTreeRoot);

enum class Parity { None, Odd, Even, Mark, Space };
enum class FlowControl { None, RtsCts, XonXoff };
enum class LineControl { ClearBreak, ClearDtr, ClearRts, SetBreak, SetDtr, SetRts, Xoff, Xon };

struct LineFormat {
    std::uint32_t baudRate;
    int dataBits; ///< 5 to 8
    Parity parity;
    bool hasLongStop; ///< two stop bits, or one and a half behind five data bits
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

/// A serial line that passes bytes as they are, held by this object alone. A `PollSet` waits for its input.
/// All failures are `std::system_error`s.
class SerialLine : public Descriptor {
  public:
    /// Fails with EACCES when the user may not use the line, with EBUSY while somebody else does.
    explicit SerialLine(const std::filesystem::path& path);
    ~SerialLine();

    /// False when the line can't do that parity.
    bool setFormat(const LineFormat& format);
    /// Asks a converter to hand on at once what it receives. Other lines ignore it.
    void preferLowLatency();

    /// As many bytes as are there. Never waits.
    std::size_t read(std::span<std::uint8_t> buffer);
    /// How many bytes the line has taken in that time.
    std::size_t write(std::span<const std::uint8_t> bytes, std::chrono::milliseconds timeout);
    /// Returns once all that was written has left.
    void drain();
    std::size_t bytesWaiting() const;
    void discardInput();

    /// Those since the last call; none on lines that don't count them.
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
