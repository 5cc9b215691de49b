#pragma once

#include <cstdint>

#include "setup/channels/logic_terms.h"
#include "setup/model/setup_item.h"

struct DisplayTypeInfo;

// The channel whose value selects the display's page. A display counts pages either from 0 or from 1. Some
// displays also accept a channel that counts the other way: a hidden stage then adds or subtracts 1.

/// True if the display itself counts pages from 1.
bool isNativelyOneBased(const DisplayTypeInfo& display);
/// True if the installed firmware may count differently from `isNativelyOneBased`.
bool isPageNumberingUncertain(const DisplayTypeInfo& display);
/// Returns the number of the event manager's reference to the channel.
uint16_t pageSelectReference(const DisplayTypeInfo& display);

// These functions take the setup's event manager, which may be null.

/// Returns the channel's item; null if there is none.
quor::RCPtr<SetupItem> pageSelectChannel(const quor::RCPtr<SetupItem>& eventManager);
std::optional<LostChannel> lostPageSelectChannel(const quor::RCPtr<SetupItem>& eventManager);
/// Returns the stage that adds or subtracts 1; null if there is none.
quor::RCPtr<SetupItem> pageSelectConversion(const quor::RCPtr<SetupItem>& eventManager);
/// True if the channel's value 1 selects page 1.
bool isPageSelectOneBased(const quor::RCPtr<SetupItem>& eventManager);
/// Sets the channel in one undo step; null removes it. Throws a quor::Exception, and changes nothing, if the
/// display doesn't support the numbering.
void setPageSelectChannel(const quor::RCPtr<SetupItem>& eventManager, const quor::RCPtr<SetupItem>& channel,
                          bool isOneBased);
