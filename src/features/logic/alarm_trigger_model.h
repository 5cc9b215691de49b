#pragma once

#include <vector>

#include "framework/models/model_proxy.h"
#include "setup/channels/channel_filter_model.h"
#include "setup/model/setup_check_algorithm.h"
#include "setup/model/setup_item.h"
#include "setup/model/setup_update_listener.h"

/// Lists the repairs that AlarmTriggerModel makes.
class SetupCheckAlarmTriggerModel final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;
    void run() override {}
};

/// The logic channels of a setup, each with a check box that tells whether it opens the display's alarm page.
/// Available as `setup.part<AlarmTriggerModel>()`.
///
/// A predefined channel adds up the triggers, and its event opens the page. This channel exists only while
/// there is a trigger. The model repairs a damaged channel in the same undo step.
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

    /// Returns the item of the channel that adds up the triggers, and makes the channel if it is missing.
    /// Without an input, the channel is removed at the end of the undo step.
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
    std::vector<Item> told; // the triggers that the views show
    bool isValidating = false;
};

/// Adds the model to all setups that are opened from then on.
void plugInAlarmTriggers();
