#pragma once

#include <span>
#include <vector>

#include "setup/model/setup_item.h"

// The clipboard holds a store file, whose item of TID_COPY_DATA contains the LED groups and rules.

inline constexpr const char* ledRulesClipboardFormat = "LEDRulesCopyData-CA013813419D";

/// Returns a file with copies of the items. If a group is listed together with its rules, they are copied
/// only once.
std::vector<char> ledRulesToBytes(const std::vector<quor::RCPtr<SetupItem>>& items);
/// Pastes groups into the setup and rules into the target group, if there is one, in one undo step. They get
/// free names. Rules from another display are adapted to the LEDs in the same places. If the bytes are
/// damaged, logs an error and pastes nothing.
std::vector<quor::RCPtr<SetupItem>> pasteLedRules(Setup& setup, const quor::RCPtr<SetupItem>& targetGroup,
                                                  std::span<const char> bytes);

void copyLedRulesToClipboard(const std::vector<quor::RCPtr<SetupItem>>& items);
/// Returns the file with LED groups and rules on the clipboard; nothing if the clipboard contains something
/// else. Asks the program that owns the clipboard, and may handle events meanwhile. Throws a quor::Exception
/// if that program doesn't answer.
std::optional<std::vector<char>> ledRulesOnClipboard();
