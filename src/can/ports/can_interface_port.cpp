#include "can/ports/can_interface_port.h"

#include <cmath>
#include <map>

#include "framework/base/exception.h"
#include "framework/base/log.h"
#include "framework/base/translate.h"

namespace quor {

using platform::CanBusState;
using platform::CanInterface;
using platform::CanMessage;
using platform::CanPhase;
using platform::CanRates;

namespace {

constexpr uint64_t peakBitRates[] = {1'000'000, 800'000, 500'000, 250'000, 125'000, 100'000, 95'238,
                                     83'333,    50'000,  47'619,  33'333,  20'000,  10'000,  5'000};
constexpr uint64_t kvaserBitRates[] = {1'000'000, 500'000, 250'000, 125'000, 100'000,
                                       83'000,    62'000,  50'000,  10'000};

/// A group of interfaces, and the range of their channel numbers.
struct ChannelGroup {
    CanAdapterFamily family;
    const char* driverPrefix; ///< null for virtual interfaces
    int firstNumber;
    int size;
    const char* usualName;

    bool takes(const CanInterface& interface) const {
        return driverPrefix ? interface.driver.starts_with(driverPrefix) : interface.isVirtual;
    }
};

constexpr ChannelGroup channelGroups[] = {
    {CanAdapterFamily::Peak, "peak_pci", 0x41, 8, "PCAN-PCI interface, channel %0"},
    {CanAdapterFamily::Peak, "peak_usb", 0x51, 8, "PCAN-USB interface, channel %0"},
    {CanAdapterFamily::Kvaser, "kvaser_", 0, 128, "Kvaser CAN Port %0"},
    {CanAdapterFamily::Kvaser, nullptr, 128, 128, "Virtual CAN Port %0"},
};

std::vector<CanInterface> kernelInterfacesOrNone(platform::CanInterfaces& kernel) {
    try {
        return kernel.list();
    } catch (const std::system_error& error) {
        logging::Log::writeError("The CAN interfaces can't be listed: ", error.what());
        return {};
    }
}

/// Adds the interface's name to channels with the same name, such as those of one adapter.
void tellNamesakesApart(std::vector<CanChannel>& channels) {
    std::map<String, int> uses;
    for (const CanChannel& channel : channels) ++uses[channel.name];
    for (CanChannel& channel : channels)
        if (uses[channel.name] > 1) channel.name += " (" + channel.interface.name + ")";
}

CanStatus statusOfKernelError(const std::system_error& error) {
    switch (std::errc(error.code().value())) {
        case std::errc::no_such_device:
        case std::errc::no_such_device_or_address:
        case std::errc::network_down:
            return CanStatus::HardwareMissing;
        case std::errc::invalid_argument:
            return CanStatus::InvalidParameter;
        case std::errc::not_enough_memory:
        case std::errc::too_many_files_open:
            return CanStatus::OutOfResources;
        default:
            return CanStatus::UnknownError;
    }
}

CanStatus statusOfError(CanMessage::Error error) {
    switch (error) {
        case CanMessage::Error::BusOff:
            return CanStatus::BusOff;
        case CanMessage::Error::Passive:
            return CanStatus::ErrorPassive;
        case CanMessage::Error::Overrun:
            return CanStatus::Overrun | CanStatus::NothingReceived;
        default:
            return CanStatus::NothingReceived;
    }
}

bool isSameRate(const CanPhase& running, const CanPhase& wanted) {
    return std::abs(double(running.bitRate) - wanted.bitRate) <= wanted.bitRate / 100.0;
}

bool runsAtRates(const CanInterface& interface, const CanRates& wanted) {
    const CanRates& running = interface.rates;
    return isSameRate(running.nominal, wanted.nominal) &&
           (!wanted.data || (running.data && isSameRate(*running.data, *wanted.data)));
}

void tryKernel(const std::function<void()>& change) {
    try {
        change();
    } catch (const std::system_error&) {
        // The adapter is gone, or the user may not change it.
    }
}

} // namespace

std::vector<CanChannel> listCanChannels(CanAdapterFamily family, platform::CanInterfaces& kernel) {
    const std::vector<CanInterface> interfaces = kernelInterfacesOrNone(kernel);
    std::vector<CanChannel> channels;
    for (const ChannelGroup& group : channelGroups) {
        int place = 0;
        for (const CanInterface& interface : interfaces) {
            if (group.family != family || !group.takes(interface) || place == group.size) continue;
            const String name = interface.product.empty() ? translate(group.usualName).arg(place + 1).text()
                                                          : String(interface.product);
            channels.push_back({group.firstNumber + place++, name, interface});
        }
    }
    tellNamesakesApart(channels);
    return channels;
}

CanBitTiming CanInterfacePort::bitTiming(const CanBitTiming& wanted) const {
    using Rates = std::span<const uint64_t>;
    const uint64_t rate =
        nearestBitRate(family == CanAdapterFamily::Peak ? Rates(peakBitRates) : Rates(kvaserBitRates),
                       wanted.nominalBitRate);
    return {rate, rate};
}

std::optional<CanBitTiming> CanInterfacePort::runningTiming() const {
    if (!socket || interface.isVirtual) return std::nullopt;
    const CanPhase& nominal = interface.rates.nominal;
    const CanPhase data = interface.rates.data.value_or(CanPhase{0, CanBitTiming().dataSamplePoint});
    return CanBitTiming{nominal.bitRate, data.bitRate, nominal.samplePoint, data.samplePoint};
}

CanStatus CanInterfacePort::open(const CanBitTiming& timing) {
    close();
    setOpenFailure({});
    if (channel < 0) return CanStatus::InvalidParameter;
    const std::vector<CanChannel> channels = listCanChannels(family, kernel);
    const auto found = std::ranges::find(channels, channel, &CanChannel::number);
    if (found == channels.end()) {
        setOpenFailure(translate("The adapter is not connected."));
        return CanStatus::NotInitialised;
    }
    interface = found->interface;
    note(translate("Driver: %0").arg(String(interface.driver)));
    const auto rates = ratesFor(timing);
    if (!rates) return CanStatus::InvalidParameter;

    try {
        const CanStatus started = start(*rates);
        if (started != CanStatus::Ok) return started;
        interface = lookAgain().value_or(interface);
        socket = kernel.open(interface);
    } catch (const std::system_error& error) {
        close();
        setOpenFailure(
            String("%0: %1.").arg(String(interface.name)).arg(systemErrorText(error.code().value())));
        return CanStatus::NotInitialised;
    }
    if (!interface.isVirtual && !runsAtRates(interface, *rates))
        note(translate(
                 "CAUTION: Channel has been initialized but at a different bit rate to the requested rate."),
             true);
    woken.reset();
    silentSince = std::chrono::steady_clock::now();
    return CanStatus::Ok;
}

std::optional<CanRates> CanInterfacePort::ratesFor(const CanBitTiming& timing) {
    if (family != CanAdapterFamily::Peak || !interface.supportsFd || timing.dataBitRate == 0) {
        const CanBitTiming classic = bitTiming(timing);
        return CanRates{{uint32_t(classic.nominalBitRate), classic.nominalSamplePoint}};
    }
    const auto registers = findCanFdTiming(timing);
    if (!registers) {
        setOpenFailure(translate("The adapter's clock can't make these bit rates."));
        return std::nullopt;
    }
    logging::Log::writeInfo("CAN FD timing of ", interface.name, ": ", formatPcanFdBitrate(timing));
    const auto phase = [this](uint64_t rate, const CanFdTiming::Phase& found) {
        CanPhase result{uint32_t(rate), found.samplePoint()};
        if (interface.clock == CanFdTiming::clock)
            result.segments = {uint32_t(found.prescaler), uint32_t(found.tseg1), uint32_t(found.tseg2),
                               uint32_t(found.sjw)};
        return result;
    };
    return CanRates{phase(timing.nominalBitRate, registers->nominal),
                    phase(timing.dataBitRate, registers->data)};
}

/// Brings the interface up. If the user may not change its rates, the interface keeps them.
CanStatus CanInterfacePort::start(const CanRates& rates) {
    if (interface.isUp && (interface.isVirtual || runsAtRates(interface, rates))) {
        if (interface.state == CanBusState::BusOff) restart();
        return CanStatus::Ok;
    }
    try {
        changeInterface(rates);
    } catch (const std::system_error& error) {
        if (error.code() != std::errc::operation_not_permitted) throw;
        if (interface.isUp) return CanStatus::Ok;
        const String setting =
            interface.isVirtual ? String() : String(" type can bitrate %0").arg(rates.nominal.bitRate).text();
        setOpenFailure(
            translate("The interface '%0' is down, and you may not bring it up. An administrator can: "
                      "ip link set %0 up%1")
                .arg(String(interface.name))
                .arg(setting));
        return CanStatus::NotInitialised;
    }
    return CanStatus::Ok;
}

void CanInterfacePort::changeInterface(const CanRates& rates) {
    constexpr uint32_t restartDelay = 100;
    formerInterface = interface;
    try {
        if (interface.isUp) kernel.setUp(interface, false);
        if (!interface.isVirtual) kernel.configure(interface, rates, restartDelay);
        kernel.setUp(interface, true);
    } catch (const std::system_error&) {
        putBack();
        throw;
    }
}

void CanInterfacePort::putBack() {
    const auto former = std::exchange(formerInterface, std::nullopt);
    if (!former) return;
    tryKernel([&] { kernel.setUp(*former, false); });
    if (former->rates.nominal.bitRate != 0)
        tryKernel([&] { kernel.configure(*former, former->rates, former->restartDelay); });
    if (former->isUp) tryKernel([&] { kernel.setUp(*former, true); });
}

std::optional<CanInterface> CanInterfacePort::lookAgain() const {
    for (const CanInterface& each : kernelInterfacesOrNone(kernel))
        if (each.index == interface.index) return each;
    return std::nullopt;
}

void CanInterfacePort::close() {
    socket.reset();
    hasOverrun = false;
    putBack();
}

CanStatus CanInterfacePort::flush() {
    if (!socket) return CanStatus::NotOpen;
    try {
        while (socket->receive({}, woken)) {
        }
    } catch (const std::system_error& error) {
        return statusOfKernelError(error);
    }
    return CanStatus::Ok;
}

CanStatus CanInterfacePort::busStatus() {
    if (!socket) return CanStatus::NotOpen;
    const auto now = lookAgain();
    if (!now || !now->isUp) return CanStatus::HardwareMissing;
    if (now->state == CanBusState::BusOff) restart();
    const CanStatus state = now->state == CanBusState::BusOff    ? CanStatus::BusOff
                            : now->state == CanBusState::Passive ? CanStatus::ErrorPassive
                            : now->state == CanBusState::Warning ? CanStatus::ErrorWarning
                                                                 : CanStatus::Ok;
    return std::exchange(hasOverrun, false) ? state | CanStatus::Overrun : state;
}

bool CanInterfacePort::isReady() {
    return isOpen() && !has(busStatus(), CanStatus::HardwareMissing);
}

CanStatus CanInterfacePort::resetBus() {
    if (!socket) return CanStatus::NeedsOpenPort;
    const auto now = lookAgain();
    if (!now) return CanStatus::HardwareMissing;
    return now->state == CanBusState::BusOff ? restart() : flush();
}

CanStatus CanInterfacePort::restart() {
    try {
        kernel.restart(interface);
    } catch (const std::system_error&) {
        return CanStatus::BusOff; // until the interface restarts itself
    }
    return CanStatus::Ok;
}

/// Returns the status when no frame has arrived. After a second of silence, asks for the controller's state,
/// as errors may have been reported before the port was opened.
CanStatus CanInterfacePort::statusOfSilence() {
    constexpr std::chrono::seconds patience(1);
    const auto now = std::chrono::steady_clock::now();
    if (interface.isVirtual || now - silentSince < patience) return CanStatus::NothingReceived;
    silentSince = now;
    const auto current = lookAgain();
    const CanBusState state = current ? current->state : CanBusState::Active;
    if (state == CanBusState::BusOff) return CanStatus::BusOff;
    return state == CanBusState::Passive ? CanStatus::ErrorPassive : CanStatus::NothingReceived;
}

CanReception CanInterfacePort::receive(std::chrono::milliseconds timeout) {
    if (!socket) return {CanStatus::NotOpen};
    std::optional<CanMessage> message;
    try {
        message = socket->receive(timeout, woken);
    } catch (const std::system_error& error) {
        return {statusOfKernelError(error)};
    }
    if (!message) return {statusOfSilence()};
    if (message->error != CanMessage::Error::None) {
        hasOverrun |= message->error == CanMessage::Error::Overrun;
        if (message->error == CanMessage::Error::BusOff) restart();
        return {statusOfError(message->error)};
    }
    silentSince = std::chrono::steady_clock::now();
    const CanFrame frame{.identifier = message->identifier,
                         .isExtended = message->isExtended,
                         .isRemote = message->isRemote,
                         .isFd = message->isFd,
                         .switchesBitRate = message->switchesBitRate,
                         .length = message->length,
                         .data = message->data};
    return {CanStatus::Ok, frame, std::chrono::steady_clock::now().time_since_epoch()};
}

CanStatus CanInterfacePort::transmit(const CanFrame& frame) {
    if (!socket) return CanStatus::NotOpen;
    // Long enough for a frame on the slowest bus.
    constexpr std::chrono::milliseconds patience(250);
    if (!frame.isValid()) return CanStatus::InvalidParameter;
    try {
        const CanMessage message{frame.identifier,      frame.isExtended, frame.isRemote, frame.isFd,
                                 frame.switchesBitRate, frame.length,     frame.data};
        return socket->send(message, patience) ? CanStatus::Ok : CanStatus::TransmitBufferFull;
    } catch (const std::system_error& error) {
        return statusOfKernelError(error);
    }
}

} // namespace quor
