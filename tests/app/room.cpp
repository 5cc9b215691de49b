/*
 * Walks down a window's tree and collects a line for each control that is cut off by its parent,
 * squeezed far below its minimum size, or too small for its text. Each visited window has its own
 * text checked first and then the places of its children. A child that is cut or squeezed is told
 * once and not entered, so its contents don't add lines that follow from the same cause. Sizes
 * come from the live windows, so the layout must be done before the walk.
 */
#include "room.h"

#include <wx/checkbox.h>
#include <wx/combo.h>
#include <wx/menu.h>
#include <wx/radiobut.h>
#include <wx/scrolwin.h>
#include <wx/statline.h>
#include <wx/stattext.h>
#include <wx/statusbr.h>
#include <wx/textctrl.h>
#include <wx/toplevel.h>

#include "maths/unit_selector.h"
#include "widgets/buttons/button.h"
#include "widgets/grid/abstract_grid.h"
#include "widgets/grid/header_view.h"
#include "widgets/inputs/text_edit.h"

namespace {

// Names the window and its parents from the inside out, up to the top-level window with its title,
// such as: label < panel < frame "Setup".
std::string describe(const wxWindow& window) {
    std::string path;
    for (const wxWindow* each = &window; each; each = each->GetParent()) {
        path += (path.empty() ? "" : " < ") + each->GetName().utf8_string();
        if (each->IsTopLevel()) return path + " \"" + each->GetLabel().utf8_string() + '"';
    }
    return path;
}

class Room {
  public:
    std::vector<std::string> cut;

    // The window that the walk starts from is not compared with its own parent; only its text and
    // its children are checked.
    void look(const wxWindow& window) {
        lookAtText(window);
        // Zero means that the window doesn't scroll in that direction. What lies outside can then
        // never be brought into view, while a scrolling direction is exempt.
        int scrollsX = 0, scrollsY = 0;
        if (const auto* const scrolled = dynamic_cast<const wxScrollHelper*>(&window))
            scrolled->GetScrollPixelsPerUnit(&scrollsX, &scrollsY);
        const wxSize room = window.GetClientSize();
        for (const wxWindow* const child : window.GetChildren()) {
            // Menu and status bars lie outside the client area of their frame, so they would be
            // told as cut although they are visible.
            const bool isBar =
                dynamic_cast<const wxMenuBar*>(child) || dynamic_cast<const wxStatusBar*>(child);
            // Top-level children such as dialogs have their own place on the screen and aren't
            // bounded by this window.
            if (child->IsTopLevel() || !child->IsShown() || isBar) continue;
            const wxRect area = child->GetRect();
            // GetRight() is the last pixel inside. In a parent 100 wide, a child at 0 with a width
            // of 100 ends at 99 and fits, and one with a width of 101 ends at 100 and is told.
            const bool isWide = !scrollsX && (area.x < 0 || area.GetRight() >= room.x);
            const bool isHigh = !scrollsY && (area.y < 0 || area.GetBottom() >= room.y);
            if (isWide || isHigh) {
                tell(*child, "reaches beyond its parent: " + text(area) + " in " + text(room));
            } else if (isCrushed(*child)) {
                tell(*child, "has no room: " + text(area));
            } else {
                look(*child);
            }
        }
    }

  private:
    static std::string text(wxSize size) { return std::to_string(size.x) + " x " + std::to_string(size.y); }
    static std::string text(const wxRect& area) {
        return text(area.GetSize()) + " at " + std::to_string(area.x) + ", " + std::to_string(area.y);
    }

    static bool isCrushed(const wxWindow& window) {
        // Dividers are thin by nature.
        if (dynamic_cast<const wxStaticLine*>(&window)) return false;
        const wxSize size = window.GetSize(), least = window.GetMinSize();
        // A third of the minimum may be missing: with a minimum of 100 the bound is 66, so 65 is
        // crushed and 66 is not. An unset minimum of -1 gives 0, which no size falls below.
        if (size.x < least.x * 2 / 3 || size.y < least.y * 2 / 3) return true;
        // Lists can work with a tiny minimum size, so they also need 30 pixels each way.
        const bool isList = dynamic_cast<const qwx::AbstractGrid*>(&window);
        return isList && (size.x < 30 || size.y < 30);
    }

    void lookAtText(const wxWindow& window) {
        const wxSize size = window.GetSize();
        if (dynamic_cast<const wxStaticText*>(&window) || dynamic_cast<const wxCheckBox*>(&window) ||
            dynamic_cast<const wxRadioButton*>(&window)) {
            // The best size includes the box or circle beside the label, which the extent of the
            // text alone would miss.
            const wxSize needed = window.GetBestSize();
            if (needed.x > size.x || needed.y > size.y) tellText(window, window.GetLabel(), needed);
        } else if (const auto* const button = dynamic_cast<const qwx::ButtonBase*>(&window)) {
            // Measures the bare text, with no allowance for padding.
            const wxSize needed = window.GetTextExtent(button->GetLabelText());
            if (needed.x > size.x || needed.y > size.y) tellText(window, window.GetLabel(), needed);
        } else if (const auto* const box = dynamic_cast<const wxComboCtrl*>(&window)) {
            // An empty box shows its hint, so that has to fit instead.
            const wxString shown = box->GetValue().empty() ? box->GetHint() : box->GetValue();
            // Unset margins are -1, which max() turns into 0, so a box without a text control then
            // gets 4 pixels.
            const int margin = box->GetTextCtrl() ? 8 : std::max(0, box->GetMargins().x) + 4;
            const wxSize needed = box->GetTextExtent(shown);
            if (needed.x + margin > box->GetTextRect().width) tellText(window, shown, needed);
        } else if (const auto* const units = dynamic_cast<const qtr::UnitSelector*>(&window)) {
            constexpr int margins = 16;
            const wxSize needed = units->GetTextExtent(units->edit->GetValue());
            if (needed.x + margins > units->edit->GetSize().x)
                tellText(*units->edit, units->edit->GetValue(), needed);
        } else if (const auto* const header = dynamic_cast<const qwx::HeaderView*>(&window)) {
            for (int column = 0; column < header->columnCount(); ++column) {
                const wxString title = header->columnTitle(column);
                const wxSize needed = header->GetTextExtent(title);
                // A title 50 pixels wide needs a column of at least 54.
                if (needed.x + 4 > header->columnWidth(column))
                    tellText(window, title, needed, header->columnWidth(column));
            }
        }
    }

    // A width of 0 means that the window's own size is told. Headers pass the width of the column,
    // as their own size covers all columns.
    void tellText(const wxWindow& window, const wxString& shown, wxSize needed, int width = 0) {
        tell(window, '"' + shown.utf8_string() + "\" needs " + text(needed) + " and has " +
                         (width ? std::to_string(width) : text(window.GetSize())));
    }
    void tell(const wxWindow& window, const std::string& what) {
        cut.push_back(what + " | " + describe(window));
    }
};

} // namespace

std::vector<std::string> findWhatIsCut(const wxWindow& window) {
    Room room;
    room.look(window);
    return room.cut;
}
