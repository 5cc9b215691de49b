#pragma once

#include <vector>

#include "can/transmit/can_transmit_msg.h"

/// Adds three messages with the data of the display's GPS receiver: position, orientation, and date and time.
/// This makes one undo step with the given name. Signals whose channels are missing in the setup are left
/// out. If the name of a message is taken, throws a quor::Exception and adds nothing.
std::vector<CanTransmitMsg> addGpsMessages(Setup& setup, uint32_t port, const quor::String& stepName);
