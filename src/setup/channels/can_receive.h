#pragma once

#include "setup/model/can_port_items.h"

// What changes all that is received on a CAN port, in one undo step. The display's own channels stay.

void clearCanReceive(Setup& setup, uint32_t port);
/// What was received in the other mode goes. Nothing happens for a port that has the mode, or that the setup
/// lacks. Throws quor::InternalException for CanPortMode::None.
void setPortMode(Setup& setup, uint32_t port, CanPortMode mode);
