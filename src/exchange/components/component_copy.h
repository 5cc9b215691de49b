#pragma once

#include <optional>
#include <vector>

#include "exchange/xml/transfer_steps.h"
#include "framework/base/rc_object.h"
#include "framework/base/transfer_log.h"

class Setup;
class SetupItem;

/// Copies pages, channels, graphics, gauges of LEDs and LED rules to another setup, where they replace those
/// with the same numbers or names. Items that they need are copied, too, unless the target has some of the
/// same names. Returns messages about items that the target's display doesn't support, and about other
/// changes. The copy is one undo step. Throws a quor::Exception, and changes nothing, if the target can't
/// take one of the components.
TransferLog copyComponents(const std::vector<quor::RCPtr<SetupItem>>& components, Setup& target,
                           const TransferProgress& progress = {});

/// Returns the item that a component would replace; null if it would be new.
quor::RCPtr<SetupItem> findCounterpart(const SetupItem& component, const Setup& target);
/// True if the target's LEDs would switch from rules to settings, or back, so that what the user has made
/// there has no effect.
bool silencesLeds(const SetupItem& component, const Setup& target);
/// True if the target's display has the page, the CAN port, the LEDs or the kind of channel.
bool canTakeComponent(const quor::RCPtr<SetupItem>& component, const Setup& target);
/// Returns the number, from 0, of the CAN port that a component needs and the target lacks. Empty if it lacks
/// none.
std::optional<int> findMissingCanPort(const quor::RCPtr<SetupItem>& component, const Setup& target);
