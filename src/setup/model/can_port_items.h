#pragma once

#include "setup/model/setup_item.h"

// The CAN ports of a setup are the loggers and other equipment below its root, in their order.

/// Null when the setup has no such port.
quor::RCPtr<SetupItem> getCanPortItem(const Setup& setup, uint32_t port);
/// -1 for an item that is no port.
int getCanPortOfItem(const SetupItem& equipment);

// Model packages talk to the display over a port of their own. A package may protect it: then the user can't
// change what is received or sent there.

bool isCanPortProtected(const Setup& setup, int port);
/// Whether an item is received on the port, and is protected.
bool isProtectedModelSource(const SetupItem& source);
/// Whether a channel's item is a message that is sent on the port, and is protected.
bool isProtectedModelTransmit(const SetupItem& channel);
