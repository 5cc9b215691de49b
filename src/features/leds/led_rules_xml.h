#pragma once

#include <functional>

#include "setup/model/setup_item.h"

namespace quor {
class Archive;
}

/// Reads or writes additional data in the element of a rule, which is the archive's current one.
using LedRuleDetails = std::function<void(const quor::RCPtr<SetupItem>& rule)>;

/// Reads or writes the display's LED groups and their rules, in the archive's current element. In exported
/// setups, that is "led_rules". Reading adds them in one undo step; if it fails, nothing is changed. The
/// rules of a predefined group are added to the setup's own group of that name. Needs no window. Throws a
/// quor::Exception if the setup has no group.
void serializeLedRules(Setup& setup, quor::Archive& archive, const LedRuleDetails& details = {});
