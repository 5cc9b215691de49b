#pragma once

#include <functional>

#include "setup/channels/channel.h"
#include "setup/panels/setup_watcher.h"
#include "widgets/windows/panel.h"

/// The base of all pages that edit one channel: its conversion, its conditions, its timer. Showing a channel
/// never changes it.
class ChannelEditorPage : public qwx::Panel, private SetupNodeListener {
  public:
    explicit ChannelEditorPage(wxWindow* parent);
    ~ChannelEditorPage() override;

    /// Shows a channel, or none if it is null.
    virtual void setChannel(Channel* newChannel);
    Channel* channel() const { return shown.get(); }
    /// Reads the channel now, if it has changed.
    void refreshIfPending();

    /// Enables or disables the conversion's controls. A shared conversion is disabled until the user asks to
    /// edit it.
    virtual void setConversionEditable(bool isEditable) { Enable(isEditable); }

    /// Returns which channels can be the first input of this page's channel.
    virtual ChannelFilterWord inputChannelFilter() const { return ChannelFlag::Numeric; }

  protected:
    /// Fills the controls, also when there is no channel. Never changes the setup.
    virtual void refresh() = 0;
    /// Called instead of `refresh` after changes elsewhere in the setup.
    virtual void followSetup() {}
    /// Calls `refresh` at once.
    void reload();

    /// True if controls may change the channel. False while the page is being filled, if it has no channel,
    /// and in a locked setup.
    bool mayWrite() const;
    /// Runs a change as one undo step, if the page may write. `stepName` is in English; "%0" in it becomes
    /// the channel's name. If the change fails, nothing is changed, and the user sees the reason.
    void write(const char* stepName, const std::function<void()>& change);

    // Without a channel, these functions return an empty text or null.
    quor::String channelName() const;
    quor::String inputName() const;
    quor::RCPtr<SetupItem> channelItem() const;
    quor::RCPtr<SetupItem> sensorItem() const;
    SetupChannel* sourceChannel() const;

  private:
    void onNodeEvent(const SetupNodeEvent&) override { isPending = true; }
    void onSetupChanged();
    void follow(quor::RCPtr<SetupItem>& followed, quor::RCPtr<SetupItem> current);

    quor::GuardedPtr<Channel> shown;
    quor::RCPtr<SetupItem> followedItem;
    quor::RCPtr<SetupItem> followedSensor;
    SetupWatcher watcher;
    bool isPending = true;
    bool updating = false;
};
