#pragma once

#include <memory>
#include <vector>

#include "features/events/trigger_choice.h"
#include "setup/channels/channel_model.h"
#include "widgets/frames/dialog.h"
#include "widgets/grid/generic_model_editor.h"

class ScreensListGridUI;

namespace qwx {
class ItemSelectorStrip;
}

/// Lets the user choose for each screen which buttons and channels trigger an effect on a channel. "OK"
/// writes the triggers of all screens in one undo step.
///
/// The dialog isn't modal: create it with `new`. It deletes itself when it ends.
class TriggerSelectorDialog final : public qwx::Dialog {
  public:
    /// `screen` is shown first.
    TriggerSelectorDialog(wxWindow* parent, Channel& target, EventEffectCode effect,
                          uint16_t screen = PAGE_ALL_SCREENS);
    ~TriggerSelectorDialog() override;

    /// Shows the triggers again after a change of the setup, and keeps the user's changes.
    void reload();
    void accept() override;

    /// Null on displays whose triggers apply to all screens.
    ScreensListGridUI* screensList() const { return screens.get(); }
    /// Returns the control for the ways in which a button can be pressed; null for a key that isn't offered.
    qwx::ItemSelectorStrip* kindsOfButton(uint8_t key) const;
    qwx::GenericModelEditor& channelEditor() { return channelList; }

  private:
    struct ButtonRow {
        uint8_t key;
        qwx::ItemSelectorStrip* kinds;
    };

    qwx::SizerChain createTriggersPane(const DisplayTypeInfo& display);
    qwx::SizerChain createButtonRows(const DisplayTypeInfo& display);
    void layOutWithScreens(qwx::SizerChain& triggers, qwx::SizerChain& buttons);
    /// Returns the item of the page that is selected in the list.
    quor::RCPtr<SetupItem> selectedPage() const;
    void store();
    void load();
    void addChannels();

    const quor::GuardedPtr<Channel> target;
    TriggerChoice choice;
    quor::RCPtr<SetupItem> shownPage;

    std::unique_ptr<ScreensListGridUI> screens;
    std::vector<ButtonRow> buttonRows;
    ChannelModel channels;
    qwx::GenericModelEditor channelList;
};
