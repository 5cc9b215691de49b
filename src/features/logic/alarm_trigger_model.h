#pragma once

#include <vector>

#include "framework/models/model_proxy.h"
#include "setup/channels/channel_filter_model.h"
#include "setup/model/setup_check_algorithm.h"
#include "setup/model/setup_item.h"
#include "setup/model/setup_update_listener.h"

/// Looks for nothing: what AlarmTriggerModel mends is listed as its findings.
class SetupCheckAlarmTriggerModel final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;
    void run() override {}
};

/// The logic channels of a setup, each with a check box that tells whether it opens the display's alarm page:
/// `setup.part<AlarmTriggerModel>()`. It needs no window.
///
/// The triggers are the inputs of a predefined channel that adds them up, and whose event opens the page.
/// That channel exists while there is a trigger. Whatever an edit or an import breaks in it is mended in the
/// same undo step; setups that aren't checked, such as previews, stay as they are.
class AlarmTriggerModel final : public quor::ModelProxyGet<ChannelFilterModel>,
                                private SetupNodeListener,
                                private SetupUpdateListener {
  public:
    static constexpr size_t mostTriggers = 64;

    explicit AlarmTriggerModel(Setup& setup);
    ~AlarmTriggerModel() override;

    /// Any member stands for its channel.
    bool isTrigger(Channel* channel) const;
    /// Their items, in the order in which they were chosen.
    std::vector<quor::RCPtr<SetupItem>> triggers() const;

    /// One undo step. False, and nothing changes, for one more than the most.
    bool setTrigger(Channel& channel, bool isOn);
    /// The same for all rows, as far as there is room.
    void setAll(bool isOn);

    /// Makes the channel and its sensor when they are missing, in the caller's undo step, and answers the
    /// channel's item. It goes again unless it has an input by the end of the step.
    quor::RCPtr<SetupItem> ensureItems();
    /// Mends what is wrong, as a part of the last step. Whether there was anything.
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
    Item output;            // may have been removed
    std::vector<Item> told; // the triggers that views know of
    bool isValidating = false;
};

/// Gives the setups that are opened from now on their model. Called once, at program start.
void plugInAlarmTriggers();
