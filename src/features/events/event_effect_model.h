#pragma once

#include <optional>

#include "features/events/event_effects.h"
#include "framework/models/random_access_model.h"
#include "setup/channels/logic_terms.h"
#include "setup/model/setup_item.h"

/// An effect, and what it is on.
struct EventEffectEntry {
    EventEffectCode code = EventEffectCode::None;
    quor::RCPtr<SetupItem> target;           ///< a channel's item; null for effects on the display itself
    std::optional<LostChannel> lostTarget{}; ///< in place of a channel that is gone
    uint16_t screen = 0;                     ///< the one that is opened
    quor::RCPtr<SetupItem> event; ///< the keypad event that holds it; null for one that is only offered

    /// Nothing for a keypad event that has no effect, or never had its channel or its screen.
    static std::optional<EventEffectEntry> ofEvent(const quor::RCPtr<SetupItem>& event);

    bool isSameEffect(const EventEffectEntry& other) const {
        return code == other.code && target == other.target && lostTarget == other.lostTarget &&
               screen == other.screen;
    }
    /// With the name that the channel or the screen has now.
    quor::String displayText(const Setup& setup) const;
    /// What kind of channel that is, and what it reads: "Freeze: IntTripRaw".
    quor::String toolTip() const;
};

/// A list of effects of a setup, which is read again whenever that has changed.
class EventEffectBaseModel
    : public quor::RandomAccessModelBase<EventEffectEntry, std::vector<EventEffectEntry>> {
  public:
    /// Null leaves no rows.
    void setSetup(std::shared_ptr<Setup> newSetup);

    quor::String getText(const quor::ModelIndex& index,
                         quor::ValueRole role = quor::ValueRole::Text) const override;
    quor::String getHeaderText(int column, const quor::ModelIndex& parent = {}) const override;

  protected:
    Setup* getSetup() const { return setup.get(); }
    void rebuild();
    /// Only asked while there is a setup.
    virtual Container readEffects() const = 0;

  private:
    std::shared_ptr<Setup> setup;
};

/// The effects that a setup offers: those of its channels, then those on the display itself.
class EventEffectModel final : public EventEffectBaseModel {
  private:
    Container readEffects() const override;
};
