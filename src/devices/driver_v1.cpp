#include "devices/driver_v1.h"

#include <algorithm>
#include <thread>

#include "can/ports/port_base.h"
#include "devices/display_error.h"
#include "framework/base/translate.h"
#include "framework/serial/streams/memory_streams.h"
#include "framework/services/work_progress.h"

namespace Display {

using quor::translate;
using std::chrono::steady_clock;

DriverV1::DriverV1(quor::RefCountedGuardedPtr<quor::PortBase> openPort, quor::WorkProgress& progress,
                   const Patience& patience)
    : Driver(progress), port(std::move(openPort)), patience(patience) {
    if (!port->isOpen()) throw Error(Error::Code::NotOpen);
    port->setReadTimeout(patience.silence);
}

DriverV1::~DriverV1() {
    port->close();
}

void DriverV1::write(std::string_view bytes) {
    auto deadline = steady_clock::now() + patience.silence;
    while (!bytes.empty()) {
        progress.throwIfCancelled();
        const auto [result, count] =
            port->write({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
        if (count > 0) deadline = steady_clock::now() + patience.silence;
        if (quor::failed(result) || steady_clock::now() > deadline) throw Error(Error::Code::DeviceWrite);
        bytes.remove_prefix(count);
    }
}

std::string DriverV1::read(size_t count) {
    std::string bytes(count, '\0');
    if (count == 0) return bytes;
    const quor::CommsCount answer = port->read({reinterpret_cast<uint8_t*>(bytes.data()), count},
                                               [this] { return !progress.isCancelled(); });
    progress.throwIfCancelled();
    if (quor::failed(answer.result)) throw Error(Error::Code::DeviceRead);
    return bytes;
}

void DriverV1::ask(Opcode request) {
    port->purgeReceive(); // the rest of the last answer would be taken for the next one
    write(Command{request}.encode());
}

template <class Number>
Number DriverV1::askForLength(Opcode request) {
    ask(request);
    return quor::StdStringStream(read(sizeof(Number))).readValue<Number>();
}

void DriverV1::send(const Command& command, quor::Stream& payload) {
    sentCrc.reset();
    write(command.encode());
    uint32_t crc = 0;
    forEachBlock(payload, [&](std::string_view block) {
        crc = payloadCrc(block, crc);
        write(block);
    });
    if (command.payloadLength > 0) sentCrc = crc;
}

void DriverV1::waitUntilReady() {
    constexpr std::chrono::milliseconds pause(20);
    const auto deadline = steady_clock::now() + patience.work;
    DeviceInfo info = readDeviceInfo();
    for (; info.state == DeviceInfo::State::Busy; info = readDeviceInfo()) {
        if (steady_clock::now() > deadline)
            throw Error(Error::Code::Failed,
                        translate("The display is still busy. It may have to be restarted."));
        progress.setFraction(-1);
        std::this_thread::sleep_for(pause);
    }
    const std::optional<uint32_t> expected = std::exchange(sentCrc, std::nullopt);
    if (info.state != DeviceInfo::State::Ready)
        throw Error(Error::Code::Failed, translate("The display has refused what it was sent."));
    if (expected && *expected != info.payloadCrc)
        throw Error(Error::Code::DeviceWrite, translate("The data was damaged on its way to the display."));
    progress.setFraction(1);
}

DeviceInfo DriverV1::readDeviceInfo() {
    return DeviceInfo::decode(read(askForLength<uint16_t>(Opcode::ReadDeviceInfo)));
}

std::string DriverV1::getBootCodeVersion() {
    ask(Opcode::ReadBootCodeVersion);
    return trimmedText(read(versionLength));
}

bool DriverV1::logDataCheck() {
    return !read(askForLength<uint16_t>(Opcode::ListLog) * logEntrySize).empty();
}

void DriverV1::download(Opcode request, quor::Stream& target) {
    const auto total = askForLength<uint32_t>(request);
    if (total == 0) throw Error(Error::Code::NoData);
    constexpr uint32_t largestFile = 256 << 20;
    if (total > largestFile)
        throw Error(Error::Code::DeviceRead, translate("The display announces more data than it can hold."));
    for (uint32_t done = 0; done < total; done += blockSize) {
        progress.setFraction(double(done) / total);
        target.write(read(std::min(blockSize, total - done)));
    }
    progress.setFraction(1);
}

} // namespace Display
