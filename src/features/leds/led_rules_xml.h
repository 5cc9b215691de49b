#pragma once

#include <functional>

#include "setup/model/setup_item.h"

namespace quor {
class Archive;
}

/// Reads or writes additional data of a rule in the archive's current element.
using LedRuleDetails = std::function<void(const quor::RCPtr<SetupItem>& rule)>;

/// Reads or writes the display's LED groups and their rules, in the archive's current element. Reading adds
/// them in one undo step; if it fails, nothing is changed. Throws a quor::Exception if the setup has no
/// group.
void serializeLedRules(Setup& setup, quor::Archive& archive, const LedRuleDetails& details = {});
