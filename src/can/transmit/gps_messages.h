#pragma once

#include <vector>

#include "can/transmit/can_transmit_msg.h"

/// Adds the three messages that send what the display's GPS receiver knows: position, orientation, and date
/// and time. It is one undo step of that name. Signals whose channels the setup lacks are left out. Throws a
/// quor::Exception, and adds nothing, when a channel has the name of one of the messages.
std::vector<CanTransmitMsg> addGpsMessages(Setup& setup, uint32_t port, const quor::String& stepName);
