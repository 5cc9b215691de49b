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

/// Returns the layout of the LEDs to which a rule, or an item within it, refers. It has no LEDs if the
/// display has none.
LedLayout ledLayoutFor(SetupItem& item);
/// True if the code means that a channel determines the LED's colour.
bool isChannelColour(const LedLayout& layout, uint16_t code);

/// Returns the groups of the display's rules. Throws a quor::Exception if there are none.
quor::RCPtr<SetupGroup> requireLedGroups(Setup& setup);
/// Returns the items without the rules whose group is also among them.
std::vector<quor::RCPtr<SetupItem>> withoutRulesOfListedGroups(std::vector<quor::RCPtr<SetupItem>> items);
/// Returns the rules of all groups of an owner, in their order.
std::vector<quor::RCPtr<SetupItem>> ledRulesOf(SetupItem& owner);
/// True if no group, or no rule, of the owner has the name. `except` doesn't count.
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
/// Copies a rule, and increases the number at the end of its name. The copy of a predefined rule is an
/// ordinary one.
quor::RCPtr<SetupItem> duplicateLedRule(SetupItem& rule);

LEDPatternMode patternModeOf(const SetupItem& condition);
/// Returns the missing channel of a condition's pattern. Empty if no channel is missing or there is no
/// pattern.
std::optional<LostChannel> lostPatternChannel(const SetupItem& condition);
/// Returns the names of all channels that a rule needs and the setup lacks.
std::set<quor::String> lostChannelsOf(SetupItem& rule);
/// Returns the LEDs to which a condition gives a colour or a flash colour, in the order in which its pattern
/// uses them: by ascending or descending numbers. Numbers from `ledCount` on are left out.
std::vector<uint16_t> patternLeds(SetupItem& condition, size_t ledCount);
