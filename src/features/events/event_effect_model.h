#pragma once

#include <optional>

#include "features/events/event_effects.h"
#include "framework/models/random_access_model.h"
#include "setup/channels/logic_terms.h"
#include "setup/model/setup_item.h"

/// An effect, and the channel or screen that it changes.
struct EventEffectEntry {
    EventEffectCode code = EventEffectCode::None;
    quor::RCPtr<SetupItem> target;           ///< a channel's item; null for effects on the display itself
    std::optional<LostChannel> lostTarget{}; ///< set if the channel was removed
    uint16_t screen = 0;                     ///< the screen that `OpenScreen` opens
    quor::RCPtr<SetupItem> event;            ///< the keypad event; null for an effect that is only offered

    /// Reads the effect of a keypad event. Returns nothing if the event is incomplete.
    static std::optional<EventEffectEntry> ofEvent(const quor::RCPtr<SetupItem>& event);

    bool isSameEffect(const EventEffectEntry& other) const {
        return code == other.code && target == other.target && lostTarget == other.lostTarget &&
               screen == other.screen;
    }
    /// Returns the text with the present name of the channel or the screen.
    quor::String displayText(const Setup& setup) const;
    /// Returns the kind of the channel and its input, such as "Freeze: IntTripRaw".
    quor::String toolTip() const;
};

/// A list of effects of a setup, which is read again after each change of the setup.
class EventEffectBaseModel
    : public quor::RandomAccessModelBase<EventEffectEntry, std::vector<EventEffectEntry>> {
  public:
    /// Sets the setup; null for no rows.
    void setSetup(std::shared_ptr<Setup> newSetup);

    quor::String getText(const quor::ModelIndex& index,
                         quor::ValueRole role = quor::ValueRole::Text) const override;
    quor::String getHeaderText(int column, const quor::ModelIndex& parent = {}) const override;

  protected:
    Setup* getSetup() const { return setup.get(); }
    void rebuild();
    /// Only called if there is a setup.
    virtual Container readEffects() const = 0;

  private:
    std::shared_ptr<Setup> setup;
};

/// The effects that users can choose: those on channels, then those on the display itself.
class EventEffectModel final : public EventEffectBaseModel {
  private:
    Container readEffects() const override;
};
