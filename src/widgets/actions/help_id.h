#pragma once

#include <string>
#include <string_view>

#include <wx/event.h>

#include "framework/base/string.h"
#include "framework/services/help_ids.h"

class wxWindow;

namespace qwx {
class Action;
}

namespace quor {

/// Gives a window the tool tip of a help record, and the record's title as label if there is one. Afterwards,
/// `helpIdOf` returns the record's key for the window.
void AssignHelpId(const HelpIdData& record, wxWindow* window);
/// Does the same for the record with this key. Throws a HelpIdNotFoundException if there is no such record.
void AssignHelpId(std::string_view key, wxWindow* window);

/// Gives an action its name, texts and default shortcut from a help record.
void AssignHelpId(const HelpIdData& record, qwx::Action& action);
void AssignHelpId(std::string_view key, qwx::Action& action);

/// Returns the key of the window's help record; empty if it has none.
std::string helpIdOf(wxWindow& window);

/// Shows a note, such as the range of a number, below the tool tip of the window's help record. Does nothing
/// for a window without a record.
void setToolTipNote(wxWindow& window, const String& note);

/// Asks a window for the key of its help record. `AssignHelpId` makes a window answer.
class GetHelpIdEvent final : public wxEvent {
  public:
    GetHelpIdEvent();
    wxEvent* Clone() const override { return new GetHelpIdEvent(*this); }

    std::string key;
};

wxDECLARE_EVENT(EVT_GET_HELP_ID, GetHelpIdEvent);

} // namespace quor
