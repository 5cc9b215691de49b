#pragma once

#include <vector>

#include "framework/models/model.h"
#include "framework/models/model_editor_factory.h"
#include "setup/channels/unified_channel.h"
#include "setup/model/new_channels.h"

class UnifiedChannelModel;

/// The channels of a setup that pass a filter word, in the setup's order. It follows the setup, and is empty
/// once that is closed. UnifiedChannelModel::getChannelFilterModel gives the one for a word to all who ask.
class ChannelFilterModel final : public quor::Model {
  public:
    using Row = UnifiedChannel*;

    ChannelFilterModel(UnifiedChannelModel& source, ChannelFilterWord filter);

    ChannelFilterWord getFilter() const { return filter; }
    /// Null once the setup is closed.
    Setup* getSetup() const;
    /// Null for a row that doesn't exist.
    UnifiedChannel* getChannel(int row) const;
    Row rowAt(const quor::ModelIndex& index) const { return getChannel(index.row()); }
    /// Both null when the list has no such channel.
    UnifiedChannel* findByName(const quor::String& name) const;
    UnifiedChannel* findByItem(const SetupItem& item) const;
    /// Any member of a channel finds its row; the invalid index when there is none.
    quor::ModelIndex indexOf(Channel* channel) const;
    bool contains(Channel* channel) const { return indexOf(channel).isValid(); }
    /// The member that has the list's filter word; null when there is none.
    SetupChannel* matchingMember(Channel* channel) const {
        return channel ? channel->firstMatching(filter) : nullptr;
    }

    // These follow the rules of UnifiedChannelModel.

    /// The invalid index when the list doesn't show the new channel.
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
    std::vector<UnifiedChannel*> rows; // the source tells of each before it goes
};
