#pragma once

#include <memory>

#include "framework/models/random_access_model.h"
#include "setup/channels/unified_channel.h"
#include "setup/model/setup_update_listener.h"
#include "setup/pickers/channel_selector_panel.h"

/// The channels that open the "On Change Screen", and the screen's times. The user moves channels between two
/// lists, and `apply` writes the result to the setup. The model may outlive the setup.
class OnChangeTriggerModel final : public ChannelSelectorInterface,
                                   public quor::GuardedObject,
                                   private SetupUpdateListener {
  public:
    static constexpr size_t mostTriggers = 64;

    explicit OnChangeTriggerModel(Setup& setup);
    ~OnChangeTriggerModel() override;

    /// Emitted when the setup's times have changed.
    const quor::Signal<> changed;

    quor::Model& availableModel() override { return available; }
    quor::Model& selectedModel() override { return selected; }
    void moveToSelected(const quor::ModelSelection& selection) override;
    void moveToAvailable(const quor::ModelSelection& selection) override;
    /// Writes the selected channels to the setup. Throws a quor::Exception if a selected channel depends on
    /// the triggers.
    void apply();
    /// Discards moves that haven't been applied.
    void revert();

    // The times in milliseconds; 0 if they were never set.
    uint16_t initialDelay() const;
    uint16_t revertTimeout() const;
    void setInitialDelay(uint16_t milliseconds);
    void setRevertTimeout(uint16_t milliseconds);

    /// Removes all triggers, but keeps the times.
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
