#pragma once

#include <span>

#include "features/events/event_action_model.h"
#include "features/events/event_effect_model.h"

/// The effects of one action on one screen, in the order in which the display runs them. Each edit is one
/// undo step, all or nothing, after which the priorities are 0, 1, 2 ... and no key is held in vain.
class EventEffectSelectedModel final : public EventEffectBaseModel {
  public:
    /// The list is empty and takes nothing unless it has both.
    void setScreen(std::optional<uint16_t> newScreen);
    void setAction(std::optional<EventActionEntry> newAction);
    const std::optional<EventActionEntry>& action() const { return shownAction; }
    /// -1 for the effect of another action.
    int rowOfEvent(const SetupItem& event) const;
    bool canAdd() const { return bool(screenItem()) && shownAction; }

    /// Appends those that the action lacks, unless their channels are gone. Throws a quor::Exception when the
    /// action's own channel is gone, or can't get a key.
    void addEffects(std::span<const EventEffectEntry> added);
    bool eraseRow(int row) override { return eraseSelection(quor::ModelSelection(index(row, 0))); }
    bool eraseSelection(const quor::ModelSelection& selection) override;
    /// False when a selected row stands at that end already.
    bool moveSelection(const quor::ModelSelection& selection, int direction) override;

  private:
    Container readEffects() const override;
    quor::RCPtr<SetupItem> screenItem() const;
    uint8_t keyForNewEffect() const;
    /// The selected rows that exist, in ascending order.
    std::vector<int> rowsOf(const quor::ModelSelection& selection) const;

    std::optional<uint16_t> screen;
    std::optional<EventActionEntry> shownAction;
};
