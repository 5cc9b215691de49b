/*
 * Passes one event object through the tree of windows below the application's top window. Handlers
 * may destroy windows on the way, so the walk keeps only weak references and a copy of each list
 * of children.
 */
#include "widgets/windows/settings_changed_event.h"

#include <type_traits> // wx/weakref.h needs it
#include <vector>

#include <wx/app.h>
#include <wx/weakref.h>
#include <wx/window.h>

#include "framework/base/message_delegate_server.h"

namespace qwx {

wxDEFINE_EVENT(EVT_SETTINGS_CHANGED, SettingsChangedEvent);

void broadcastEvent(wxWindow& root, wxEvent& event) {
    const wxWeakRef<wxWindow> self(&root);
    const auto& children = root.GetChildren();
    const std::vector<wxWeakRef<wxWindow>> present(children.begin(), children.end());
    for (const auto& child : present) {
        if (child) broadcastEvent(*child, event);
    }
    if (!self) return;
    // A propagating event, such as a command event, would otherwise climb to the parents as well,
    // which get their own turn later.
    event.StopPropagation();
    self->GetEventHandler()->ProcessEvent(event);
}

SettingsChangedEvent::SettingsChangedEvent() : wxEvent(0, EVT_SETTINGS_CHANGED) {}

void SettingsChangedEvent::broadcast() {
    auto* top = wxTheApp ? wxTheApp->GetTopWindow() : nullptr;
    // There may be no application or main window yet, or no longer.
    if (!top) return;
    SettingsChangedEvent event;
    broadcastEvent(*top, event);
}

void SettingsChangedEvent::broadcastDeferred() {
    quor::MessageDelegateServer::instance().post(&SettingsChangedEvent::broadcast);
}

} // namespace qwx
