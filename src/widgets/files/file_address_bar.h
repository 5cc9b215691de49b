#pragma once

#include <optional>

#include "widgets/files/address_bar_item.h"
#include "widgets/files/address_bar_layout.h"
#include "widgets/files/latest_request.h"
#include "widgets/graphics/icon.h"
#include "widgets/grid/auto_complete_handler.h"
#include "widgets/popups/scrolled_menu.h"
#include "widgets/windows/panel.h"

namespace qwx {

class FileAddressBarDropWindow;
class TextEdit;

/// Shows the path of a folder, and lets the user go to another one. Each folder of the path is a button with
/// an arrow, which opens a menu of the folders in it. The button at the end opens a list of the folders
/// nearby. A click beside the folders turns the bar into a text field for a path.
class FileAddressBar final : public Panel {
  public:
    explicit FileAddressBar(wxWindow* parent);

    /// Emitted when the user has chosen another folder in the bar.
    const quor::Signal<const quor::ShellPath&> pathSelected;

    const quor::ShellPath& path() const { return currentPath; }
    /// Shows another folder, without emitting `pathSelected`.
    void setPath(const quor::ShellPath& path);

    void beginEdit();
    void endEdit();

    bool AcceptsFocus() const override { return false; }
    bool AcceptsFocusFromKeyboard() const override { return true; }
    void SetCanFocus(bool) override { Panel::SetCanFocus(true); }

  private:
    void selectPath(quor::ShellPath path);
    void goTo(const quor::String& text);

    // Showing the path.
    void onPaint();
    void paintPart(wxDC& dc, const FileAddressBarPart& part) const;
    void onMouse(wxMouseEvent& event);
    void onPartClicked(const FileAddressBarPart& part);
    bool isMenuOpen() const { return menu && menu->IsShown(); }
    void showMenu(const FileAddressBarPart& part);

    // Typing a path.
    void placeEdit();
    void onFocusChanged(wxWindow* last, wxWindow* focused);
    void onEditKey(wxKeyEvent& event);
    void onEdited(const quor::String& text);
    void showSuggestions();

    void showDropList();

    wxSize DoGetBestSize() const override;

    quor::ShellPath currentPath;
    Icon icon;
    FileAddressBarLayout layout;
    FileAddressBarPart hovered;
    std::optional<FileAddressBarPart> pressed;
    FileAddressBarPart active; ///< the part whose menu is open
    quor::GuardedPtr<ScrolledMenu> menu;

    TextEdit* const edit;
    FolderSuggestionModel suggestions;
    AutoCompleteHandler suggestionList;
    LatestRequest<quor::String, FolderList> suggestionWorker;

    FolderListModel neighbourhood;
    FileAddressBarDropWindow* const dropWindow;
    LatestRequest<quor::ShellPath, FolderList> neighbourhoodWorker;
};

} // namespace qwx
