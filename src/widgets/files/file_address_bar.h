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

/// Shows the way to a folder, and takes the user elsewhere. Each folder on the way is a button, and its arrow
/// has a menu of the folders in it. A list at the end shows the neighbourhood. A click beside the folders, or
/// the Tab key, makes the bar a field for a path to type.
class FileAddressBar final : public Panel {
  public:
    explicit FileAddressBar(wxWindow* parent);

    /// The user has chosen another folder in the bar.
    const quor::Signal<const quor::ShellPath&> pathSelected;

    const quor::ShellPath& path() const { return currentPath; }
    /// Shows another folder, and tells nobody.
    void setPath(const quor::ShellPath& path);

    void beginEdit();
    void endEdit();

    bool AcceptsFocus() const override { return false; }
    bool AcceptsFocusFromKeyboard() const override { return true; }
    void SetCanFocus(bool) override { Panel::SetCanFocus(true); }

  private:
    void selectPath(quor::ShellPath path);
    void goTo(const quor::String& text);

    // The way to the folder.
    void onPaint();
    void paintPart(wxDC& dc, const FileAddressBarPart& part) const;
    void onMouse(wxMouseEvent& event);
    void onPartClicked(const FileAddressBarPart& part);
    bool isMenuOpen() const { return menu && menu->IsShown(); }
    void showMenu(const FileAddressBarPart& part);

    // Typing.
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
    FileAddressBarPart active; ///< whose menu is open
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
