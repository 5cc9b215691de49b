/*
 * Puts the commands of a file browser, its file types and the user's favourite folders into one
 * row. Commands go to the browser, and its `folderChanged` comes back to `onFolderChanged`, which
 * enables the tools and selects the favourite for that folder. That selection is made with the
 * signal of the box blocked, so that it doesn't open the folder again. The browser is held by a
 * guarded pointer, as it may be destroyed first.
 */
#include "widgets/files/file_browser_tool_bar.h"

#include <wx/dc.h>

#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/run_aside.h"
#include "framework/services/wildcards.h"
#include "widgets/actions/aui_tool_bar.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/text_prompt.h"
#include "widgets/files/file_browser_panel.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/graphics/text_scale.h"
#include "widgets/inputs/data_bound_combo_box.h"
#include "widgets/inputs/model_combo_box.h"
#include "widgets/layout/sizer_chain.h"

namespace qwx {

using quor::ShellPath;
using quor::String;
using quor::translate;

namespace {

/// Draws a tool bar with the panel's own background.
class PlainArt final : public AuiToolbarArt {
  public:
    PlainArt* Clone() override { return new PlainArt(*this); }
    void DrawPlainBackground(wxDC& dc, wxWindow*, const wxRect& area) override {
        dc.SetPen(*wxTRANSPARENT_PEN);
        dc.SetBrush(systemColour(wxSYS_COLOUR_BTNFACE));
        dc.DrawRectangle(area);
    }
};

AuiToolBar* makeTools(wxWindow* parent, const std::initializer_list<Action*>& actions) {
    const int toolSize = lengthForTexts(16);
    auto* const tools = new AuiToolBar(parent);
    // The tool bar takes ownership of the art, so each one gets its own. `Realize` has to come
    // after the tools are added, as it lays out those that exist.
    tools->SetArtProvider(new PlainArt);
    tools->SetToolBitmapSize({toolSize, toolSize});
    for (Action* const action : actions) action->addTo(*tools);
    tools->Realize();
    return tools;
}

} // namespace

// The tools.

FileBrowserToolBar::FileBrowserToolBar(wxWindow* parent, FileBrowserPanel& browser)
    : Panel(parent),
      browser(&browser),
      filters(new DataBoundComboBox<String>(this)),
      favouriteBox(new ModelComboBox(this)) {
    favouriteBox->setModel(&favourites);
    makeActions();
    addTools();
    // `this->browser` is the guarded member. The plain name would mean the constructor's
    // parameter.
    filters->valueChanged.connect(this, [this](const String& patterns) {
        if (this->browser) this->browser->setListFilter(patterns);
    });
    favouriteBox->indexSignal.connect(this, &FileBrowserToolBar::openFavourite);
    browser.folderChanged.connect(this, &FileBrowserToolBar::onFolderChanged);
    // The browser emits only when it enters a folder, so the state for its present one is set
    // here.
    onFolderChanged(browser.currentFolder());
}

void FileBrowserToolBar::makeActions() {
    const auto make = [this](Action& action, const char* label, const char* toolTip, const char* icon,
                             auto command) {
        action.configure(this, translate(label), translate(toolTip), FindThemedPng(icon));
        // This check covers all commands, so none of the lambdas below has to test the pointer.
        action.triggered.connect(this, [this, command] {
            if (browser) command();
        });
    };
    make(refresh, "Refresh\tF5", "Refresh", "refresh", [this] { browser->refresh(); });
    make(back, "Back", "Back", "arrow-back", [this] { browser->goBack(); });
    make(forward, "Forward", "Forward", "arrow-forward", [this] { browser->goForward(); });
    make(up, "Up", "Up", "arrow-up", [this] { browser->goUp(); });
    make(newFolder, "New Folder", "New Folder", "folder", [this] { browser->newFolder(); });
    make(addsFavourite, "Add Favourite", "Add Favourite", "star-filled", [this] { addFavourite(); });
    make(removesFavourite, "Remove Favourite", "Remove Favourite", "star-border",
         [this] { removeFavourite(); });
}

/// Places the tools and the boxes. The boxes are outside the tool bars, as the Tab key wouldn't reach them
/// inside.
void FileBrowserToolBar::addTools() {
    const int line = guiFontLineHeight(), boxHeight = line + 8;
    // The sizes follow the font: a line height of 16 gives boxes 24 high, with widths of 224 and
    // 112.
    filters->SetMinSize({14 * line, boxHeight});
    filters->SetToolTip(translate("Select File Filter"));
    favouriteBox->SetMinSize({7 * line, boxHeight});
    favouriteBox->SetToolTip(translate("Select Favourite Folder"));
    auto row = SizerChain::horizontal(0);
    const auto add = [&row](wxWindow* part) {
        row.add(part, 0, wxALIGN_CENTRE_VERTICAL | wxRIGHT, defaultBorder());
    };
    add(makeTools(this, {&back, &forward, &up, &refresh, &newFolder}));
    add(new Label(this, translate("Type")));
    add(filters);
    add(makeTools(this, {&addsFavourite, &removesFavourite}));
    add(favouriteBox);
    SetSizer(row.build());
}

void FileBrowserToolBar::setWildcard(const String& wildcard) {
    filters->clear();
    // For "CAN files|*.dbc|All files|*.*" the first item shows "CAN files", and its value *.dbc is
    // what `valueChanged` hands to the browser.
    for (const auto& [description, patterns] : quor::parseFileTypeFilter(wildcard))
        filters->appendItem(description, patterns);
    filters->setSelection(0);
}

void FileBrowserToolBar::onFolderChanged(const ShellPath& folder) {
    back.setEnabled(browser->canGoBack());
    forward.setEnabled(browser->canGoForward());
    up.setEnabled(!folder.isTop());
    newFolder.setEnabled(browser->canMakeFolder());
    // A folder without a path in the file system can't be added as a favourite.
    addsFavourite.setEnabled(!folder.getFileSystemPath().empty());
    showFavouriteOf(folder);
}

// Favourites.

void FileBrowserToolBar::loadFavourites(const String& folder) {
    // Removes the former favourites at once. The new ones come later, so the folder is captured by
    // copy, and the selection is made again when they are there.
    favourites.show(folder, {});
    quor::runAside(
        this, [folder] { return FavouriteLinks::find(folder); },
        [this, folder](FavouriteLinks::Links links) {
            favourites.show(folder, std::move(links));
            if (browser) showFavouriteOf(browser->currentFolder());
        });
}

void FileBrowserToolBar::addFavourite() {
    // A copy, as the browser may go elsewhere while the dialog is open. An empty name adds
    // nothing.
    const ShellPath folder = browser->currentFolder();
    const String name =
        textInputDialog(translate("Please enter a display name for the favourite"),
                        quor::fileName(folder.getFileSystemPath()), {}, this, translate("Add Favourite"));
    if (!name.empty() && favourites.add(folder, name)) showFavouriteOf(folder);
}

void FileBrowserToolBar::removeFavourite() {
    // The signal isn't blocked here, so clearing the selection also lets `openFavourite` disable
    // the Remove tool.
    if (favourites.remove(favouriteBox->selectedIndex().row())) favouriteBox->setSelectedIndex({});
}

void FileBrowserToolBar::openFavourite() {
    const quor::ModelIndex index = favouriteBox->selectedIndex();
    removesFavourite.setEnabled(index.isValid());
    if (index.isValid() && browser) browser->setFolder(ShellPath(favourites.rowAt(index).target));
}

/// Selects the favourite that leads to the folder. If there are several, the selected one stays.
void FileBrowserToolBar::showFavouriteOf(const ShellPath& folder) {
    const quor::ModelIndex chosen = favouriteBox->selectedIndex();
    // The search runs from the last row up, unless the chosen row already fits. If rows 1 and 3
    // both lead to the folder, a chosen row 1 stays, and otherwise row 3 is taken. No match ends
    // at -1, which clears the selection.
    int row = favourites.isValid(chosen) && favourites.rowAt(chosen).target == folder
                  ? chosen.row()
                  : favourites.rowCount() - 1;
    while (row >= 0 && !(favourites.rows()[row].target == folder)) --row;
    const quor::SignalBlocker blocker(favouriteBox->indexSignal);
    favouriteBox->setSelectedIndex(row < 0 ? quor::ModelIndex() : quor::ModelIndex(row, 0));
    // Otherwise `openFavourite` does this, but its signal is blocked.
    removesFavourite.setEnabled(row >= 0);
}

} // namespace qwx
