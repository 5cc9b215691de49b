#pragma once

#include <optional>
#include <vector>

#include "exchange/xml/transfer_steps.h"
#include "framework/base/rc_object.h"
#include "framework/base/transfer_log.h"

class Setup;
class SetupItem;

/// Copies pages, channels, graphics, gauges of LEDs and LED rules into another setup, in place of those of
/// the same numbers or names. They bring along what they need and the target has none of by name; the answer
/// tells what of that its display doesn't support, and what else has changed. One undo step; throws a
/// quor::Exception, and changes nothing, when the target can't take one of the components themselves.
TransferLog copyComponents(const std::vector<quor::RCPtr<SetupItem>>& components, Setup& target,
                           const TransferProgress& progress = {});

/// What a component would replace; null when it is new.
quor::RCPtr<SetupItem> findCounterpart(const SetupItem& component, const Setup& target);
/// Whether the LEDs would follow rules in place of the settings that the target's user made, or the other
/// way.
bool silencesLeds(const SetupItem& component, const Setup& target);
/// Whether the target's display has the page, the port, the LEDs or the kind of channel.
bool canTakeComponent(const quor::RCPtr<SetupItem>& component, const Setup& target);
/// The number, from 0, of the CAN port that a component needs and the target hasn't got.
std::optional<int> findMissingCanPort(const quor::RCPtr<SetupItem>& component, const Setup& target);
