#pragma once

#include "setup/model/can_port_items.h"

// These functions remove the channels that are received on a CAN port, in one undo step. The display's own
// channels stay.

void clearCanReceive(Setup& setup, uint32_t port);
/// Changes the mode, and removes the channels that were received in the old mode.
void setPortMode(Setup& setup, uint32_t port, CanPortMode mode);
