#pragma once

#include <optional>
#include <vector>

#include "exchange/xml/transfer_steps.h"
#include "framework/base/rc_object.h"
#include "framework/base/transfer_log.h"

class Setup;
class SetupItem;

/// Copies components to another setup: pages, channels, graphics, gauges of LEDs, and LED rules. Each copy
/// replaces the target's component with the same number or name. The items that a component needs are copied
/// too, unless the target already has items with these names. The copy is one undo step.
///
/// Returns warnings for the user. If the target can't take one of the components, throws a quor::Exception
/// and changes nothing.
TransferLog copyComponents(const std::vector<quor::RCPtr<SetupItem>>& components, Setup& target,
                           const TransferProgress& progress = {});

/// Returns the item that a component would replace; null if it would be new.
quor::RCPtr<SetupItem> findCounterpart(const SetupItem& component, const Setup& target);
/// True if the target's LEDs would ignore their present rules or settings after the copy.
bool silencesLeds(const SetupItem& component, const Setup& target);
/// True if the target's display has what the component needs: its page, CAN port, LEDs or kind of channel.
bool canTakeComponent(const quor::RCPtr<SetupItem>& component, const Setup& target);
/// Returns the CAN port, from 0, that a component needs but the target lacks.
std::optional<int> findMissingCanPort(const quor::RCPtr<SetupItem>& component, const Setup& target);
