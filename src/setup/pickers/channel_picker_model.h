#pragma once

#include "framework/models/model_proxy_sort.h"
#include "setup/channels/channel_filter_model.h"

/// The channels of a list for the user to choose from. The first row may stand for "no channel".
class ChannelPickerModel final : public quor::Model, public quor::ModelSortPolicy {
  public:
    /// `noneText` is the text of the first row. Without it, there is no row for "no channel".
    explicit ChannelPickerModel(std::optional<quor::String> noneText) : noneText(std::move(noneText)) {}

    /// Sets the list, which may be destroyed before this model.
    void setSource(ChannelFilterModel* list);
    bool isNoneRow(int row) const { return row == 0 && noneText; }
    /// Returns null if the row has no channel.
    UnifiedChannel* channelAt(int row) const;
    /// Returns the row of a channel, also for one of its members. Invalid if the channel isn't listed.
    quor::ModelIndex indexOf(Channel* channel) const;

    quor::String getText(const quor::ModelIndex& index,
                         quor::ValueRole role = quor::ValueRole::Text) const override;
    std::optional<quor::ColourRgba> getColour(const quor::ModelIndex& index,
                                              quor::ValueRole role) const override;
    quor::String getHeaderText(int column, const quor::ModelIndex& parent = {}) const override;
    int rowCount(const quor::ModelIndex& parent = {}) const override;

    /// Sorts by name. The row for "no channel" is always the first.
    void sort(const quor::Model& source, std::vector<int>& rows, int column,
              quor::ModelSortMode mode) const override;

  private:
    void followRows(const quor::ModelIndex& parent, const std::function<int(int row)>& newRow);
    quor::ModelIndex sourceIndex(int row) const { return {row - (noneText ? 1 : 0), 0}; }

    const std::optional<quor::String> noneText;
    quor::GuardedPtr<ChannelFilterModel> list;
};
