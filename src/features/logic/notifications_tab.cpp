/*
 * Configures the shared logic editor tab for notifications: the filter selects channels with
 * `ChannelFlag::ErrorText`, and new channels get the kind `Notification`.
 */
#include "features/logic/notifications_tab.h"

NotificationsTab::NotificationsTab(wxWindow* parent)
    : LogicEditorTab(parent, {.name = "NotificationsTab",
                              .filter = ChannelFlag::ErrorText,
                              .newChannelKind = ChannelKind::Notification,
                              .listTitle = "Notification Channel",
                              .emptyText = "No Notification Channels",
                              .editorWidth = 600}) {}
