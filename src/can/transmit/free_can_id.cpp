/*
 * Walks the standard identifiers upwards from `usualId` and takes the first that is neither known
 * on the port nor reserved for the display type.
 */
#include "can/transmit/free_can_id.h"

#include "can/receive/can_port_setup.h"
#include "can/transmit/can_transmit_msg.h"
#include "setup/model/setup.h"

using quor::CanId;

CanId freeCanId(const Setup& setup, uint32_t port) {
    const std::set<CanId> known = knownCanIds(setup, port);
    for (uint32_t number = CanTransmitMsg::usualId.number(); number <= CanId::standardMask; ++number)
        if (const CanId id = CanId::standard(number);
            !known.contains(id) && !isReservedCanId(setup.getDisplayType(), id))
            return id;
    return CanTransmitMsg::usualId;
}
