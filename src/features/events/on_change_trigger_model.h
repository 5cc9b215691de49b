#pragma once

#include <memory>

#include "framework/models/random_access_model.h"
#include "setup/channels/unified_channel.h"
#include "setup/model/setup_update_listener.h"
#include "setup/pickers/channel_selector_panel.h"

/// The channels whose change makes the display show its "On Change Screen", and how long it does. What the
/// user moves between the two lists reaches the setup with `apply`. Each change of the setup is one undo
/// step. The setup may go first.
class OnChangeTriggerModel final : public ChannelSelectorInterface,
                                   public quor::GuardedObject,
                                   private SetupUpdateListener {
  public:
    static constexpr size_t mostTriggers = 64;

    explicit OnChangeTriggerModel(Setup& setup);
    ~OnChangeTriggerModel() override;

    /// The setup has other times.
    const quor::Signal<> changed;

    quor::Model& availableModel() override { return available; }
    quor::Model& selectedModel() override { return selected; }
    void moveToSelected(const quor::ModelSelection& selection) override;
    void moveToAvailable(const quor::ModelSelection& selection) override;
    /// Throws a quor::Exception for a channel that is itself computed from the triggers.
    void apply();
    /// Drops the moves that aren't applied.
    void revert();

    // In milliseconds; 0 while they were never set. The timeout is kept between 1 and 30 seconds.
    uint16_t initialDelay() const;
    uint16_t revertTimeout() const;
    void setInitialDelay(uint16_t milliseconds);
    void setRevertTimeout(uint16_t milliseconds);

    // The display's own channels that open the screen and leave it. Both are made when they are missing.
    quor::RCPtr<SetupItem> createTriggerOutput();
    quor::RCPtr<SetupItem> createRevertTriggerOutput();
    /// The times stay.
    void removeTriggers();

  private:
    using Row = quor::GuardedPtr<UnifiedChannel>;
    using Rows = std::vector<Row>;
    using List = quor::VectorModel<Row, quor::FieldTraitsColumns<Row>>;

    void onEndUpdate(bool hadEvents) override;
    Rows storedTriggers() const;
    void select(Rows chosen);
    uint16_t time(uint16_t vid) const;
    void setTime(uint16_t vid, uint16_t milliseconds, const quor::String& stepName);

    const std::weak_ptr<Setup> setup;
    List available;
    List selected;
    bool hasMoves = false;
    std::pair<uint16_t, uint16_t> toldTimes;
};
