#pragma once

#include "setup/model/can_port_items.h"

// These functions remove the channels that are received on a CAN port, in one undo step. The display's own
// channels stay.

void clearCanReceive(Setup& setup, uint32_t port);
/// Changes the mode, and removes the channels that were received in the old mode. Does nothing if the port
/// already has the mode, or if the setup lacks the port. Throws quor::InternalException for
/// CanPortMode::None.
void setPortMode(Setup& setup, uint32_t port, CanPortMode mode);
