#include "devices/driver.h"

#include <algorithm>

#include "devices/device_clock.h"
#include "devices/firmware_file.h"
#include "framework/base/narrow_cast.h"
#include "framework/serial/streams/memory_streams.h"
#include "framework/services/work_progress.h"

namespace Display {

void Driver::programLocalTime() {
    Command command{Opcode::SetClock};
    std::ranges::copy(encodeClockBcd(currentLocalClock()), command.arguments.begin());
    order(command);
}

void Driver::eraseLogger() {
    order({Opcode::EraseLog});
}

void Driver::eraseSourceSetup() {
    order({Opcode::EraseSourceSetup});
}

void Driver::eraseModelProcessor() {
    order({Opcode::ModelFirmware});
}

void Driver::uploadFirmware(const FirmwareFileInfo& file, quor::Stream& firmware) {
    quor::StdStringStream payload(fixedText(file.name, firmwareNameLength) +
                                  fixedText(file.version ? file.version->text : "", versionLength) +
                                  firmware.readRest());
    upload(Opcode::Firmware, payload);
}

void Driver::upload(Opcode opcode, quor::Stream& payload) {
    progress.throwIfCancelled();
    send({.opcode = opcode, .payloadLength = quor::narrow_cast<uint32_t>(payload.size() - payload.tell())},
         payload);
}

void Driver::order(const Command& command) {
    progress.throwIfCancelled();
    quor::StdStringStream nothing;
    send(command, nothing);
}

void Driver::forEachBlock(quor::Stream& payload, const std::function<void(std::string_view)>& take) {
    const int64_t total = payload.size() - payload.tell();
    std::string block;
    for (int64_t done = 0; done < total; done += std::ssize(block)) {
        progress.throwIfCancelled();
        progress.setFraction(double(done) / double(total));
        block.resize(size_t(std::min<int64_t>(blockSize, total - done)));
        payload.read(block.data(), std::ssize(block));
        take(block);
    }
    progress.setFraction(1);
}

} // namespace Display
