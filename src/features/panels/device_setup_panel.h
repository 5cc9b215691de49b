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

/// The base of the pages with settings of the display as a whole. A page scrolls if its window is too small.
/// It is disabled for locked setups and packages of screens.
///
/// A page is updated when a channel changes. Pages that show other items override `findNode`.
class DeviceSetupPanel : public SetupPanel {
  protected:
    /// The channels that can switch something on and off.
    static constexpr ChannelFilterWord switchChannels = ChannelFlag::Numeric | ChannelFlag::Alarm;

    /// `helpGroup` is the beginning of the page's help keys.
    DeviceSetupPanel(wxWindow* parent, std::string helpGroup);

    /// The parent of all controls.
    wxWindow* body() const;
    /// Makes a picker for the channels of the setup that is shown.
    ChannelPicker* createPicker(const char* key, ChannelFilterWord filter = ChannelFlag::Numeric);
    /// Fills a picker that was created elsewhere with the channels of the setup that is shown.
    void offerChannels(ChannelPicker* picker, ChannelFilterWord filter);
    /// Returns the chosen channel's item, or null. Keeps the present item if the channel is the same.
    static quor::RCPtr<SetupItem> chosenItem(const ChannelPicker& picker,
                                             const quor::RCPtr<SetupItem>& present);

    /// Hides controls that the display doesn't support. Called when another setup is shown.
    virtual void offer(const DisplayTypeInfo&) {}
    virtual void showValues(Setup& setup) = 0;
    /// Called when another setup is shown, to release everything of the former setup.
    virtual void leaveSetup() {}
    /// Lays out the page again, after controls were shown or hidden.
    void layOutAgain();

    using Change = std::function<void(Setup&)>;
    /// Runs a change that makes its own undo step, if the page may write. Then updates the page. If the
    /// change fails, shows the reason.
    void write(const Change& change);
    /// Runs a change as one undo step. If it fails, nothing is changed.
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
