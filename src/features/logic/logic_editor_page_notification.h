#pragma once

#include "features/logic/logic_editor_page.h"
#include "features/logic/notification_messages.h"

/// Edits a notification channel: its messages, and the times for which they are shown.
class LogicEditorPageNotification final : public LogicEditorPage {
  public:
    explicit LogicEditorPageNotification(wxWindow* parent);

    qwx::DoubleEdit* const onTime;
    qwx::DoubleEdit* const offTime;
    qwx::DoubleEdit* const minOnTime;

  private:
    qwx::DoubleEdit* createEditOf(NotificationMessages::Time time, std::string_view helpKey);
    void refresh() override;
    NotificationMessages messages() const { return NotificationMessages(channelItem()); }
};
