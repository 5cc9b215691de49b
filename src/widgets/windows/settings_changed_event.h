#pragma once

#include <wx/event.h>

class wxWindow;

namespace qwx {

/// Sends an event to a window and all windows in it, children before their parent.
void broadcastEvent(wxWindow& root, wxEvent& event);

/// Tells every window of the program that the user's settings have changed. Windows that use settings bind
/// `EVT_SETTINGS_CHANGED`.
class SettingsChangedEvent final : public wxEvent {
  public:
    SettingsChangedEvent();
    wxEvent* Clone() const override { return new SettingsChangedEvent(*this); }

    static void broadcast();
    /// Sends the event to all windows after the present event.
    static void broadcastDeferred();
};

wxDECLARE_EVENT(EVT_SETTINGS_CHANGED, SettingsChangedEvent);

} // namespace qwx
