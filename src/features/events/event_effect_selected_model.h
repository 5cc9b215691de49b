#pragma once

#include <span>

#include "features/events/event_action_model.h"
#include "features/events/event_effect_model.h"

/// The effects of one action on one screen, in the order in which the display runs them. Each edit is one
/// undo step. If an edit fails, nothing is changed.
class EventEffectSelectedModel final : public EventEffectBaseModel {
  public:
    /// Without a screen or without an action, the list is empty, and effects can't be added.
    void setScreen(std::optional<uint16_t> newScreen);
    void setAction(std::optional<EventActionEntry> newAction);
    const std::optional<EventActionEntry>& action() const { return shownAction; }
    /// Returns -1 if the event isn't listed.
    int rowOfEvent(const SetupItem& event) const;
    bool canAdd() const { return bool(screenItem()) && shownAction; }

    /// Adds the effects that the action doesn't have, or throws a quor::Exception.
    void addEffects(std::span<const EventEffectEntry> added);
    bool eraseRow(int row) override { return eraseSelection(quor::ModelSelection(index(row, 0))); }
    bool eraseSelection(const quor::ModelSelection& selection) override;
    /// Returns false if the selected rows can't move further in this direction.
    bool moveSelection(const quor::ModelSelection& selection, int direction) override;

  private:
    Container readEffects() const override;
    quor::RCPtr<SetupItem> screenItem() const;
    uint8_t keyForNewEffect() const;
    /// Returns the selected rows that exist, in ascending order.
    std::vector<int> rowsOf(const quor::ModelSelection& selection) const;

    std::optional<uint16_t> screen;
    std::optional<EventActionEntry> shownAction;
};
