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

/// Edits one channel: its name, its input, its units and filters, and its conversion, on a page for each
/// kind. It follows the setup by itself.
class ChannelEditor final : public qwx::Panel {
  public:
    explicit ChannelEditor(wxWindow* parent, ChannelEditorMode mode = ChannelEditorMode::AnyChannel);
    ~ChannelEditor() override;

    /// The user has gone on to another channel in the audit.
    const quor::Signal<UnifiedChannel&> channelFollowed;

    /// Null when there is none. The channel goes with the former one.
    void setSetup(const std::shared_ptr<Setup>& newSetup);
    /// The channels whose conversion can be shared, and to which the audit leads.
    void setListFilter(ChannelFilterWord filter) { listFilter = filter; }
    /// What the user has selected. Only a single channel is edited.
    void setChannels(const std::vector<UnifiedChannel*>& channels);
    /// Any member stands for its channel.
    void setChannel(Channel* member);
    UnifiedChannel* channel() const { return edited.get(); }
    /// Null when none is shown.
    ChannelEditorPage* currentPage() const;

    void copySensor();
    /// Tells the user when it can't.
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

    /// Runs a change that a control asks for, and shows what has come of it.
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
    std::optional<quor::String> shownName; // until it changes, the box keeps what the user types
    std::optional<ChannelFilterWord> inputFilter;
    std::optional<uint16_t> filteredInput; // the number of the reference whose filters are shown
    std::map<ScalingKind, ChannelEditorPage*> pages;
    quor::GuardedPtr<ChannelAuditDialog> audit;
    SetupWatcher watcher;
    bool updating = false;
};

/// A window with an editor for the channel of a CAN signal: see `ChannelWindows::createScalingDialog`.
qwx::Dialog* createChannelScalingDialog(wxWindow* parent, UnifiedChannel& channel, const quor::String& title);
