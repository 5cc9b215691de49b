#pragma once

#include "can/ports/serial_port.h"

namespace quor {

struct FtdiDevice {
    uint32_t index; ///< counted among all FTDI converters of the computer
    String description;
    std::string serialNumber;
    std::filesystem::path line;
    uint16_t vendorId = 0;
    uint16_t productId = 0;
};

using FtdiDevices = std::vector<FtdiDevice>;
using FtdiDeviceLister = std::function<FtdiDevices()>;

FtdiDevices listFtdiDevices();
/// Returns the FTDI converters among the lines.
FtdiDevices ftdiDevicesOf(const std::vector<platform::UsbSerialLine>& lines);

/// The serial line of an FTDI USB converter, without flow control.
class FtdiPort : public SerialPort {
  public:
    explicit FtdiPort(const SerialSettings& settings, FtdiDeviceLister listDevices = listFtdiDevices)
        : SerialPort(settings), listDevices(std::move(listDevices)) {}

    CommsResult open(uint32_t index);
    CommsResult openBySerial(const std::string& serialNumber);
    /// Returns the converter that was opened last; empty if none was.
    const std::optional<FtdiDevice>& device() const { return opened; }

    CommsResult configure(const SerialSettings& newSettings) override;

  private:
    CommsResult openFirst(const std::function<bool(const FtdiDevice&)>& isWanted);

    const FtdiDeviceLister listDevices;
    std::optional<FtdiDevice> opened;
};

} // namespace quor
