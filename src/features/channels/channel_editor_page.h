#pragma once

#include <functional>

#include "setup/channels/channel.h"
#include "setup/panels/setup_watcher.h"
#include "widgets/windows/panel.h"

/// The base of all pages that edit one channel: its conversion, its conditions, its timer. A page follows the
/// channel's item and whichever sensor it has, reads them again once after all changes that come together,
/// and lets go of a channel that is removed. To show a channel never changes it.
class ChannelEditorPage : public qwx::Panel, private SetupNodeListener {
  public:
    explicit ChannelEditorPage(wxWindow* parent);
    ~ChannelEditorPage() override;

    /// Null shows none. The same channel again is only read when it has changed, so that what the user is
    /// typing stays.
    virtual void setChannel(Channel* newChannel);
    Channel* channel() const { return shown.get(); }
    /// Reads the channel now, if it has changed.
    void refreshIfPending();

    /// Not while the channel shares it. What belongs to the channel alone can be edited all the same.
    virtual void setConversionEditable(bool isEditable) { Enable(isEditable); }

    /// The channels that can be the primary input of a channel of this page.
    virtual ChannelFilterWord inputChannelFilter() const { return ChannelFlag::Numeric; }

  protected:
    /// Fills the controls, also when there is no channel any more. It never writes.
    virtual void refresh() = 0;
    /// Takes the place of `refresh` after changes elsewhere in the setup.
    virtual void followSetup() {}
    /// Calls `refresh` now, as a change would.
    void reload();

    /// Whether a control may write what it holds: not while the page is being filled, nor without a channel
    /// or in a locked setup.
    bool mayWrite() const;
    /// Runs a change as one undo step, all or nothing, if the page may write. The step's name is in English,
    /// and "%0" in it is the channel's name. After a failure the user sees the reason and the old values.
    void write(const char* stepName, const std::function<void()>& change);

    // Without a channel, all these are empty.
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
