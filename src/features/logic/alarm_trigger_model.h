#pragma once

#include <vector>

#include "framework/models/model_proxy.h"
#include "setup/channels/channel_filter_model.h"
#include "setup/model/setup_check_algorithm.h"
#include "setup/model/setup_item.h"
#include "setup/model/setup_update_listener.h"

/// Lists the repairs that AlarmTriggerModel makes. Searches for no problems itself.
class SetupCheckAlarmTriggerModel final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;
    void run() override {}
};

/// The logic channels of a setup, each with a check box that tells whether it opens the display's alarm page.
/// Available as `setup.part<AlarmTriggerModel>()`. Needs no window.
///
/// The triggers are the inputs of a predefined channel that adds them up, and whose event opens the page.
/// That channel exists only while there is a trigger. If an edit or an import damages it, the model repairs
/// it in the same undo step. Setups that aren't checked, such as previews, aren't repaired.
class AlarmTriggerModel final : public quor::ModelProxyGet<ChannelFilterModel>,
                                private SetupNodeListener,
                                private SetupUpdateListener {
  public:
    static constexpr size_t mostTriggers = 64;

    explicit AlarmTriggerModel(Setup& setup);
    ~AlarmTriggerModel() override;

    /// True if the channel is a trigger, or a companion of one.
    bool isTrigger(Channel* channel) const;
    /// Returns the items of the triggers, in the order in which they were chosen.
    std::vector<quor::RCPtr<SetupItem>> triggers() const;

    /// Adds or removes a trigger in one undo step. Returns false, and changes nothing, if there are already
    /// `mostTriggers`.
    bool setTrigger(Channel& channel, bool isOn);
    /// Adds all rows as triggers, up to `mostTriggers`, or removes them.
    void setAll(bool isOn);

    /// Returns the item of the channel that adds up the triggers. Makes it and its sensor if they are
    /// missing, as a part of the caller's undo step. The channel is removed again if it has no input at the
    /// end of the step.
    quor::RCPtr<SetupItem> ensureItems();
    /// Repairs the channel that adds up the triggers, as a part of the last undo step. Returns true if
    /// anything was wrong.
    bool validate();

    quor::Variant getValue(const quor::ModelIndex& index, quor::ValueRole role) const override;
    bool setValue(const quor::ModelIndex& index, quor::ValueRole role, const quor::Variant& value) override;
    int getFlags(const quor::ModelIndex& index) const override;

  private:
    using Item = quor::RCPtr<SetupItem>;

    void onNodeEvent(const SetupNodeEvent& event) override;
    void onEndUpdate(bool hadEvents) override;
    void adopt(const Item& channel);
    bool hasOutput() const { return output && output->isValid(); }
    bool isEditable() const;

    std::vector<Item> inputReferences() const;
    Item targetOf(const SetupItem& reference) const;
    void renumberInputs() const;
    void removeInvalidInputs() const;
    void rebuildMaths(bool hasOtherInputs) const;
    bool isKeyOfAnother() const;
    void bindEvent() const;
    void deleteItems();
    void warn(const quor::String& message) const;

    Setup& setup;
    const quor::RefCountedGuardedPtr<ChannelFilterModel> logicChannels;
    const quor::RCPtr<SetupGroup> outputs;
    Item output;            // the channel that adds up the triggers; may have been removed
    std::vector<Item> told; // the triggers that views have been told about
    bool isValidating = false;
};

/// Adds the model to all setups that are opened from then on. Called once when the program starts.
void plugInAlarmTriggers();
