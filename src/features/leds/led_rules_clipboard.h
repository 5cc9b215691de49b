#pragma once

#include <span>
#include <vector>

#include "setup/model/setup_item.h"

// Copied LED groups and rules are a store's file, with all of them below one item of TID_COPY_DATA.

inline constexpr const char* ledRulesClipboardFormat = "LEDRulesCopyData-CA013813419D";

/// Rules travel with their groups.
std::vector<char> ledRulesToBytes(const std::vector<quor::RCPtr<SetupItem>>& items);
/// Appends the groups to the setup's and the rules to the target group, if there is one, with free names and
/// in one step. Rules from another display light the LEDs that stand in the same places here. What is wrong
/// with the bytes goes to the log, and nothing is pasted then.
std::vector<quor::RCPtr<SetupItem>> pasteLedRules(Setup& setup, const quor::RCPtr<SetupItem>& targetGroup,
                                                  std::span<const char> bytes);

void copyLedRulesToClipboard(const std::vector<quor::RCPtr<SetupItem>>& items);
/// Nothing when the clipboard holds something else. Other things may happen while its owner is asked.
/// Throws a quor::Exception when that one doesn't answer.
std::optional<std::vector<char>> ledRulesOnClipboard();
