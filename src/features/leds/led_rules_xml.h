#pragma once

#include <functional>

#include "setup/model/setup_item.h"

namespace quor {
class Archive;
}

/// Moves what else is to stand in the element of a rule, in which the archive is.
using LedRuleDetails = std::function<void(const quor::RCPtr<SetupItem>& rule)>;

/// Moves the display's LED groups and their rules, in the archive's current element, which is "led_rules" in
/// exported setups. Loading adds them in one step, all or nothing; the rules of a predefined group go into
/// the setup's own of that name. Needs no window. Throws a quor::Exception for a setup without any group.
void serializeLedRules(Setup& setup, quor::Archive& archive, const LedRuleDetails& details = {});
