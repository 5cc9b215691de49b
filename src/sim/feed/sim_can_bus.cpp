/*
 * Plays the part of the devices on the CAN buses of a simulated display. The constructor sorts the
 * setup's CAN inputs by port into ordinary frames, OBD-II signals and stream entries.
 * `encodeChannels` writes current values into the ordinary frames and marks those to be sent, and
 * `flushToHost` sends them, so it has to be called in this order. Streams are encoded only while
 * they are sent, and OBD-II answers come from requests that `fromHost` has passed on. Frames from
 * the PC's ports are forwarded in the same flush.
 */
#include "sim/feed/sim_can_bus.h"

#include <boost/endian/conversion.hpp>

#include "can/ports/can_ports_manager.h"
#include "can/receive/can_setup_signal.h"
#include "framework/base/log.h"
#include "framework/base/translate.h"
#include "logdata/logger/can_message_groups.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/setup_channel.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/can_port_items.h"
#include "setup/model/setup.h"
#include "setup/store/ids.h"
#include "sim/feed/dudaz_stream.h"

using quor::CanFrame;

namespace {

/// Returns the frames of a bus. A multiplexed message has a frame for each value of its multiplexor. Its
/// other signals are in all of these frames.
std::vector<CanDbcMessage> completeMessages(const std::vector<CanDbcMessage>& received) {
    // Pages and plain signals are grouped apart, so that the plain ones can be copied into each
    // page. If a message has pages 0 and 1 and one plain signal, the result is two frames that
    // both contain this signal.
    CanMessageGroups pages, plain;
    for (const CanDbcMessage& message : received) (message.isMultiplexed ? pages : plain).merge(message);
    std::vector<CanDbcMessage> messages = pages.messages();
    for (CanDbcMessage& page : messages) {
        if (const CanDbcMessage* const common = plain.find({.id = page.id, .parameter = page.parameter}))
            page.signals.insert(page.signals.end(), common->signals.begin(), common->signals.end());
    }
    // Plain messages that match a page are left out here, as their signals are already in the
    // pages.
    for (const CanDbcMessage& message : plain.messages())
        if (!pages.find(message)) messages.push_back(message);
    return messages;
}

} // namespace

SimCanBus::SimCanBus(Setup& setup, CanPortsManager& pcPorts)
    : pcPorts(pcPorts), ports(setup.getDisplayType().nCAN) {
    pcPorts.ensurePorts(ports.size());
    // The ports' modes must be known before the channels are sorted below, because the presence of
    // an `obdResponder` decides where a channel goes.
    for (uint32_t index = 0; index < ports.size(); ++index) {
        ports[index].isVirtual = setup.getDisplayType().hasCanPortName(index);
        if (getPortMode(setup, index) == CanPortMode::Obdii) ports[index].obdResponder.emplace();
    }

    // Signals are collected for each bus first, since `completeMessages` can join them into frames
    // only when it has all of them.
    std::vector<std::vector<CanDbcMessage>> received(ports.size());
    for (SetupChannel* const input : setup.part<UnifiedChannelModel>().master().channels()) {
        // -1 marks inputs that don't come from CAN. Those are skipped, as are ports that the
        // display doesn't have.
        const int index = isCanInput(input->flags()) ? getCanPort(input->item()) : -1;
        if (index < 0 || !isValidPort(index)) continue;
        Port& port = ports[index];
        CanDbcMessage message;
        // A port in OBD-II mode gets no frames of its own. Its channels are answered on request if
        // they are parameters of mode 1, and are otherwise left out.
        if (port.obdResponder) {
            if (message.addSignal(input->item().get()) && message.parameter && message.parameter->mode == 1)
                port.obdResponder->addSignal(uint8_t(message.parameter->pid), message.id,
                                             {input, message.signals.front()});
        } else if (input->item()->getTid() == TID_DUDAZ_CAN_SOURCE) {
            addStreamEntry(port, *input);
        } else if (message.addSignal(input->item().get())) {
            received[index].push_back(std::move(message));
        }
    }
    for (size_t index = 0; index < ports.size(); ++index)
        for (const CanDbcMessage& message : completeMessages(received[index]))
            ports[index].frames.push_back(frameOf(setup, message));
}

void SimCanBus::addStreamEntry(Port& port, SetupChannel& input) {
    const SetupItem& source = *input.item();
    // A port has one type and one identifier for its stream. Each entry sets them again, so the
    // last one counts.
    port.streamType = source.getValueOr<uint8_t>(VID_DATA_TYPE, 0);
    const uint16_t controllerRegister =
        boost::endian::endian_reverse(source.getValueOr<uint16_t>(VID_CANCODE, 0));
    // The identifier is in the upper 11 bits once the bytes are swapped: 0x00A4 becomes 0xA400,
    // and shifted by 5 bits this is 0x520.
    port.streamId = quor::CanId::standard(controllerRegister >> 5);
    CanDbcData word;
    word.length = 16;
    word.dataType = CanDataType::Unsigned;
    word.isLittleEndian = true;
    port.stream.push_back({source.getValueOr<uint16_t>(VID_IDNUM, 0), {&input, word}});
}

