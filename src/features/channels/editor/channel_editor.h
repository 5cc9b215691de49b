#pragma once

#include <map>
#include <memory>
#include <vector>

#include "features/channels/editor/channel_conversion.h"
#include "features/channels/editor/channel_editor_state.h"
#include "setup/channels/unified_channel.h"
#include "setup/panels/setup_watcher.h"
#include "widgets/windows/panel.h"

class ChannelAuditDialog;
class ChannelEditorPage;

namespace qwx {
class Dialog;
}

/// Edits one channel: its name, input, units, filters and conversion. Each kind of conversion has its own
/// page. The editor follows changes of the setup.
class ChannelEditor final : public qwx::Panel {
  public:
    explicit ChannelEditor(wxWindow* parent, ChannelEditorMode mode = ChannelEditorMode::AnyChannel);
    ~ChannelEditor() override;

    /// Emitted when the user has opened another channel in the audit.
    const quor::Signal<UnifiedChannel&> channelFollowed;

    /// Sets the open setup, or null.
    void setSetup(const std::shared_ptr<Setup>& newSetup);
    /// Sets which channels the user can share a conversion with, and open from the audit.
    void setListFilter(ChannelFilterWord filter) { listFilter = filter; }
    /// Sets the selected channels. If there are several, none is edited.
    void setChannels(const std::vector<UnifiedChannel*>& channels);
    /// Edits the channel to which this member belongs.
    void setChannel(Channel* member);
    UnifiedChannel* channel() const { return edited.get(); }
    /// Returns null if no page is shown.
    ChannelEditorPage* currentPage() const;

    void copySensor();
    /// Pastes the sensor from the clipboard, or shows why that isn't possible.
    void pasteSensor();

    bool Show(bool show = true) override;

  private:
    struct Controls;

    void connectControls();
    void refresh();
    void showName();
    void showInput();
    void showUnits();
    void showFilters();
    void showSharing();
    void showPage();
    bool isConversionEditable() const;

    /// Runs a change for a control, and shows the result.
    void change(const std::function<void(UnifiedChannel&)>& edit);
    void shareFrom();
    void editShared(bool isWanted);
    void showAudit();
    void followAudit(const quor::RCPtr<SetupItem>& item);
    void showMenu();

    const std::unique_ptr<Controls> controls;
    std::shared_ptr<Setup> setup;
    ChannelFilterWord listFilter = FilterWord::ValueChannels;
    quor::GuardedPtr<UnifiedChannel> edited;
    bool hasSeveral = false;
    ChannelEditorState state;
    // The name shown last. Only a new name replaces typed text.
    std::optional<quor::String> shownName;
    std::optional<ChannelFilterWord> inputFilter;
    std::optional<uint16_t> filteredInput; // the number of the input whose filters are shown
    std::map<ScalingKind, ChannelEditorPage*> pages;
    quor::GuardedPtr<ChannelAuditDialog> audit;
    SetupWatcher watcher;
    bool updating = false;
};

/// Makes a window with an editor for the channel of a CAN signal.
qwx::Dialog* createChannelScalingDialog(wxWindow* parent, UnifiedChannel& channel, const quor::String& title);
