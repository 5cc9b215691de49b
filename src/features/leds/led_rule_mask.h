#pragma once

#include <vector>

#include "framework/base/string_list.h"
#include "setup/model/setup_item.h"
#include "setup/store/session.h"
#include "setup/store/setup_item_adaptor.h"

// A rule drives the LEDs of its mask alone, whatever colours its conditions give to others. To the user both
// are one: what has a colour lights up.

/// The LEDs that a condition lights, as bits of its rule's mask.
uint64_t litLeds(SetupItem& condition);
/// Puts those of them that are asked for into the mask, in the caller's step.
void driveLitLeds(SetupItem& condition, uint64_t leds = ~uint64_t{0});
/// The names of the LEDs that stay dark though a condition lights them. Older setups have some.
quor::StringList undrivenLeds(SetupItem& rule);
/// The names of the LEDs that both of two rules drive.
quor::StringList sharedLeds(SetupItem& rule, const SetupItem& other);
/// Whether a rule lights nothing, as none of its display's LEDs is in its mask.
bool hasEmptyMask(SetupItem& rule);
/// The names of those whose colour shall come from a channel, though none was chosen.
quor::StringList ledsWithoutColourChannel(SetupItem& rule);

/// Changes which LEDs a rule drives. Those that leave lose their colours, and get them back when they return
/// while it lives.
class LedRuleMask {
  public:
    using Item = quor::RCPtr<SetupItem>;

    explicit LedRuleMask(Item rule) : rule(std::move(rule)) {}

    /// In the caller's step.
    void setLeds(uint64_t leds);

  private:
    struct Taken {
        Item condition;
        SetupItemAdaptor state;
    };
    void take(const Item& condition, const Item& state);

    const Item rule;
    const Velmora5::Session attic;
    std::vector<Taken> taken;
};