SimCanBus::FrameState SimCanBus::frameOf(const Setup& setup, const CanDbcMessage& message) {
    FrameState state;
    if (message.isMultiplexed) {
        state.multiplexor = {message.multiplexStartBit, message.multiplexLength};
        state.multiplexIndex = message.multiplexIndex;
    }
    // If the multiplexor lies beyond the bytes of a classic frame, its signals can't be told apart
    // without the longer frame, so all of them count as far.
    const bool isMultiplexorFar =
        message.isMultiplexed && !state.multiplexor.fitsIn(CanFrame::classicCapacity);
    bool needsFd = false;
    for (const CanDbcData& layout : message.signals) {
        const quor::RCPtr<SetupItem> source = setup.getItemOfHandle(layout.item.storeItem());
        const SimCanSignal& signal = state.signals.emplace_back(source->getChannel(), layout);
        const bool isFar = isMultiplexorFar || !signal.field.fitsIn(CanFrame::classicCapacity);
        // One far signal from a CAN FD source makes the whole frame an FD frame. Without one, it
        // keeps the classic length.
        needsFd |= isFar && CanSetupSignal(source).isCanFd();
    }
    state.frame.identifier = message.id.number();
    state.frame.isExtended = message.id.isExtended();
    state.frame.isFd = state.frame.switchesBitRate = needsFd;
    state.frame.length = needsFd ? CanFrame::fdCapacity : CanFrame::classicCapacity;
    return state;
}

void SimCanBus::checkPortIndex(size_t index) const {
    if (isValidPort(index)) return;
    throw quor::Exception(
        quor::translate("CAN port index %0 is invalid for this display's %1 logical CAN ports. "
                        "Select a port supported by the setup or use a matching simulator host.")
            .arg(index)
            .arg(ports.size()));
}

void SimCanBus::fromHost(uint8_t index, const CanFrame& frame) {
    if (!isValidPort(index)) return;
    Port& port = ports[index];
    // The responder sees the frame before the checks of the PC's port, so requests are answered on
    // virtual ports too, and where sending is switched off.
    if (port.obdResponder) port.obdResponder->onRequest(frame);
    if (port.isVirtual || !pcPorts.portSettings(index).tx) return;
    // `hasDroppedFrame` is shared by all ports and never reset, so only the first invalid frame is
    // logged.
    if (frame.isValid()) {
        pcPorts.transmit(index, frame);
    } else if (!std::exchange(hasDroppedFrame, true)) {
        quor::logging::Log::write(quor::logging::Level::Warning, "Simulator: Dropped a frame that CAN",
                                  index + 1, " can't carry, with identifier ", frame.identifier,
                                  " and length ", int{frame.length}, ". Further ones aren't logged.");
    }
}

void SimCanBus::markAllDirty() {
    // This only sets a flag. A frame is sent after the next `encodeChannels`, and only if one of
    // its signals has a value.
    for (Port& port : ports)
        for (FrameState& state : port.frames) state.isForced = true;
}

bool SimCanBus::encodeChannels() {
    bool hasChanged = false;
    for (Port& port : ports)
        for (FrameState& state : port.frames) hasChanged |= state.encode();
    return hasChanged;
}

bool SimCanBus::FrameState::encode() {
    const auto before = frame.data;
    const auto bytes = std::span(frame.data).first(frame.length);
    bool hasValue = false;
    for (const SimCanSignal& signal : signals) hasValue |= signal.encode(bytes);
    // Without any value the frame isn't sent. `isForced` stays set, so the first value sends the
    // frame even if its bytes are still all 0.
    if (!hasValue) return false;
    // Written after the signals, so that the page number wins where a signal overlaps it.
    multiplexor.write(bytes, multiplexIndex);
    // The exchange comes first in the condition, so the flag is used up whether or not the bytes
    // have changed.
    if (!std::exchange(isForced, false) && frame.data == before) return false;
    // Stays set until the frame is sent. Several encodings before a flush therefore give one frame
    // with the latest bytes.
    isPending = true;
    return true;
}

void SimCanBus::flushToHost(HostInputs& host) {
    for (uint8_t index = 0; isValidPort(index); ++index) {
        sendOwnFrames(index, host);
        sendPcFrames(index, host);
    }
}

void SimCanBus::sendOwnFrames(uint8_t index, HostInputs& host) {
    Port& port = ports[index];
    if (port.obdResponder) {
        for (const CanFrame& response : port.obdResponder->takeResponses())
            host.sendCanFrame(index, response);
    } else if (port.streamType != 0) {
        sendStream(index, host);
    } else {
        for (FrameState& state : port.frames)
            if (std::exchange(state.isPending, false)) host.sendCanFrame(index, state.frame);
    }
}

void SimCanBus::sendStream(uint8_t index, HostInputs& host) const {
    const Port& port = ports[index];
    std::vector<DudazValue> values;
    // Streams are sent with each flush, even if no value has changed. An entry without a value is
    // sent as 0.
    for (const auto& [position, signal] : port.stream) {
        std::array<uint8_t, 2> word{};
        signal.encode(word);
        // Read back with the field that wrote it, so the byte order of `word` doesn't matter.
        // `encodeDudazStream` sets the order on the bus.
        values.push_back({position, uint16_t(signal.field.read(word))});
    }
    const std::vector<uint8_t> stream = encodeDudazStream(port.streamType, values);
    // Frame borders have no meaning in the stream: 14 bytes go out as a frame of 8 and one of 6.
    // An empty stream sends nothing.
    for (std::span rest = stream; !rest.empty();) {
        const auto piece = rest.first(std::min<size_t>(rest.size(), CanFrame::classicCapacity));
        host.sendCanFrame(index, CanFrame::of(port.streamId, piece));
        rest = rest.subspan(piece.size());
    }
}

void SimCanBus::sendPcFrames(uint8_t index, HostInputs& host) {
    checkPortIndex(index);
    if (ports[index].isVirtual) return;
    // Takes frames until the port has no more, so those that arrive during the loop are sent as
    // well.
    for (auto frames = pcPorts.takeSimulatorFrames(index); !frames.empty();
         frames = pcPorts.takeSimulatorFrames(index))
        for (const CanFrame& frame : frames)
            if (!frame.isRemote) host.sendCanFrame(index, frame); // remote frames have no data
}
