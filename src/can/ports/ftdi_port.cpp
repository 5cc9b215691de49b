#include "can/ports/ftdi_port.h"

#include "framework/base/translate.h"

namespace quor {

FtdiDevices listFtdiDevices() {
    return ftdiDevicesOf(platform::listUsbSerialLines());
}

FtdiDevices ftdiDevicesOf(const std::vector<platform::UsbSerialLine>& lines) {
    FtdiDevices devices;
    for (const auto& [path, driver, usb] : lines)
        if (driver == "ftdi_sio")
            devices.push_back(
                {uint32_t(devices.size()), usb.product, usb.serialNumber, path, usb.vendorId, usb.productId});
    return devices;
}

CommsResult FtdiPort::open(uint32_t index) {
    return openFirst([&](const FtdiDevice& each) { return each.index == index; });
}

CommsResult FtdiPort::openBySerial(const std::string& serialNumber) {
    return openFirst([&](const FtdiDevice& each) { return each.serialNumber == serialNumber; });
}

CommsResult FtdiPort::openFirst(const std::function<bool(const FtdiDevice&)>& isWanted) {
    const auto locked = lockIo();
    close();
    if (currentSettings().baudRate == 0) return CommsError::Refused;
    for (const FtdiDevice& each : listDevices()) {
        if (!isWanted(each)) continue;
        const CommsResult result = SerialPort::open(each.line);
        if (!failed(result)) opened = each;
        return result;
    }
    setOpenFailure(translate("The adapter is not connected."));
    return CommsError::NotOpen;
}

CommsResult FtdiPort::configure(const SerialSettings& newSettings) {
    if (!line) return CommsError::NotOpen;
    if (newSettings.flowControl != platform::FlowControl::None) return CommsError::Refused;
    SerialSettings possible = newSettings;
    if (possible.dataBits != 7) possible.dataBits = 8;
    if (possible.stopBits != SerialSettings::StopBits::Two) possible.stopBits = SerialSettings::StopBits::One;
    possible.readTimeout.perByte = possible.writeTimeout.perByte = {};
    line->preferLowLatency();
    return SerialPort::configure(possible);
}

} // namespace quor
