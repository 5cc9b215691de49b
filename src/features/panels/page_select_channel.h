#pragma once

#include <cstdint>

#include "setup/channels/logic_terms.h"
#include "setup/model/setup_item.h"

struct DisplayTypeInfo;

// The channel whose value tells the display which page to show. A display counts its pages either from 0 or
// from 1. Some also take a channel that counts the other way: a hidden stage then adds or subtracts one.

/// Whether the display itself shows page 1 for the value 1, and not for 0.
bool isNativelyOneBased(const DisplayTypeInfo& display);
/// Whether the installed firmware may count otherwise than `isNativelyOneBased` tells.
bool isPageNumberingUncertain(const DisplayTypeInfo& display);
/// The number of the event manager's reference to the channel.
uint16_t pageSelectReference(const DisplayTypeInfo& display);

// These take the setup's event manager, or null.

/// The item behind all stages; null without one.
quor::RCPtr<SetupItem> pageSelectChannel(const quor::RCPtr<SetupItem>& eventManager);
std::optional<LostChannel> lostPageSelectChannel(const quor::RCPtr<SetupItem>& eventManager);
/// The stage that adds or subtracts one; null without one.
quor::RCPtr<SetupItem> pageSelectConversion(const quor::RCPtr<SetupItem>& eventManager);
/// Whether the channel's value 1 selects page 1.
bool isPageSelectOneBased(const quor::RCPtr<SetupItem>& eventManager);
/// Null takes the channel away, so that the display's own switch selects pages, if it has one. It is one undo
/// step. Throws a quor::Exception, and changes nothing, for a numbering that the display can't have, and when
/// the stage has a sensor that isn't linear.
void setPageSelectChannel(const quor::RCPtr<SetupItem>& eventManager, const quor::RCPtr<SetupItem>& channel,
                          bool isOneBased);
