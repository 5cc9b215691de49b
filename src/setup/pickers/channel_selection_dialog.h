#pragma once

#include "framework/models/model_proxy_hide.h"
#include "setup/pickers/channel_picker_model.h"
#include "widgets/frames/dialog.h"
#include "widgets/inputs/model_search_ui.h"

namespace qwx {
class AbstractModelGrid;
class Button;
} // namespace qwx

/// A dialog to search the channels of a list, and to choose one or several.
class ChannelSelectionDialog : public qwx::Dialog {
  public:
    struct Options {
        bool offersNone = false;
        bool isMultiple = false;
    };

    ChannelSelectionDialog(wxWindow* parent, quor::RefCountedGuardedPtr<ChannelFilterModel> list,
                           Options options);
    ~ChannelSelectionDialog() override;

    /// Excludes a channel from the choices.
    void setExcludedChannel(Channel* channel);
    /// Selects a channel, or nothing if it isn't in the list.
    void selectChannel(Channel* channel);
    /// Returns the selected channels in the order in which they were selected.
    std::vector<UnifiedChannel*> selectedChannels() const;
    /// Returns the first selected channel, or null.
    UnifiedChannel* selectedChannel() const;

  protected:
    // For derived dialogs that offer more than channels
    qwx::AbstractModelGrid& channelGrid() const { return *grid; }
    qwx::Button& acceptButton() const { return *okButton; }

  private:
    qwx::Button* createAddButton();
    void layOut();
    void addChannel();

    const quor::RefCountedGuardedPtr<ChannelFilterModel> list;
    quor::GuardedPtr<Channel> excluded;
    ChannelPickerModel channels;
    quor::ModelProxyHide offered;
    quor::ModelProxySort sorted;
    quor::ModelProxyHide found;
    qwx::ModelSearchUI search;
    wxSizer* const searchRow;
    qwx::AbstractModelGrid* const grid;
    qwx::Button* const addButton; // null if logic channels can't be added here
    qwx::Button* const okButton;
};
