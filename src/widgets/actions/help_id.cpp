/*
 * Applies help records to windows and actions. A window doesn't store its key in a field: it gets
 * an event handler that holds a copy, and `helpIdOf` reads it back by sending a `GetHelpIdEvent`.
 */
#include "widgets/actions/help_id.h"

#include <wx/window.h>

#include "widgets/actions/action.h"

namespace quor {

wxDEFINE_EVENT(EVT_GET_HELP_ID, GetHelpIdEvent);

// A plain `wxEvent` doesn't travel to parent windows, so a child without a record doesn't report
// its parent's key.
GetHelpIdEvent::GetHelpIdEvent() : wxEvent(0, EVT_GET_HELP_ID) {}

void AssignHelpId(const HelpIdData& record, wxWindow* window) {
    if (!window) return;
    window->SetToolTip(record.tip);
    if (!record.title.isEmpty()) window->SetLabel(record.title);
    window->Bind(EVT_GET_HELP_ID, [key = record.key](GetHelpIdEvent& event) { event.key = key; });
}

void AssignHelpId(std::string_view key, wxWindow* window) {
    if (window) AssignHelpId(helpId(key), window);
}

void AssignHelpId(const HelpIdData& record, qwx::Action& action) {
    action.setName(record.key);
    action.setTitle(record.title);
    action.setToolTip(record.tip);
    action.setStatusText(record.status.isEmpty() ? record.tip : record.status);
}

void AssignHelpId(std::string_view key, qwx::Action& action) {
    AssignHelpId(helpId(key), action);
}

std::string helpIdOf(wxWindow& window) {
    GetHelpIdEvent question;
    window.GetEventHandler()->ProcessEvent(question);
    return question.key;
}

void setToolTipNote(wxWindow& window, const String& note) {
    const auto key = helpIdOf(window);
    if (key.empty()) return;
    const String& tip = helpId(key).tip;
    // Starts from the record's tip each time, so notes don't pile up, and an empty note restores
    // the plain tip. The blank line appears only between two texts that aren't empty.
    window.SetToolTip(tip.isEmpty() || note.isEmpty() ? tip + note : tip + "\n\n" + note);
}

} // namespace quor
