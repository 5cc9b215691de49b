/*
 * Connects the channels of a setup with the simulated hardware inputs of a display. The
 * constructors list the channels once by input number, and sendToHost later reads their current
 * values and passes them on as CAN frames, analogue events and GPS bytes. In the other direction,
 * fromSerialPort gives the display's bytes to the GPS receiver, whose answers leave with the next
 * sendToHost.
 */
#include "sim/feed/simulator_feed.h"

#include "setup/channels/channel_values.h"
#include "setup/channels/setup_channel.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/store/ids.h"
#include "sim/feed/input_layout.h"

namespace {

std::vector<SimNumberedInput> listNumberedInputs(Setup& setup, uint16_t tid) {
    std::vector<SimNumberedInput> inputs;
    for (SetupChannel* const channel : setup.part<UnifiedChannelModel>().master().channels())
        if (channel->item()->getTid() == tid)
            inputs.push_back({channel, channel->item()->getValueOr<uint16_t>(VID_IDNUM, noSimInput)});
    return inputs;
}

} // namespace

SimA2dFeed::SimA2dFeed(Setup& setup) : inputs(listNumberedInputs(setup, TID_A2D)) {}

SetupChannel* SimA2dFeed::find(uint16_t number) const {
    const auto found = std::ranges::find(inputs, number, &SimNumberedInput::number);
    // Channels without a number share noSimInput, so a search for it would find an unrelated
    // channel.
    return found == inputs.end() || number == noSimInput ? nullptr : found->channel.get();
}

void SimA2dFeed::sendToHost(HostInputs& host, const InputLayout& layout) const {
    for (const auto& [channel, number] : inputs) {
        // The list outlives changes to the setup, so a channel may be gone by now.
        if (!channel) continue;
        if (std::ranges::find(layout.analogs, number, &SimAnalogInput::id) == layout.analogs.end()) continue;
        // A value that isn't an unsigned number is sent as 0.
        host.sendAnalogue(number, getCurrentValue(*channel).tryUInt64().value_or(0));
    }
}

SimulatorFeed::SimulatorFeed(Setup& setup, CanPortsManager& pcPorts)
    : can(setup, pcPorts),
      analogues(setup),
      gpsInputs(listNumberedInputs(setup, TID_UBLOX_GPS_SOURCE)),
      gps(std::chrono::steady_clock::now()) {}

void SimulatorFeed::fromSerialPort(uint8_t port, std::string_view bytes) {
    if (port == gpsPort) gps.feed(bytes, std::chrono::steady_clock::now());
}

void SimulatorFeed::sendToHost(HostInputs& host, const InputLayout& layout) {
    can.encodeChannels();
    can.flushToHost(host);
    analogues.sendToHost(host, layout);
    for (const auto& [channel, number] : gpsInputs) {
        const quor::Variant value = channel ? getCurrentValue(*channel) : quor::Variant();
        // Without a number, the receiver keeps the input's last value. The inputs are set before
        // tick, so that a report made now already contains them.
        if (value.isNumber()) gps.setInput(number, value.toDouble());
    }
    gps.tick(std::chrono::steady_clock::now());
    if (const std::string bytes = gps.takeOutput(); !bytes.empty()) host.sendSerialData(gpsPort, bytes);
}
