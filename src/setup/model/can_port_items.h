#pragma once

#include <cstdint>

#include "setup/model/setup_item.h"
#include "setup/store/ids.h"
#include "setup/store/setup_item_adaptor.h"

// A CAN port of a setup has two items, which are found by its number from 0. The equipment, one of the
// loggers and others below the root in their order, holds what is received. The connection holds the port's
// settings.

/// The equipment. Null when the setup has no such port.
quor::RCPtr<SetupItem> getCanPortItem(const Setup& setup, uint32_t port);
/// -1 for an item that is no port's equipment.
int getCanPortOfItem(const SetupItem& equipment);
/// Null when the setup has no such port.
quor::RCPtr<SetupItem> getConnectionItem(const Setup& setup, uint32_t port);

enum class CanPortMode : uint8_t {
    None, ///< the setup has no such port
    Receive,
    Obdii ///< asks a car for the values of its diagnosis
};
/// See `setPortMode` in setup/channels/can_receive.h.
CanPortMode getPortMode(const Setup& setup, uint32_t port);

/// Whether a channel's item is a message that is sent. Its VID_ABS_RATE tells how often, and nothing of logs.
bool isCanTransmitMessage(const SetupItemAdaptor& channel);

// Model packages talk to the display over a port of their own. A package may protect it: then the user can't
// change what is received or sent there.

constexpr int modelCanPort = 2;
bool isCanPortProtected(const Setup& setup, int port);
/// Whether an item is received on the port, and is protected.
bool isProtectedModelSource(const SetupItem& source);
/// Whether a channel's item is a message that is sent on the port, and is protected.
bool isProtectedModelTransmit(const SetupItem& channel);

/// The kinds of equipment, each item of which stands for a port.
inline constexpr uint16_t loggerTids[] = {EQUIP_XQ97,     EQUIP_XQ99,   EQUIP_EMS,
                                          EQUIP_EXTERNAL, EQUIP_XQ99L2, EQUIP_XQ1};
