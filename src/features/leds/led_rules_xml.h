#pragma once

class Setup;

namespace quor {
class Archive;
}

/// Moves the display's LED groups and their rules, in the archive's current element, which is "led_rules" in
/// exported setups. Loading adds them in one step, all or nothing; the rules of a predefined group go into
/// the setup's own of that name. Needs no window. Throws a quor::Exception for a setup without any group.
void serializeLedRules(Setup& setup, quor::Archive& archive);
