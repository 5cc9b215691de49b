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

/// Gives a window the tool tip of a help record, and its title as label when it has one. `helpIdOf` answers
/// the key from then on. A null window is passed over.
void AssignHelpId(const HelpIdData& record, wxWindow* window);
/// Throws a HelpIdNotFoundException when there is no such record, and changes nothing then.
void AssignHelpId(std::string_view key, wxWindow* window);

/// Gives an action its name, its texts and its default shortcut. Without a text for the status bar, the tip
/// stands there.
void AssignHelpId(const HelpIdData& record, qwx::Action& action);
void AssignHelpId(std::string_view key, qwx::Action& action);

/// The key of the window's help record; empty when it has none.
std::string helpIdOf(wxWindow& window);

/// Shows a note below the tool tip of the window's help record, such as the range of a number. A window
/// without record keeps its tool tip.
void setToolTipNote(wxWindow& window, const String& note);

/// Asks a window for the key of its help record. Windows that have it from elsewhere than `AssignHelpId`
/// answer it themselves.
class GetHelpIdEvent final : public wxEvent {
  public:
    GetHelpIdEvent();
    wxEvent* Clone() const override { return new GetHelpIdEvent(*this); }

    std::string key;
};

wxDECLARE_EVENT(EVT_GET_HELP_ID, GetHelpIdEvent);

} // namespace quor
