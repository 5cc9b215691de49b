#pragma once

#include <memory>

#include "setup/channels/channel.h"
#include "setup/panels/setup_watcher.h"
#include "widgets/windows/panel.h"

class LogicEditorPage;
class LogicEditorPageChannel;
class LogicEditorPageNotification;

namespace qwx {
class Label;
class PageContainer;
class TextEdit;
} // namespace qwx

/// Edits one logic or notification channel: its name, and below that the page for its kind. Follows the
/// channel through undo and redo, and shows none when it is removed.
class LogicEditor final : public qwx::Panel {
  public:
    explicit LogicEditor(wxWindow* parent);
    ~LogicEditor() override;

    /// Sets the open setup, or null. A channel of another setup is no longer shown.
    void setSetup(const std::shared_ptr<Setup>& setup);
    /// Shows a channel, or none if it is null.
    void setChannel(Channel* newChannel);
    Channel* channel() const;
    /// Returns the page for the channel's kind. Null if there is no logic or notification channel.
    LogicEditorPage* currentPage() const;

    // Copy and paste the channel's sensor. Errors are shown to the user.
    void copySensor();
    void pasteSensor();
    bool canPasteSensor() const { return isEditable(); }

    qwx::TextEdit* const nameEdit;
    qwx::Label* const noChannelLabel;
    qwx::PageContainer* const pages;
    LogicEditorPageChannel* const channelPage;
    LogicEditorPageNotification* const notificationPage;

  private:
    bool isEditable() const;
    void refresh();
    void showName();
    void rename(const quor::String& name);
    void showSensorMenu();

    qwx::Label* const nameLabel;
    quor::GuardedPtr<Channel> shown;
    quor::String shownName;
    SetupWatcher watcher;
};
