#pragma once

#include <span>
#include <vector>

#include "setup/model/setup_item.h"

// The clipboard holds a store file with the LED groups and rules.

inline constexpr const char* ledRulesClipboardFormat = "LEDRulesCopyData-CA013813419D";

/// Returns a file with copies of the items.
std::vector<char> ledRulesToBytes(const std::vector<quor::RCPtr<SetupItem>>& items);
/// Pastes groups into the setup and rules into the target group, if there is one, in one undo step. If the
/// bytes are damaged, logs an error and pastes nothing.
std::vector<quor::RCPtr<SetupItem>> pasteLedRules(Setup& setup, const quor::RCPtr<SetupItem>& targetGroup,
                                                  std::span<const char> bytes);

void copyLedRulesToClipboard(const std::vector<quor::RCPtr<SetupItem>>& items);
/// Returns the LED groups and rules on the clipboard, or nothing. Throws a quor::Exception if the program
/// that owns the clipboard doesn't answer. The calling window may be closed meanwhile.
std::optional<std::vector<char>> ledRulesOnClipboard();
