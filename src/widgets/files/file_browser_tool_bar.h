#pragma once

#include "widgets/actions/action.h"
#include "widgets/files/favourite_links.h"
#include "widgets/windows/panel.h"

namespace qwx {

template <class Value>
class DataBoundComboBox;
class FileBrowserPanel;
class ModelComboBox;

/// The commands for a file browser: where to go, which types of files to show, and the user's favourite
/// folders.
class FileBrowserToolBar final : public Panel {
  public:
    FileBrowserToolBar(wxWindow* parent, FileBrowserPanel& browser);

    /// Descriptions and patterns in turn, with "|" between all of them. The first type is shown.
    void setWildcard(const quor::String& wildcard);
    /// The folder in which the favourites are kept.
    void loadFavourites(const quor::String& folder);

  private:
    using Command = void (FileBrowserToolBar::*)();

    void makeActions();
    void addTools();
    void addFavourite();
    void removeFavourite();
    void openFavourite();
    void onFolderChanged(const quor::ShellPath& folder);
    void showFavouriteOf(const quor::ShellPath& folder);

    quor::GuardedPtr<FileBrowserPanel> browser;
    FavouriteLinks favourites;

    Action refresh;
    Action back;
    Action forward;
    Action up;
    Action newFolder;
    Action addsFavourite;
    Action removesFavourite;
    DataBoundComboBox<quor::String>* const filters;
    ModelComboBox* const favouriteBox;
};

} // namespace qwx
