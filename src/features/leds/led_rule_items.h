#pragma once

#include <set>
#include <vector>

#include "setup/channels/logic_terms.h"
#include "setup/model/page_references.h"

struct LedLayout;

// LED rules belong to groups, and groups to an owner: the setup's own item for the display's LEDs, or the
// gauge of on-screen LEDs. A rule has conditions. Each condition has logic terms, the states of LEDs, and
// possibly a pattern.

/// How the value of a condition's pattern channel selects among its LEDs.
enum class LEDPatternMode : uint8_t { None, Interpolate, BitPattern };

/// The number of a condition's reference to its pattern channel.
inline constexpr uint16_t ledPatternReference = 3;

/// Returns the bit of an LED in the masks of rules and of their program.
constexpr uint64_t ledBit(unsigned led) {
    return uint64_t{1} << (led % 64);
}

/// Returns the layout of the LEDs of a rule or of an item in a rule.
LedLayout ledLayoutFor(SetupItem& item);
/// True if the code means that a channel determines the LED's colour.
bool isChannelColour(const LedLayout& layout, uint16_t code);

/// Returns the groups of the display's rules. Throws a quor::Exception if there are none.
quor::RCPtr<SetupGroup> requireLedGroups(Setup& setup);
std::vector<quor::RCPtr<SetupItem>> withoutRulesOfListedGroups(std::vector<quor::RCPtr<SetupItem>> items);
/// Returns the rules of all groups of an owner, in their order.
std::vector<quor::RCPtr<SetupItem>> ledRulesOf(SetupItem& owner);
bool isGroupNameFree(SetupItem& owner, const quor::String& name, const SetupItem* except = nullptr);
bool isRuleNameFree(SetupItem& owner, const quor::String& name, const SetupItem* except = nullptr);
/// Returns a free name, such as "Brake", "Brake (1)" or "Brake (2)".
quor::String uniquePastedName(const std::set<quor::String>& taken, const quor::String& name);

// Each of these functions adds an item at the end, in one undo step, and returns it.

quor::RCPtr<SetupItem> addLedGroup(Setup& setup, const quor::String& name);
/// Adds a rule with a default condition.
quor::RCPtr<SetupItem> addLedRule(SetupItem& group, const quor::String& name);
/// Adds a condition that is always true.
quor::RCPtr<SetupItem> addDefaultCondition(SetupItem& rule);
quor::RCPtr<SetupItem> duplicateCondition(SetupItem& condition);
/// Copies a rule, and increases the number at the end of its name.
quor::RCPtr<SetupItem> duplicateLedRule(SetupItem& rule);

LEDPatternMode patternModeOf(const ValueInterface& condition);
/// Returns the missing channel of a condition's pattern.
std::optional<LostChannel> lostPatternChannel(const SetupItem& condition);
/// Returns the names of all channels that a rule needs and the setup lacks.
std::set<quor::String> lostChannelsOf(SetupItem& rule);
/// Returns the LEDs that a condition lights, in the order in which its pattern uses them.
std::vector<uint16_t> patternLeds(const ValueInterface& condition, size_t ledCount);
