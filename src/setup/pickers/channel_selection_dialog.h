#pragma once

#include "framework/models/model_proxy_hide.h"
#include "setup/pickers/channel_picker_model.h"
#include "widgets/frames/dialog.h"
#include "widgets/inputs/model_search_ui.h"

namespace qwx {
class AbstractModelGrid;
class Button;
} // namespace qwx

/// Lets the user search the channels of a list, and choose one or several.
class ChannelSelectionDialog : public qwx::Dialog {
  public:
    struct Options {
        bool offersNone = false;
        bool isMultiple = false;
    };

    ChannelSelectionDialog(wxWindow* parent, quor::RefCountedGuardedPtr<ChannelFilterModel> list,
                           Options options);
    ~ChannelSelectionDialog() override;

    /// The channel isn't offered.
    void setExcludedChannel(Channel* channel);
    /// Selects nothing when the list lacks the channel.
    void selectChannel(Channel* channel);
    /// In the order in which they were selected, without the row for none.
    std::vector<UnifiedChannel*> selectedChannels() const;
    /// The first one, or null.
    UnifiedChannel* selectedChannel() const;

  protected:
    // For heirs that offer more than channels.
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
    qwx::Button* const addButton; // or null
    qwx::Button* const okButton;
};
