#pragma once

#include <vector>

#include "framework/models/model.h"
#include "setup/channels/channel_filter_model.h"
#include "widgets/grid/generic_model_editor.h"

/// The names of the inputs of an on-change channel, which reacts when any input changes. Each change is one
/// undo step.
class ChannelInputSourcesModel final : public quor::Model, private SetupNodeListener {
  public:
    ~ChannelInputSourcesModel() override;

    /// Shows nothing if the channel is null.
    void setChannel(UnifiedChannel* newChannel);
    UnifiedChannel* channel() const { return shown.get(); }
    /// Returns null if the input has no channel.
    UnifiedChannel* inputChannelAt(int row) const;

    /// Adds inputs until the maximum is reached. Throws a quor::Exception if an input is itself computed from
    /// the channel.
    void appendInputs(const std::vector<UnifiedChannel*>& inputs);

    quor::String getText(const quor::ModelIndex& index,
                         quor::ValueRole role = quor::ValueRole::Text) const override;
    int rowCount(const quor::ModelIndex& parent = {}) const override;
    bool eraseRow(int row) override { return eraseSelection(quor::ModelSelection(index(row, 0))); }
    bool eraseSelection(const quor::ModelSelection& selection) override;

  private:
    void onNodeEvent(const SetupNodeEvent& event) override;
    void updateCompanion() const;

    quor::GuardedPtr<UnifiedChannel> shown;
    quor::RCPtr<SetupItem> item;
    int count = 0;
};

/// A list of a channel's inputs, with buttons to add and remove them.
class ChannelInputSourcesEditor final : public qwx::GenericModelEditor {
  public:
    wxBoxSizer* create(wxWindow* parent);
    /// Shows nothing if the channel is null.
    void setChannel(UnifiedChannel* channel) { inputs.setChannel(channel); }

    void add() override;

  private:
    ChannelInputSourcesModel inputs;
};
