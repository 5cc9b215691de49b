/*
 * Passes played frames on to a port's slot and turns each status other than Ok into an exception.
 */
#include "can/ports/managed_can_playback_port.h"

#include "can/ports/can_port_slot.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"

quor::CanReception ManagedCanPlaybackPort::receive(std::chrono::milliseconds timeout) {
    // There is never anything to receive, but returning at once would make a loop of receive calls
    // spin without a pause.
    std::this_thread::sleep_for(timeout);
    return {quor::CanStatus::NothingReceived};
}

quor::CanStatus ManagedCanPlaybackPort::transmit(const quor::CanFrame& frame) {
    frame.validate();
    const quor::CanStatus status = slot.play(frame);
    if (status == quor::CanStatus::Ok) return status;
    throw quor::Exception(
        quor::translate("CAN%0 ASC playback stopped (error %1). Check the port status in CAN Ports "
                        "before restarting playback. %2")
            .arg(slot.number)
            .arg(uint32_t(status))
            .arg(slot.status().lastError));
}
