#pragma once

#include <vector>

#include "setup/channels/logic_terms.h"
#include "setup/pickers/channel_picker_model.h"
#include "widgets/grid/auto_complete_handler.h"
#include "widgets/inputs/button_edit.h"

class ChannelSelectionDialog;
class wxDataObject;

namespace qwx {
class DragDropEvent;
}

/// A box with a channel of a list, or none. The user types the name, or a part of it and chooses what is
/// suggested, or searches the list in a dialog. Channels can be dropped on it, also from other programs. All
/// but typing also comes as `wxEVT_COMBOBOX`.
class ChannelPicker : public qwx::ButtonEdit {
  public:
    /// Bits of the constructor's options.
    enum Option {
        PropertiesIcon = 1, ///< a second button, whose meaning the owner gives it
        PropertiesText = 2, ///< the same with a text
        WithoutNone = 4     ///< the user must choose a channel
    };

    explicit ChannelPicker(wxWindow* parent, int options = 0, long style = 0);
    ~ChannelPicker() override;

    /// The picker has another channel, whoever gave it.
    const quor::Signal<UnifiedChannel*> channelChanged;
    /// The user has chosen one or several in the dialog, where it lets him.
    const quor::Signal<const std::vector<UnifiedChannel*>&> channelsChosen;

    qwx::Button* const propertiesButton; ///< or null

    void setModel(quor::RefCountedGuardedPtr<ChannelFilterModel> list);
    /// Any member stands for its channel, also for one that the list lacks. In place of none, a channel that
    /// is gone is shown as missing, until the user chooses another one or none.
    void setChannel(Channel* channel, const std::optional<LostChannel>& lost = std::nullopt);
    /// The same for an item. One that is no channel is shown by its name.
    void setChannelItem(const quor::RCPtr<SetupItem>& item,
                        const std::optional<LostChannel>& lost = std::nullopt);
    /// The same for what an item refers to. Null refers to nothing.
    void setReferenceOf(const quor::RCPtr<SetupItem>& owner, uint16_t number);
    /// Of the list; an unknown name leaves the picker without channel.
    void setChannelFromList(const quor::String& name);
    void clearChannel() { setChannel(nullptr); }
    /// For a selection of channels that differ.
    void setMultiple();

    UnifiedChannel* channel() const { return selected.get(); }
    bool showsMissingChannel() const { return isMissing; }
    /// The member whose value a gauge can show, and its item; null when there is none.
    SetupChannel* selectedSetupChannel() const;
    quor::RCPtr<SetupItem> selectedChannelItem() const;
    /// The member of the selected channel that the list is about, or null.
    SetupChannel* matchingMember() const { return list ? list->matchingMember(channel()) : nullptr; }

    /// A channel that isn't offered, mostly the one that is being edited.
    void setExcludedChannel(Channel* channel);
    /// The dialog lets the user choose several channels.
    void setMultipleSelection(bool on) { choosesSeveral = on; }
    /// The picker can't be used while its channel isn't in the list.
    void setDisabledWhenUnlisted(bool on);
    bool Enable(bool enable = true) override;

    /// Takes the first of the channels that are dropped, and answers whether there was one.
    bool drop(const wxDataObject& data);

    virtual void showSelectionDialog();
    /// Answers `wxID_OK` or `wxID_CANCEL`.
    int runSelectionDialog();
    /// The dialog belongs to what the picker edits: owners end it when that is another one. Another list or
    /// excluded channel does so, too.
    void closeDialog();

  private:
    qwx::Button* createPropertiesButton(int options);
    void bindEvents();
    void onDrag(qwx::DragDropEvent& event);
    Channel* firstChannelIn(const wxDataObject& data) const;
    ChannelSelectionDialog* openDialog();
    void takeFromDialog();
    void choose(Channel* channel);
    void chooseListed(Channel* channel);
    void acceptSuggestion(const quor::ModelIndex& index);
    UnifiedChannel* findTyped(const quor::String& name) const;
    void acceptName(const quor::String& text);
    void beginTyping();
    void refreshText();
    quor::String channelText() const;
    bool updateEnabled();

    quor::RefCountedGuardedPtr<ChannelFilterModel> list;
    const bool offersNone;
    ChannelPickerModel offered;
    qwx::AutoCompleteHandler suggestions;
    quor::GuardedPtr<ChannelSelectionDialog> dialog;
    quor::GuardedPtr<UnifiedChannel> selected;
    quor::String substitute; // the text for an item that is no channel, and for a channel that is gone
    bool isMissing = false;
    quor::GuardedPtr<Channel> excluded;
    bool isMultiple = false;
    bool choosesSeveral = false;
    bool disabledWhenUnlisted = false;
    bool isWanted = true; // to be enabled
};
