#pragma once

#include <optional>
#include <vector>

#include "sim/feed/host_inputs.h"
#include "sim/feed/sim_obd_responder.h"

class CanPortsManager;
class Setup;

/// The CAN buses of a simulated display. This class writes the simulated values of the channels into the
/// frames that the setup expects, and answers OBD-II requests. It connects each bus with the PC's port of the
/// same index.
class SimCanBus {
  public:
    /// Finds out what the setup receives at present. Later changes of the setup have no effect.
    SimCanBus(Setup& setup, CanPortsManager& pcPorts);

    bool isValidPort(size_t index) const { return index < ports.size(); }
    /// Throws a quor::Exception if the port isn't valid.
    void checkPortIndex(size_t index) const;

    /// Answers a frame from the display if it is an OBD-II request, and sends it on the PC's port if the
    /// port's settings allow that.
    void fromHost(uint8_t index, const quor::CanFrame& frame);

    /// Makes the next `encodeChannels` treat all frames as changed.
    void markAllDirty();
    /// Writes the channels' values into their frames. Returns true if any frame has changed.
    bool encodeChannels();
    /// Sends the host all changed frames, answers and streams, and the frames that the PC's ports have
    /// received. Throws a quor::narrow_cast_error for a stream that is too long.
    void flushToHost(HostInputs& host);

  private:
    struct FrameState {
        quor::CanFrame frame;
        std::vector<SimCanSignal> signals;
        quor::CanBitField multiplexor; ///< has no bits if there is no multiplexor
        uint32_t multiplexIndex = 0;
        bool isPending = false;
        bool isForced = true;

        /// Writes the values into the frame. Returns true if the frame has to be sent.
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
        uint8_t streamType = 0; ///< the type of a DuDaZ stream; 0 for none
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
