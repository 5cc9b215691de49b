#pragma once

#include <wx/event.h>

#include "framework/base/guarded_object.h"
#include "framework/base/string.h"

namespace qwx {

class AbstractGrid;

/// Finds rows by typing: selects the next one whose text begins with what was typed. The same character twice
/// goes on to the next row that begins with it.
class GridKbdFindController : public wxEvtHandler {
  public:
    /// The column that is searched.
    int column = 0;

    /// Serves this grid from now on, and no other. Null ends that.
    void attach(AbstractGrid* grid);

  private:
    void onKeyDown(wxKeyEvent& event);
    void onChar(wxKeyEvent& event);

    bool isPauseOver(const wxKeyEvent& event);
    void search(wxChar character, const wxKeyEvent& event);
    bool find(const quor::String& text);

    quor::GuardedPtr<AbstractGrid> grid;
    quor::String typed;
    long lastFind = 0;
};

} // namespace qwx
