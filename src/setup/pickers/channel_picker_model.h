#pragma once

#include "framework/models/model_proxy_sort.h"
#include "setup/channels/channel_filter_model.h"

/// The channels of a list to choose from. A first row may stand for none of them.
class ChannelPickerModel final : public quor::Model, public quor::ModelSortPolicy {
  public:
    /// Without a text, no row stands for none.
    explicit ChannelPickerModel(std::optional<quor::String> noneText) : noneText(std::move(noneText)) {}

    /// The list may go first.
    void setSource(ChannelFilterModel* list);
    bool isNoneRow(int row) const { return row == 0 && noneText; }
    /// Null for a row without a channel.
    UnifiedChannel* channelAt(int row) const;
    /// Any member of a channel finds its row; the invalid index when there is none.
    quor::ModelIndex indexOf(Channel* channel) const;

    quor::String getText(const quor::ModelIndex& index,
                         quor::ValueRole role = quor::ValueRole::Text) const override;
    std::optional<quor::ColourRgba> getColour(const quor::ModelIndex& index,
                                              quor::ValueRole role) const override;
    quor::String getHeaderText(int column, const quor::ModelIndex& parent = {}) const override;
    int rowCount(const quor::ModelIndex& parent = {}) const override;

    /// By name, and the row for none always first.
    void sort(const quor::Model& source, std::vector<int>& rows, int column,
              quor::ModelSortMode mode) const override;

  private:
    void followRows(const quor::ModelIndex& parent, const std::function<int(int row)>& newRow);
    quor::ModelIndex sourceIndex(int row) const { return {row - (noneText ? 1 : 0), 0}; }

    const std::optional<quor::String> noneText;
    quor::GuardedPtr<ChannelFilterModel> list;
};
