#pragma once

#include <wx/event.h>

class wxWindow;

namespace qwx {

/// Hands one event to every window of a tree, children before their parent, whatever their handlers do with
/// it. Windows that die meanwhile are left out.
void broadcastEvent(wxWindow& root, wxEvent& event);

/// The user's settings have changed. Every window of the program gets it, and binds `EVT_SETTINGS_CHANGED`
/// when that matters to it.
class SettingsChangedEvent final : public wxEvent {
  public:
    SettingsChangedEvent();
    wxEvent* Clone() const override { return new SettingsChangedEvent(*this); }

    static void broadcast();
    /// The same once the running event is handled.
    static void broadcastDeferred();
};

wxDECLARE_EVENT(EVT_SETTINGS_CHANGED, SettingsChangedEvent);

} // namespace qwx
