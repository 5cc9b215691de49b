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

/// The channels of a setup, or those of some kinds, on the left of a page that edits the selected one. The
/// user searches and sorts them, adds new ones and removes others.
class ChannelListPanel final : public qwx::Panel {
  public:
    explicit ChannelListPanel(wxWindow* parent, ChannelFilterWord filter = FilterWord::ValueChannels,
                              ChannelKind newChannelKind = ChannelKind::FunctionTable);
    ~ChannelListPanel() override;

    /// Null when no setup is open.
    const quor::Signal<ChannelFilterModel*> modelChanged;
    /// In rows of the model. Also told when the model has changed below the selection.
    const quor::Signal<const quor::ModelSelection&> selectionChanged;

    /// Null shows nothing.
    void setSetup(const std::shared_ptr<Setup>& newSetup);
    ChannelFilterModel* model() const { return list.get(); }

    /// Further columns. The proxy belongs to the caller, who takes it back with null before it dies.
    void setProxy(ChannelListProxy* newProxy);
    void setEmptyText(const quor::String& text);
    void hideShowPredefined();
    void setNewChannelKind(ChannelKind kind) { newChannelKind = kind; }
    /// For the columns' widths, and for renderers of cells.
    qwx::AbstractModelGrid& channelGrid() const { return *grid; }

    /// Selects the channel of an item and brings it into view. False when the list lacks it.
    bool showItem(const SetupItem& item);
    /// Those that the list lacks are passed over.
    void selectChannels(const std::vector<UnifiedChannel*>& channels);
    /// In the order in which they were selected. Of several, those are left out that the search hides; a
    /// single one is still being edited.
    std::vector<UnifiedChannel*> selectedChannels() const;
    /// Null unless exactly one is selected.
    UnifiedChannel* selectedChannel() const;
    /// Those that the search shows. Afterwards the next one is selected.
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
    /// The selection is found again by these when the model's rows have other numbers after a change.
    Channels selected;
    quor::StringList selectedNames;    // imports and undo make channels anew
    std::vector<UnifiedChannel*> told; // only to compare
    bool isModelChanging = false;

    qwx::ModelSearchUI search;
    wxSizer* const searchRow;
    qwx::AbstractModelGrid* const grid;
    qwx::EmptyNotice* const emptyNotice;
    qwx::CheckBox* const showPredefined;
    qwx::Button* const addButton;
    qwx::Button* const removeButton;
};
