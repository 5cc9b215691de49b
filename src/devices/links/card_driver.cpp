#include "devices/links/card_driver.h"

#include "devices/device_clock.h"
#include "devices/display_error.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/serial/streams/replacing_file_stream.h"
#include "framework/services/files.h"

namespace Display {

const char* cardFileName(Opcode opcode) {
    // To erase data, an empty file is written.
    constexpr std::pair<Opcode, const char*> names[] = {
        {Opcode::SetupImage, "setup.img"},    {Opcode::Firmware, "firmware.img"},
        {Opcode::ModelFirmware, "model.img"}, {Opcode::SetClock, "time.dat"},
        {Opcode::SourceSetup, "source.dat"},  {Opcode::EraseSourceSetup, "source.dat"},
        {Opcode::LogSetup, "logger.dat"},     {Opcode::TrackDatabase, "tracks.dat"}};
    for (const auto& [each, name] : names)
        if (each == opcode) return name;
    return nullptr;
}

CardDriver::CardDriver(const quor::String& folder, quor::WorkProgress& progress)
    : Driver(progress), folder(folder) {
    readDeviceInfo();
}

std::optional<DeviceInfo> CardDriver::findRecord(const quor::String& folder) {
    const quor::String path = quor::appendPath(folder, "display.inf");
    if (!quor::isRegularFile(path)) return std::nullopt;
    try {
        quor::FileStream file(path, quor::FileMode::Read | quor::FileMode::ShareAll);
        return DeviceInfo::decode(file.readSizedString(DeviceInfo::size));
    } catch (const quor::Exception&) {
        return std::nullopt;
    }
}

DeviceInfo CardDriver::readDeviceInfo() {
    if (const std::optional<DeviceInfo> record = findRecord(folder)) return *record;
    throw Error(Error::Code::NotOpen, quor::translate("There is no display's card at '%0'.").arg(folder));
}

void CardDriver::send(const Command& command, quor::Stream& payload) {
    const char* const name = cardFileName(command.opcode);
    if (!name) throw Error(Error::Code::NotSupported);
    // Checks the card again, as the folder of a removed card may still exist.
    readDeviceInfo();
    try {
        quor::ReplacingFileStream file(quor::appendPath(folder, name), platform::Links::Replace);
        if (command.opcode == Opcode::SetClock) file.write(command.arguments.data(), sizeof(ClockStamp));
        forEachBlock(payload,
                     [&file](std::string_view block) { file.write(block.data(), std::ssize(block)); });
        file.commit();
    } catch (const quor::OperationAbortedException&) {
        throw;
    } catch (const quor::Exception& error) {
        throw Error(Error::Code::DeviceWrite, error.message());
    }
}

std::string CardDriver::getBootCodeVersion() {
    throw Error(Error::Code::NotSupported);
}

bool CardDriver::logDataCheck() {
    throw Error(Error::Code::NotSupported);
}

void CardDriver::download(Opcode, quor::Stream&) {
    throw Error(Error::Code::NotSupported);
}

} // namespace Display
