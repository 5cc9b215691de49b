#pragma once

#include <vector>

#include "can/transmit/can_transmit_msg.h"

/// Adds messages with the data of the display's GPS receiver, in one undo step with the given name. Throws a
/// quor::Exception if the name of a message is taken.
std::vector<CanTransmitMsg> addGpsMessages(Setup& setup, uint32_t port, const quor::String& stepName);
