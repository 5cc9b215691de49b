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

/// A field with a channel of a list, or with none. The user types the name, chooses one of the suggestions,
/// or searches the list in a dialog. Channels can also be dropped on the field.
class ChannelPicker : public qwx::ButtonEdit {
  public:
    /// Bits for the constructor's `options`.
    enum Option {
        PropertiesIcon = 1, ///< adds a second button with an icon; the owner handles its clicks
        PropertiesText = 2, ///< adds the second button with a text instead of the icon
        WithoutNone = 4     ///< the user must choose a channel
    };

    explicit ChannelPicker(wxWindow* parent, int options = 0, long style = 0);
    ~ChannelPicker() override;

    /// Emitted whenever the picker gets another channel, by the user or by the program.
    const quor::Signal<UnifiedChannel*> channelChanged;
    /// Emitted when the user has chosen channels in the dialog. Only emitted with `setMultipleSelection`.
    const quor::Signal<const std::vector<UnifiedChannel*>&> channelsChosen;

    qwx::Button* const propertiesButton; ///< null without an option for it

    void setModel(quor::RefCountedGuardedPtr<ChannelFilterModel> list);
    /// Sets the channel, which need not be in the list. If the channel is null, the field shows the missing
    /// channel `lost`.
    void setChannel(Channel* channel, const std::optional<LostChannel>& lost = std::nullopt);
    /// Sets the channel of an item. If the item isn't a channel, the field shows its name.
    void setChannelItem(const quor::RCPtr<SetupItem>& item,
                        const std::optional<LostChannel>& lost = std::nullopt);
    /// Sets the channel that a reference of an item leads to. Sets none if the item is null.
    void setReferenceOf(const quor::RCPtr<SetupItem>& owner, uint16_t number);
    /// Sets the channel with this name in the list, or none if the name is unknown.
    void setChannelFromList(const quor::String& name);
    void clearChannel() { setChannel(nullptr); }
    /// Shows that several different channels are selected.
    void setMultiple();

    UnifiedChannel* channel() const { return selected.get(); }
    bool showsMissingChannel() const { return isMissing; }
    /// Returns the channel's first numeric member, or null.
    SetupChannel* selectedSetupChannel() const;
    /// Returns the item of `selectedSetupChannel`, or null.
    quor::RCPtr<SetupItem> selectedChannelItem() const;
    /// Returns the member of the channel that passes the list's filter, or null.
    SetupChannel* matchingMember() const { return list ? list->matchingMember(channel()) : nullptr; }

    /// Excludes a channel from the choices, usually the one that is being edited.
    void setExcludedChannel(Channel* channel);
    /// Allows the user to choose several channels in the dialog.
    void setMultipleSelection(bool on) { choosesSeveral = on; }
    /// Disables the picker while its channel isn't in the list.
    void setDisabledWhenUnlisted(bool on);
    bool Enable(bool enable = true) override;

    /// Sets the first of the dropped channels. False if there was none.
    bool drop(const wxDataObject& data);

    virtual void showSelectionDialog();
    /// Shows the dialog, and returns `wxID_OK` or `wxID_CANCEL`.
    int runSelectionDialog();
    /// Closes the dialog. The owner must call this when the picker is used for something else.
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
    quor::String substitute; // the text for an item that isn't a channel, or for a missing channel
    bool isMissing = false;
    quor::GuardedPtr<Channel> excluded;
    bool isMultiple = false;
    bool choosesSeveral = false;
    bool disabledWhenUnlisted = false;
    bool isWanted = true; // the last value that was given to `Enable`
};
