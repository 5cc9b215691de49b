#pragma once

#include <optional>
#include <vector>

#include "sim/feed/host_inputs.h"
#include "sim/feed/sim_obd_responder.h"

class CanPortsManager;
class Setup;

/// The CAN buses of a simulated display. It makes the frames that the setup expects out of the channels'
/// simulated values, answers OBD-II, and joins each bus with the PC's port of the same index.
class SimCanBus {
  public:
    /// Takes what the setup receives as it is now.
    SimCanBus(Setup& setup, CanPortsManager& pcPorts);

    bool isValidPort(size_t index) const { return index < ports.size(); }
    /// Throws a quor::Exception unless it is.
    void checkPortIndex(size_t index) const;

    /// A frame that the display has sent. One for no port is dropped, and so is one that no bus can carry.
    void fromHost(uint8_t index, const quor::CanFrame& frame);

    /// The next encoding counts as a change of each frame that has a value.
    void markAllDirty();
    /// Puts the channels' values into their frames. Whether any has changed.
    bool encodeChannels();
    /// Sends the frames that have changed, answers and streams, and all that the PC's ports have received.
    /// Throws a quor::narrow_cast_error for a stream that is too long.
    void flushToHost(HostInputs& host);

  private:
    struct FrameState {
        quor::CanFrame frame;
        std::vector<SimCanSignal> signals;
        quor::CanBitField multiplexor; ///< without bits where there is none
        uint32_t multiplexIndex = 0;
        bool isPending = false;
        bool isForced = true;

        /// Whether it has become pending.
        bool encode();
    };

    struct StreamEntry {
        uint16_t position;
        SimCanSignal signal;
    };

    struct Port {
        bool isVirtual = false;
        std::vector<FrameState> frames;
        std::optional<SimObdResponder> obdResponder;
        uint8_t streamType = 0; ///< of DuDaZ; 0 for none
        quor::CanId streamId;
        std::vector<StreamEntry> stream;
    };

    static void addStreamEntry(Port& port, SetupChannel& input);
    static FrameState frameOf(const Setup& setup, const CanDbcMessage& message);
    void sendOwnFrames(uint8_t index, HostInputs& host);
    void sendStream(uint8_t index, HostInputs& host) const;
    void sendPcFrames(uint8_t index, HostInputs& host);

    CanPortsManager& pcPorts;
    std::vector<Port> ports;
    bool hasDroppedFrame = false;
};
