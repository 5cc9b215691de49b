#pragma once

#include <vector>

#include "framework/models/model.h"
#include "setup/channels/channel_filter_model.h"
#include "widgets/grid/generic_model_editor.h"

/// The inputs of a channel that reacts when any of them changes, by their names. Its companion on the display
/// always has the same ones. Each change is one undo step.
class ChannelInputSourcesModel final : public quor::Model, private SetupNodeListener {
  public:
    ~ChannelInputSourcesModel() override;

    /// Null shows nothing.
    void setChannel(UnifiedChannel* newChannel);
    UnifiedChannel* channel() const { return shown.get(); }
    /// Null for an input that leads nowhere.
    UnifiedChannel* inputChannelAt(int row) const;

    /// As many as there is room for. Throws a quor::Exception for one that is itself computed from the
    /// channel.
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

/// The list of a channel's inputs, with buttons to add and to remove some.
class ChannelInputSourcesEditor final : public qwx::GenericModelEditor {
  public:
    wxBoxSizer* create(wxWindow* parent);
    /// Null when there is none to edit.
    void setChannel(UnifiedChannel* channel) { inputs.setChannel(channel); }

    void add() override;

  private:
    ChannelInputSourcesModel inputs;
};
