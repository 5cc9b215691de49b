#pragma once

#include <memory>
#include <vector>

#include "framework/base/string_list.h"
#include "framework/models/model_proxy_hide.h"
#include "framework/models/model_proxy_sort.h"
#include "setup/channels/channel_filter_model.h"
#include "widgets/inputs/model_search_ui.h"
#include "widgets/windows/panel.h"

class ChannelListProxy;

namespace qwx {
class AbstractModelGrid;
class Button;
class CheckBox;
class EmptyNotice;
} // namespace qwx

/// A list of a setup's channels, or of some kinds of them. The user can search, sort, add and remove
/// channels.
class ChannelListPanel final : public qwx::Panel {
  public:
    explicit ChannelListPanel(wxWindow* parent, ChannelFilterWord filter = FilterWord::ValueChannels,
                              ChannelKind newChannelKind = ChannelKind::FunctionTable);
    ~ChannelListPanel() override;

    /// Emitted with the new model, or null if no setup is open.
    const quor::Signal<ChannelFilterModel*> modelChanged;
    /// Emitted with the selected rows of the model when the selection or the model has changed.
    const quor::Signal<const quor::ModelSelection&> selectionChanged;

    /// Shows nothing if the setup is null.
    void setSetup(const std::shared_ptr<Setup>& newSetup);
    ChannelFilterModel* model() const { return list.get(); }

    /// Adds further columns. The caller owns the proxy, and must call this with null before destroying it.
    void setProxy(ChannelListProxy* newProxy);
    void setEmptyText(const quor::String& text);
    void hideShowPredefined();
    void setNewChannelKind(ChannelKind kind) { newChannelKind = kind; }
    /// Returns the grid, to set column widths and cell renderers.
    qwx::AbstractModelGrid& channelGrid() const { return *grid; }

    /// Selects the channel of an item and scrolls to it. False if the channel isn't in the list.
    bool showItem(const SetupItem& item);
    /// Selects these channels. Ignores those that aren't in the list.
    void selectChannels(const std::vector<UnifiedChannel*>& channels);
    /// Returns the selected channels in the order in which they were selected.
    std::vector<UnifiedChannel*> selectedChannels() const;
    /// Returns null unless `selectedChannels` has exactly one.
    UnifiedChannel* selectedChannel() const;
    /// Removes the selected channels, except those that the search hides. Then selects the next channel.
    void removeSelected();

  private:
    using Channels = std::vector<quor::GuardedPtr<UnifiedChannel>>;

    void layOut();
    void bindEvents();

    void rebuildModel();
    void connectModel();
    void followModel();
    void updateControls();

    void followSelection();
    void readSelection();
    void tellSelection();
    quor::ModelSelection rowsOf(const Channels& channels) const;
    std::vector<UnifiedChannel*> channelsIn(const quor::ModelSelection& rows) const;
    quor::ModelSelection shownSelection() const;
    void reveal(UnifiedChannel& channel);
    void revealSelectionLater();

    void addChannel();
    void showMenu(const quor::ModelIndex& index);
    void copyNames() const;

    const ChannelFilterWord filter;
    ChannelKind newChannelKind;
    std::shared_ptr<Setup> setup;
    quor::RefCountedGuardedPtr<ChannelFilterModel> list;
    ChannelListProxy* proxy = nullptr;
    quor::ModelProxyHide found;
    quor::ModelProxySort sorted;
    /// Used to restore the selection after the rows of the model have changed.
    Channels selected;
    quor::StringList selectedNames;    // needed because imports and undo create new channel objects
    std::vector<UnifiedChannel*> told; // the last reported selection, only for comparisons
    bool isModelChanging = false;

    qwx::ModelSearchUI search;
    wxSizer* const searchRow;
    qwx::AbstractModelGrid* const grid;
    qwx::EmptyNotice* const emptyNotice;
    qwx::CheckBox* const showPredefined;
    qwx::Button* const addButton;
    qwx::Button* const removeButton;
};
