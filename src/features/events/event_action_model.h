#pragma once

#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "features/events/event_effects.h"
#include "setup/channels/channel_filter_model.h"
#include "setup/channels/logic_terms.h"

/// What causes effects: a button that is pressed in one way, or the event of a channel.
struct EventActionEntry {
    uint8_t key = EventKey::None; ///< the key of a button or of a removed channel
    EventKind kind = EventKind::OutputEvent;
    quor::RCPtr<SetupItem> channel{};         ///< null for a button
    std::optional<LostChannel> lostChannel{}; ///< set if the channel was removed

    bool operator==(const EventActionEntry&) const = default;
    /// Returns a text such as "Up click" or "Oil Low actioned".
    quor::String text() const;
};

/// The actions of a setup: the display's buttons, the channels that raise events, and removed channels that
/// still have effects. Actions with effects on the chosen screen have an icon.
class EventActionModel final : public quor::Model {
  public:
    /// Sets the setup; null for no rows.
    void setSetup(std::shared_ptr<Setup> newSetup);
    void setScreen(std::optional<uint16_t> newScreen);

    /// Returns nothing if the row doesn't exist.
    std::optional<EventActionEntry> entryAt(int row) const;
    /// Returns the action that causes a keypad event.
    EventActionEntry actionOf(const SetupItem& event) const;
    /// Returns -1 if the action isn't listed.
    int rowOf(const EventActionEntry& action) const;
    bool hasEffects(int row) const;

    int rowCount(const quor::ModelIndex& parent = {}) const override;
    bool isValid(const quor::ModelIndex& index) const override;
    quor::String getText(const quor::ModelIndex& index,
                         quor::ValueRole role = quor::ValueRole::Text) const override;
    quor::Variant getValue(const quor::ModelIndex& index, quor::ValueRole role) const override;
    quor::String getHeaderText(int column, const quor::ModelIndex& parent = {}) const override;

  private:
    /// The actions that have effects on the screen.
    struct Marks {
        std::set<std::pair<uint8_t, EventKind>> keys;
        std::set<const SetupItem*> channels;
    };

    void rebuild();
    int firstLostRow() const;
    Marks readMarks() const;

    std::shared_ptr<Setup> setup;
    std::optional<uint16_t> screen;
    std::vector<EventActionEntry> buttons;
    std::vector<EventActionEntry> lostChannels;
    quor::RefCountedGuardedPtr<ChannelFilterModel> channels;
    mutable std::optional<Marks> marks; // read when a row is first shown
};
