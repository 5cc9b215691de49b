#pragma once

#include <cstdint>

#include "setup/model/setup_item.h"
#include "setup/store/ids.h"
#include "setup/store/setup_item_adaptor.h"

// Each CAN port has two items in a setup: the equipment item holds the received channels, and the connection
// item holds the port's settings. Ports are counted from 0.

/// Returns the port's equipment item, or null if the setup has no such port.
quor::RCPtr<SetupItem> getCanPortItem(const Setup& setup, uint32_t port);
/// Returns the number of the port that this equipment belongs to, or -1 if it belongs to none.
int getCanPortOfItem(const SetupItem& equipment);
/// Returns the port's connection item, or null if the setup has no such port.
quor::RCPtr<SetupItem> getConnectionItem(const Setup& setup, uint32_t port);

enum class CanPortMode : uint8_t {
    None, ///< the setup has no such port
    Receive,
    Obdii ///< requests diagnostic values from the car
};
/// `setPortMode` in setup/channels/can_receive.h changes the mode.
CanPortMode getPortMode(const Setup& setup, uint32_t port);

/// True if a channel's item is a CAN message that the display sends. Its VID_ABS_RATE is then the rate of
/// sending, not of logging.
bool isCanTransmitMessage(const SetupItemAdaptor& channel);

// Model packages exchange data with the display over a port of their own. A package may protect this port.
// The user then can't change what is received or sent there.

constexpr int modelCanPort = 2;
bool isCanPortProtected(const Setup& setup, int port);
/// True if the item is received on the model's port and is protected.
bool isProtectedModelSource(const SetupItem& source);
/// True if the item is sent on the model's port and is protected.
bool isProtectedModelTransmit(const SetupItem& channel);

/// The TIDs of equipment items.
inline constexpr uint16_t loggerTids[] = {EQUIP_XQ97,     EQUIP_XQ99,   EQUIP_EMS,
                                          EQUIP_EXTERNAL, EQUIP_XQ99L2, EQUIP_XQ1};
