#pragma once

#include <vector>

#include "framework/models/model.h"
#include "framework/models/model_editor_factory.h"
#include "setup/channels/unified_channel.h"
#include "setup/model/new_channels.h"

class UnifiedChannelModel;

/// A list of the channels that pass a filter, in the setup's order.
/// UnifiedChannelModel::getChannelFilterModel returns one shared list for each filter.
class ChannelFilterModel final : public quor::Model {
  public:
    using Row = UnifiedChannel*;

    ChannelFilterModel(UnifiedChannelModel& source, ChannelFilterWord filter);

    ChannelFilterWord getFilter() const { return filter; }
    /// Returns null after the setup has been closed.
    Setup* getSetup() const;
    /// Returns null if there is no such row.
    UnifiedChannel* getChannel(int row) const;
    Row rowAt(const quor::ModelIndex& index) const { return getChannel(index.row()); }
    /// Both functions return null if the list doesn't contain the channel.
    UnifiedChannel* findByName(const quor::String& name) const;
    UnifiedChannel* findByItem(const SetupItem& item) const;
    /// Returns the row of the channel to which this member belongs. Invalid if the channel isn't listed.
    quor::ModelIndex indexOf(Channel* channel) const;
    bool contains(Channel* channel) const { return indexOf(channel).isValid(); }
    /// Returns the member that passes the list's filter, or null.
    SetupChannel* matchingMember(Channel* channel) const {
        return channel ? channel->firstMatching(filter) : nullptr;
    }

    // These functions do the same as in UnifiedChannelModel.

    /// Returns an invalid index if the new channel doesn't pass the filter.
    quor::ModelIndex createChannel(ChannelKind kind);
    bool eraseSelection(const quor::ModelSelection& selection) override;
    quor::ModelEditorFactory* editorFactory() const;

    quor::String getText(const quor::ModelIndex& index,
                         quor::ValueRole role = quor::ValueRole::Text) const override;
    std::optional<quor::ColourRgba> getColour(const quor::ModelIndex& index,
                                              quor::ValueRole role) const override;
    quor::String getHeaderText(int column, const quor::ModelIndex& parent = {}) const override;
    int rowCount(const quor::ModelIndex& parent = {}) const override;
    bool isValid(const quor::ModelIndex& index) const override;
    quor::ModelIndex mapToDelegate(const quor::ModelIndex& index) const override;
    quor::ModelIndex mapFromDelegate(const quor::ModelIndex& index) const override;

  private:
    void rebuild();
    void review(const std::vector<UnifiedChannel*>& channels);
    bool accepts(UnifiedChannel& channel) const;
    template <class Change>
    void changeRows(Change change);

    const quor::GuardedPtr<UnifiedChannelModel> source;
    const ChannelFilterWord filter;
    std::vector<UnifiedChannel*> rows; // the source reports each channel before it is destroyed
};
