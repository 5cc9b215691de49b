/*
 * Builds the setup that the event tests share, with short ways to read and change it. The tests
 * rely on the names Stint, Hot and Dry. Channels raise events through a limited range of keys,
 * which two of the helpers count and use up.
 */
#pragma once

#include <string>
#include <vector>

#include "features/events/keypad_events.h"
#include "features/events/trigger_choice.h"
#include "features/events/trigger_summary.h"
#include "setup/model/setup_pages.h"
#include "support/new_setup.h"

/// A new setup with a stopwatch and two channels that raise events.
struct EventSetup : NewSetup {
    using Item = quor::RCPtr<SetupItem>;
    using Effect = EventEffectCode;
    using Texts = std::vector<std::string>;

    explicit EventSetup(uint16_t displayType = DISPLAY_JW24, PlugIns plugIns = {})
        : NewSetup(displayType, plugIns) {
        add(ChannelKind::Stopwatch, "Stint");
        addAlarm("Hot");
        addAlarm("Dry");
    }

    KeypadEvents events{*setup};

    Item item(const quor::String& name) const { return setup->findChannelItem(name); }
    UnifiedChannel& channel(const quor::String& name) const { return *channels.findByName(name); }
    Item page(uint16_t screen) const { return getPageItem(*setup, screen); }

    /// A logic channel without conditions.
    Item addAlarm(const quor::String& name) {
        // Joins the new channel and the removal of its groups into one undo step.
        const SetupUndoScope scope(*setup, "Add alarm");
        const Item alarm = channels.createChannel(ChannelKind::Logic, name)->item();
        alarm->getReference(RID_SENSOR)->deleteItems(TID_GROUP);
        return alarm;
    }

    template <class Change>
    void edit(Change change) {
        const SetupUndoScope scope(*setup, "Edit");
        change();
    }

    /// Sets the triggers of the stopwatch as the dialog does.
    void choose(uint16_t screen, Effect effect, std::set<ButtonTrigger> buttons, const Texts& names = {}) {
        ScreenTriggers triggers{std::move(buttons), {}};
        for (const std::string& name : names) triggers.channels.emplace_back(&channel(name));
        TriggerChoice choice(channel("Stint"), effect);
        // Replaces the triggers of this effect on one page and leaves other pages alone. With no
        // buttons and no names the effect is taken off that page.
        choice.setTriggersOn(page(screen), triggers);
        choice.apply();
    }

    quor::String summary(Effect effect) const { return TriggerSummary(item("Stint"), effect).summaryText(); }

    int keysInUse() const {
        int count = 0;
        // None ends the range and is not a key itself.
        for (int key = events.firstUserEventKey(); key < EventKey::None; ++key)
            count += events.hasEventGauge(uint8_t(key));
        return count;
    }

    /// Uses keys until only `free` are left.
    void takeKeys(int free) {
        edit([&] {
            // Stops short of the last `free` keys: with 2, the keys None - 2 and None - 1 stay
            // unused. This holds as long as no key after the first allocated one is in use.
            for (int key = events.allocateUserEvent(); key < EventKey::None - free; ++key) {
                events.findOrCreateEventGauge(0, uint8_t(key), std::nullopt);
                events.setOutputEvent(9, Effect::OpenScreen, uint8_t(key), 0, 1);
            }
        });
    }
};

inline constexpr ButtonTrigger upClick{EventKey::Up, EventKind::Click};
inline constexpr ButtonTrigger upHold{EventKey::Up, EventKind::Hold};
inline constexpr ButtonTrigger selectLongClick{EventKey::Select, EventKind::LongClick};
