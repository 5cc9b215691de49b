#pragma once

#include <functional>
#include <string>
#include <vector>

#include "features/channels/page_controls.h"
#include "setup/channels/channel_flags.h"
#include "setup/model/setup_item.h"
#include "setup/panels/setup_panel.h"

class ChannelPicker;
struct DisplayTypeInfo;
namespace qwx {
class ScrolledWindow;
}

/// The base of the pages with what belongs to the display as a whole. A page scrolls when its window is too
/// small, and can only be used in a setup for a display that isn't locked.
///
/// It follows the setup's channels, among which are the event manager and all that its pickers show.
class DeviceSetupPanel : public SetupPanel {
  protected:
    /// What can switch something on and off.
    static constexpr ChannelFilterWord switchChannels = ChannelFlag::Numeric | ChannelFlag::Alarm;

    /// The group is what its help keys begin with.
    DeviceSetupPanel(wxWindow* parent, std::string helpGroup);

    /// The parent of all controls.
    wxWindow* body() const;
    /// A picker that offers the channels of whichever setup is shown.
    ChannelPicker* createPicker(const char* key, ChannelFilterWord filter = ChannelFlag::Numeric);
    /// The same for one that was made elsewhere.
    void offerChannels(ChannelPicker* picker, ChannelFilterWord filter);
    /// The item of a picker's channel, or null. While that is the present item's channel, it is that item.
    static quor::RCPtr<SetupItem> chosenItem(const ChannelPicker& picker,
                                             const quor::RCPtr<SetupItem>& present);

    /// Another setup has come: hides what its display lacks. `showValues` follows.
    virtual void offer(const DisplayTypeInfo&) {}
    virtual void showValues(Setup& setup) = 0;
    /// Lets go of all that belongs to the setup that was shown, which still lives.
    virtual void leaveSetup() {}
    /// After controls have come or gone.
    void layOutAgain();

    using Change = std::function<void(Setup&)>;
    /// Runs a change that opens its own undo step, if the page may write. Afterwards the user sees why it has
    /// failed, if it did, and what the setup holds.
    void write(const Change& change);
    /// The same as one step, all or nothing.
    void write(const quor::String& stepName, const Change& change);

    quor::RCPtr<SetupNode> findNode(Setup& setup) override;

  private:
    void update() final;
    void enterSetup();

    qwx::ScrolledWindow* const scrolled;
    std::vector<std::pair<ChannelPicker*, ChannelFilterWord>> pickers;
    const Setup* entered = nullptr;

  protected:
    PageControls controls;
};
