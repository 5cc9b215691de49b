#pragma once

#include <set>
#include <vector>

#include "setup/channels/logic_terms.h"
#include "setup/model/page_references.h"

struct LedLayout;

// LED rules stand in groups, and those below an owner: the setup's own item for the display's LEDs, or the
// gauge of on-screen LEDs. A rule has conditions, and each of those has logic terms, the states of LEDs, and
// maybe a pattern.

/// How a condition's pattern channel chooses among its LEDs.
enum class LEDPatternMode : uint8_t { None, Interpolate, BitPattern };

/// The number of a condition's reference to that channel.
inline constexpr uint16_t ledPatternReference = 3;

/// An LED in the masks of rules and of their program.
constexpr uint64_t ledBit(unsigned led) {
    return uint64_t{1} << (led % 64);
}

/// The LEDs that a rule, or anything in it, is about. No LEDs for a display without any.
LedLayout ledLayoutFor(SetupItem& item);
/// Whether LEDs with this colour take it from a channel.
bool isChannelColour(const LedLayout& layout, uint16_t code);

/// The groups of the display's rules. Throws a quor::Exception when there isn't even the first one.
quor::RCPtr<SetupGroup> requireLedGroups(Setup& setup);
/// Of groups and rules, what doesn't travel with another of them.
std::vector<quor::RCPtr<SetupItem>> withoutRulesOfListedGroups(std::vector<quor::RCPtr<SetupItem>> items);
/// The rules of all groups of an owner, in their order.
std::vector<quor::RCPtr<SetupItem>> ledRulesOf(SetupItem& owner);
/// Whether no group, or no rule, of an owner has the name. The excepted one doesn't count.
bool isGroupNameFree(SetupItem& owner, const quor::String& name, const SetupItem* except = nullptr);
bool isRuleNameFree(SetupItem& owner, const quor::String& name, const SetupItem* except = nullptr);
/// "Brake", or when that is taken "Brake (1)", then "Brake (2)" and so on.
quor::String uniquePastedName(const std::set<quor::String>& taken, const quor::String& name);

// Each of these is one step, and answers the new last item.

quor::RCPtr<SetupItem> addLedGroup(Setup& setup, const quor::String& name);
/// With a default condition.
quor::RCPtr<SetupItem> addLedRule(SetupItem& group, const quor::String& name);
/// One that is always active.
quor::RCPtr<SetupItem> addDefaultCondition(SetupItem& rule);
quor::RCPtr<SetupItem> duplicateCondition(SetupItem& condition);
/// The number at the end of its name is counted on. The copy of a predefined rule is an ordinary one.
quor::RCPtr<SetupItem> duplicateLedRule(SetupItem& rule);

LEDPatternMode patternModeOf(const SetupItem& condition);
/// The channel that a pattern looks for in vain. It lights nothing then. Nothing without a pattern.
std::optional<LostChannel> lostPatternChannel(const SetupItem& condition);
/// The names of all channels that a rule looks for in vain.
std::set<quor::String> lostChannelsOf(SetupItem& rule);
/// The LEDs below a count to which a condition gives a colour or a flash colour, in the order in which its
/// pattern takes them: by their numbers, or against them.
std::vector<uint16_t> patternLeds(SetupItem& condition, size_t ledCount);
