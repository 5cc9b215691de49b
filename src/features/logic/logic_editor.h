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

/// Edits one logic or notification channel: its name, and below that the page of its kind. It follows the
/// channel through undo and redo, and lets go of one that is removed.
class LogicEditor final : public qwx::Panel {
  public:
    explicit LogicEditor(wxWindow* parent);
    ~LogicEditor() override;

    /// Lets go of a channel of another setup. Null when there is none.
    void setSetup(const std::shared_ptr<Setup>& setup);
    /// Null shows none. It brings its setup along.
    void setChannel(Channel* newChannel);
    Channel* channel() const;
    /// Null for a channel of another kind, and without one.
    LogicEditorPage* currentPage() const;

    // The channel's sensor on the clipboard. Both tell the user what goes wrong.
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
