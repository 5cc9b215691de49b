/*
 * Drives the library's windows as a user would, with simulated clicks, drags and keys, and checks
 * the visible tiles, the reported selections and the undo steps. LibraryPanels feeds panels from a
 * hand-filled source, while ScreensPage works with the Screens tab on a setup whose pages 1 to 4
 * are named a to d. Both build on TileTest, which redirects the settings, the Documents folder and
 * the theme for the length of a test. Since the windows answer later, through events or worker
 * results, the tests often have to call settle() or runUntil() before they look at a result.
 */
#include "screens/library/screen_library_panel.h"

#include <gmock/gmock.h>
#include <gtk/gtk.h>
#include <wx/combo.h>

#include "framework/models/settings.h"
#include "framework/serial/xml/archive_xml.h"
#include "framework/services/known_folders.h"
#include "screens/editor/screen_list_popup.h"
#include "screens/editor/screens_tab.h"
#include "screens/editor/screens_tab_panel.h"
#include "screens/library/library_setup.h"
#include "screens/library/screen_commands.h"
#include "screens/library/screen_library_dialog.h"
#include "screens/library/screen_library_model_renderer.h"
#include "screens/library/screen_library_source_dir.h"
#include "screens/library/screen_library_source_file.h"
#include "screens/library/screen_library_source_picker.h"
#include "screens/library/screens_list_grid_ui.h"
#include "setup/panels/current_setup.h"
#include "setup/tags/tags_filter_selector.h"
#include "support/edit_checks.h"
#include "support/modal_dialog_test.h"
#include "widgets/actions/action.h"
#include "widgets/buttons/button.h"
#include "widgets/graphics/theme.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/data_bound_combo_box.h"
#include "widgets/inputs/model_combo_box.h"
#include "widgets/windows/app.h"

using quor::String;
using testing::ElementsAre;
using testing::IsEmpty;
using Option = ScreenLibraryPanel::Option;

namespace {

TEST(TileLayouts, FollowTheRoomThatThereIs) {
    // The expected cells keep 7 pixels of the width back and share the rest between the columns:
    // (1010 - 7) / 2 gives 501, and 1000 - 7 gives 993. A cell 223 pixels wide still has the full
    // height of 160, while one of 193 is lowered to 152.
    const struct {
        int width, columns;
        wxSize cell;
    } grids[] = {{1000, 1, {993, 160}}, {1010, 2, {501, 160}}, {230, 1, {223, 160}}, {200, 1, {193, 152}}};
    for (const auto& each : grids) {
        const ScreenLibraryGridLayout layout(each.width, true);
        EXPECT_TRUE(layout.columns == each.columns && layout.cell == each.cell) << each.width;
    }
    EXPECT_EQ(ScreenLibraryGridLayout(1220, false).columns, 3) << "names need less room than paths";
    EXPECT_EQ(ScreenLibraryGridLayout(1220, false, 160).columns, 2) << "but more in larger letters";
    const ScreenLibraryTileLayout large({0, 0, 600, 160});
    EXPECT_EQ(large.thumbnail, wxRect(20, 20, 200, 120));
    EXPECT_EQ(large.thumbnailFrame, wxRect(10, 10, 220, 140));
    EXPECT_EQ(large.textArea, wxRect(239, 20, 330, 120));
    EXPECT_TRUE(!large.isCompact && ScreenLibraryTileLayout({0, 0, 600, 49}).isCompact);
}

class TileTest : public ModalDialogTest, protected LibrarySetup {
  protected:
    TileTest() {
        quor::setAppSettings(&settings);
        settings.setSaveEnabled(false);
        // Paths from getDocumentsPath() now lie in the temporary folder, which is where the import
        // tests put their packages and where the dialog finds them.
        quor::overrideKnownFolder(quor::ProgramFolder::Documents, at(""));
        useTheme(qwx::ThemeMode::Light);
    }
    ~TileTest() override {
        // The windows have to go here. Members of this class, such as settings and cache, are
        // destroyed before the base class parts, so windows left to the base class would outlive
        // what they use.
        frame->DestroyChildren();
        quor::overrideKnownFolder(quor::ProgramFolder::Documents, {});
        quor::setAppSettings(nullptr);
        qwx::App::useTheme(qwx::ThemeMode::Native);
    }

    static void useTheme(qwx::ThemeMode mode) {
        qwx::App::useTheme(mode);
        qwx::registerThemeColours();
    }
    /// Returns the names of the tiles in the order in which the user sees them.
    static std::string shown(const qwx::AbstractGrid& grid) {
        std::string names;
        // Cells without text are skipped. They occur when the last row isn't full, and would
        // otherwise add stray commas.
        for (int row = 0; row < grid.rowCount(); ++row)
            for (int column = 0; column < grid.columnCount(); ++column)
                if (const String name = grid.cellText(row, column); !name.empty())
                    names += (names.empty() ? "" : ",") + name.toUtf8();
        return names;
    }
    static wxPoint middleOf(const qwx::AbstractGrid& grid, int tile) {
        const wxRect cell = grid.cellClientRect(tile / grid.columnCount(), tile % grid.columnCount());
        return cell.GetPosition() + cell.GetSize() / 2;
    }
    void clickTile(const qwx::AbstractGrid& grid, int tile, int modifiers = wxMOD_NONE) {
        click(grid.viewport(), middleOf(grid, tile), wxMOUSE_BTN_LEFT, modifiers);
    }
    static wxWindow& named(const wxWindow& parent, const char* label) {
        wxWindow* const found = wxWindow::FindWindowByName(String(label), &parent);
        if (!found) throw std::out_of_range(label);
        return *found;
    }

    quor::Settings settings;
    qwx::CacheContext cache{cacheFolder()};
};

// ---- The panel

class LibraryPanels : public TileTest {
  protected:
    // Replaces the panel that was open before, so references to it or its controls are invalid
    // after a second call. The source belongs to the fixture and keeps its pages.
    ScreenLibraryPanel& open(ScreenLibraryPanel::Options options) {
        frame->DestroyChildren();
        auto* const panel = new ScreenLibraryPanel(frame, options);
        panel->setSource(source);
        settle();
        return *panel;
    }

    const std::shared_ptr<ListedPages> source = std::make_shared<ListedPages>();
};

TEST_F(LibraryPanels, SortAsTheirListSays) {
    source->add({.page = 2, .name = "2: gamma"}, "B", 20);
    source->add({.page = 1, .name = "alpha"}, "B", 20);
    source->add({.page = 1, .name = "Delta"}, "c", 10);
    source->add({.page = 1, .name = "Beta"}, "a", 30);
    ScreenLibraryPanel& panel = open(Option::FileDetails);
    clickTile(panel.grid(), 1);
    auto& selector = *findIn<qwx::DataBoundComboBox<ScreenLibrarySortMode>>(panel);
    // Case is ignored, and "2: gamma" comes after Delta, although plain text would put the digit
    // first. Two pages share the date 20 and the file B, and alpha stands before "2: gamma" in
    // both directions: reversing an order leaves such ties as they are.
    const std::pair<const char*, const char*> orders[] = {
        {"Screen Name (A-Z)", "alpha,Beta,Delta,2: gamma"},
        {"Screen Name (Z-A)", "2: gamma,Delta,Beta,alpha"},
        {"Modified Date (Most Recent)", "Beta,alpha,2: gamma,Delta"},
        {"Modified Date (Least Recent)", "Delta,alpha,2: gamma,Beta"},
        {"File Name (A-Z)", "Beta,alpha,2: gamma,Delta"},
        {"File Name (Z-A)", "Delta,alpha,2: gamma,Beta"},
        {"None", "2: gamma,alpha,Delta,Beta"}};
    for (const auto& [text, names] : orders) {
        selector.setSelection(selector.FindString(String(text)));
        EXPECT_EQ(shown(panel.grid()), names) << text;
        EXPECT_EQ(panel.grid().model()->getText(panel.grid().selection().first()), "alpha") << text;
    }
    EXPECT_EQ(findIn<qwx::ComboBox>(open({}))->GetCount(), 3U);
}

TEST_F(LibraryPanels, FilterAtEveryChangeAndRememberIt) {
    const auto options = Option::HideDuplicates | Option::HideFullSetups | Option::HideDefaultPages;
    source->add({.imageHash = "x", .name = "a", .tags = "Rain;Race"}, "a.QVNSCREEN");
    source->add({.imageHash = "x", .name = "twin"});
    source->add({.name = "full", .tags = "Rain"}, "a.jw24.qvn");
    source->add({.name = "new", .isDefault = true});
    quor::ArchiveXml stored(quor::ArchiveMode::Store);
    {
        ScreenLibraryPanel& panel = open(options);
        // The page twin shares the hash of a, and full comes from a setup file, so both are hidden
        // at first. A second click on their boxes isn't needed below, as one click lifts each
        // filter.
        EXPECT_EQ(shown(panel.grid()), "a,new");
        click(named(panel, "Hide Duplicates"));
        click(named(panel, "Hide full setup files"));
        EXPECT_EQ(shown(panel.grid()), "a,twin,full,new");
        findIn<TagsFilterSelector>(panel)->setFilter({true, false, false, TagFilterMode::All, {"Rain"}});
        EXPECT_EQ(shown(panel.grid()), "a,full");
        // Unlike the first filter, this one also lets untagged pages through: after loading, a
        // matches Race, twin and new have no tags, and full is left out because its tag is Rain.
        findIn<TagsFilterSelector>(panel)->setFilter({true, true, false, TagFilterMode::Any, {"Race"}});
        dynamic_cast<qwx::CheckBox&>(named(panel, "Hide default pages")).SetValue(true);
        const quor::ArchiveScope scope("v", stored);
        panel.serialize(stored);
    }
    ScreenLibraryPanel& panel = open(options);
    quor::ArchiveXml loaded(quor::ArchiveMode::Load);
    loaded.fromString(stored.toString());
    const quor::ArchiveScope scope("v", loaded);
    panel.serialize(loaded);
    // The stored tick for default pages has no effect yet, so new is listed. The box and its
    // filter depend on the number of pages: at 16 the box is still hidden, and the 17th page
    // brings it up and removes the default pages from the tiles.
    EXPECT_EQ(shown(panel.grid()), "a,twin,new");

    while (source->count() < 16) source->add({.name = "new", .isDefault = true});
    source->changed.emit();
    EXPECT_FALSE(named(panel, "Hide default pages").IsShown());
    const wxPoint nextBox = named(panel, "Hide Duplicates").GetPosition();
    source->add({.name = "last"});
    source->changed.emit();
    EXPECT_TRUE(named(panel, "Hide default pages").IsShown());
    EXPECT_EQ(named(panel, "Hide Duplicates").GetPosition(), nextBox) << "clicks would miss it";
    EXPECT_EQ(shown(panel.grid()), "a,twin,last");
    EXPECT_EQ(shown(open(Option::NoTools | Option::HideFullSetups | Option::HideDefaultPages).grid()),
              "a,full,last");
}

// A filter takes a hidden tile out of the reported selection but doesn't forget it. With both
// tiles selected, the Rain filter hides dry and reports 1; lifting the filter brings dry back and
// reports 2 again.
TEST_F(LibraryPanels, CountNoSelectedTileThatIsHidden) {
    source->add({.name = "dry"});
    source->add({.name = "wet", .tags = "Rain"});
    ScreenLibraryPanel& panel = open({});
    panel.grid().setSelectionPolicy(qwx::SelectionPolicy::Extended);
    std::vector<size_t> told;
    panel.selectionChanged.connect([&](const ScreenLibraryItems& items) { told.push_back(items.size()); });
    clickTile(panel.grid(), 0);
    clickTile(panel.grid(), 1, wxMOD_CONTROL);
    auto& tags = *findIn<TagsFilterSelector>(panel);
    tags.setFilter({true, false, false, TagFilterMode::All, {"Rain"}});
    EXPECT_THAT(panel.selectedItems(), ElementsAre(source->items[1]));
    tags.setFilter({});
    EXPECT_THAT(panel.selectedItems(), ElementsAre(source->items[0], source->items[1]));
    EXPECT_THAT(told, ElementsAre(1, 2, 1, 2));
}

// A reload creates new item objects, so the selection can't be kept by pointer. The page new has
// the number, file and picture hash of the old one, while other shares just the number; so new
// inherits the selection, at tile 1 instead of 0.
TEST_F(LibraryPanels, SelectTheSuccessorOfAReloadedPage) {
    source->add({.page = 1, .imageHash = "x", .name = "old"});
    ScreenLibraryPanel& panel = open(Option::HideDuplicates);
    std::vector<size_t> told;
    panel.selectionChanged.connect([&](const ScreenLibraryItems& items) { told.push_back(items.size()); });
    clickTile(panel.grid(), 0);

    source->items.clear();
    source->add({.page = 1, .name = "other"}, "b.qvnscreen");
    source->add({.page = 1, .imageHash = "x", .name = "new"});
    source->changed.emit();
    EXPECT_EQ(shown(panel.grid()), "other,new");
    EXPECT_THAT(panel.selectedItems(), ElementsAre(source->items[1]));
    EXPECT_TRUE(panel.grid().isSelected(1, 0));

    source->items.pop_back();
    source->changed.emit();
    // The click reported 1. Handing the selection to the successor was silent, and the next report
    // is the 0 after that page has gone, too.
    EXPECT_THAT(told, ElementsAre(1, 0));
    EXPECT_TRUE(panel.grid().selection().isEmpty());
}

TEST_F(LibraryPanels, AskOnlyForThePicturesInView) {
    // Pages far from the view must not be asked for pictures, so of 10000 at most 20 may be. The
    // count covers the first view and the one around row 5000; the lower limit shows that painting
    // took place at all.
    for (int index = 0; index < 10000; ++index) source->add({.name = "Screen"});
    ScreenLibraryPanel& panel = open({});
    panel.grid().ensureVisible(5000, 0);
    settle();
    const auto asked = std::ranges::count_if(
        source->items, [](const auto& item) { return static_cast<ListedPages::Page&>(*item).requests > 0; });
    EXPECT_TRUE(asked >= 6 && asked <= 20) << asked;
}

// ---- The list

TEST_F(LibraryPanels, TheListOffersUsedScreensAndFollowsTheirNumbers) {
    for (const uint16_t id : {2, 4}) addBar(id);
    page(4).toggleEnabled();
    edit([&] { page(2).item()->appendItem(TID_KEYPAD_EVENT); });
    for (const uint16_t id : {3, 5}) page(id).clear();
    // Screens 2 and 4 are used because of their bars. Screen 5 is empty, but its name is enough to
    // list it; screen 3 stays out.
    edit([&] { page(5).setName("Dark"); });
    for (const auto mode : {qwx::ThemeMode::Dark, qwx::ThemeMode::Light}) {
        useTheme(mode);
        ScreensListGridUI list;
        auto* const host = new qwx::Panel(frame);
        host->SetSizer(list.create(host));
        EXPECT_THROW(list.create(host), std::logic_error);
        list.renderer().showEventsMarker();
        list.setSetup(setup);
        settle();
        EXPECT_THAT(shown(list.grid()), testing::StartsWith("All Screens,Screen 2,Screen 4,5: Dark,Splash"));
        EXPECT_THAT(list.selectedPageIds(), ElementsAre(0));
        keepPicture(*host, mode == qwx::ThemeMode::Dark ? "screens_list_dark" : "screens_list_light");

        std::vector<uint16_t> told;
        list.selectionChanged.connect([&] { told = list.selectedPageIds(); });
        click(list.showUnusedBox());
        // With the unused screens shown, All Screens is tile 0 and screen n is tile n. Screens 4
        // and 1 get selected, and hiding the unused ones drops screen 1 from the selection.
        clickTile(list.grid(), 4);
        clickTile(list.grid(), 1, wxMOD_CONTROL);
        EXPECT_THAT(told, ElementsAre(1, 4));
        click(list.showUnusedBox());
        EXPECT_THAT(told, ElementsAre(4));
        // The selection follows the page: screen 4 is reported as 3 once it has moved. The undo
        // below gives the next theme the same starting point.
        screen.movePage(4, 3);
        EXPECT_THAT(told, ElementsAre(3));
        history.undo();
        list.setSetup(nullptr);
        EXPECT_THAT(told, IsEmpty());
        delete host;
    }
}

// ---- The picker

TEST_F(LibraryPanels, ThePickersControlsFollowOneAnother) {
    quor::createDirectories(at("sub"));
    for (const char* const name : {"a.qvn", "B.hvx", "locked.qvnp", "sub/c.qvn", "d.qvnscreen"})
        quor::writeFileBytes(at(name), "");
    auto& picker = *new ScreenLibrarySourcePicker(frame, cache);
    const qwx::ModelComboBox& files = *findIn<qwx::ModelComboBox>(picker);
    auto& fileBox = dynamic_cast<qwx::CheckBox&>(named(picker, "File"));
    std::vector<std::string> told;
    picker.changed.connect([&] {
        const auto file = std::dynamic_pointer_cast<ScreenLibrarySourceFile>(picker.createSource());
        told.push_back(file ? quor::fileName(file->path()).toUtf8() : "folder");
    });
    const auto lists = [&](int count) {
        return runUntil([&] { return files.model()->rowCount() == count; });
    };
    picker.setPath("/");
    picker.setPath(at("")); // cancels the first scan
    // Subfolders are included at first, so the three are a.qvn, B.hvx and sub/c.qvn. The locked
    // setup and the package aren't offered. Switching the subfolders off below leaves two.
    ASSERT_TRUE(lists(3));
    settle();

    for (const char* const button : {"arrow-down", "arrow-up", "arrow-down"})
        dynamic_cast<qwx::Button&>(named(picker, button)).press();
    EXPECT_TRUE(fileBox.GetValue());
    click(fileBox);
    click(fileBox);
    EXPECT_THAT(std::exchange(told, {}), ElementsAre("a.qvn", "B.hvx", "folder", "a.qvn"));
    click(named(picker, "Include Subfolders"));
    ASSERT_TRUE(lists(2));
    EXPECT_THAT(std::exchange(told, {}), ElementsAre("a.qvn"));

    const auto load = [&](const String& file) {
        quor::ArchiveXml archive(quor::ArchiveMode::Load);
        // The stored folder doesn't exist. B.hvx is in the current list and is selected all the
        // same; c.qvn isn't, and the picker falls back to the folder although the File box is
        // ticked.
        archive.fromString("<v folder='/not/there' file='" + file + "'/>");
        const quor::ArchiveScope scope("v", archive);
        picker.serialize(archive);
        // The choice is reported later, so told must be empty before the call, and it is emptied
        // again on return.
        EXPECT_TRUE(runUntil([&] { return !told.empty(); }));
        EXPECT_TRUE(fileBox.GetValue());
        return std::exchange(told, {});
    };
    EXPECT_THAT(load(at("B.hvx")), ElementsAre("B.hvx"));
    EXPECT_THAT(load(at("sub/c.qvn")), ElementsAre("folder")) << "subfolders are still left out";
}

// ---- The page "Screens", and the commands

class ScreensPage : public TileTest {
  protected:
    ScreensPage() {
        // The number of columns depends on the width, so a fixed size keeps the tile positions the
        // same between runs.
        frame->SetClientSize(1100, 700);
        edit([&] {
            for (const uint16_t id : {1, 2, 3, 4})
                page(id).setName(String(std::string(1, char('a' + id - 1))));
        });
        open();
    }

    void open() {
        frame->DestroyChildren();
        tab = new ScreensTab(frame);
        tab->setSetup(setup);
        settle();
    }
    qwx::ModelGrid& grid() const { return tab->tiles().grid(); }
    std::string order() const {
        return (page(1).name() + page(2).name() + page(3).name() + page(4).name()).toUtf8();
    }
    void dragTile(int from, int to) {
        const wxPoint start = middleOf(grid(), from), end = middleOf(grid(), to);
        holdMouse(grid().viewport(), start, start);
        for (int step = 1; step <= 6; ++step) {
            settle();
            // Six small moves with event handling in between imitate a real drag. Multiplying
            // before dividing makes the last one end exactly on the target: at step 6 the offset
            // is (end - start) * 6 / 6.
            moveMouse(grid().viewport(), start + (end - start) * step / 6);
        }
        settle();
        releaseMouse();
    }
    // Runs a command of the tab and returns the dialog it opens, which is a descendant of the tab.
    // The wait covers activation and the arrival of the first tiles, without which a key or click
    // would find no target. The reference is valid until the dialog closes.
    ScreenLibraryDialog& dialogOf(void (AppPanel::*command)()) {
        (tab->*command)();
        ScreenLibraryDialog& dialog = *findIn<ScreenLibraryDialog>(*tab);
        EXPECT_TRUE(
            runUntil([&] { return dialog.IsActive() && dialog.libraryPanel().grid().rowCount() > 0; }));
        settle();
        return dialog;
    }
    bool dialogEnds() {
        return runUntil([&] { return !findIn<ScreenLibraryDialog>(*tab); });
    }

    ScreensTab* tab = nullptr;
};

TEST_F(ScreensPage, TilesAreDraggedIntoOrder) {
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { dragTile(0, 2); }));
    EXPECT_EQ(order(), "bcad");
    EXPECT_THAT(tab->tiles().selectedPageIds(), ElementsAre(3));
    dragTile(3, 0);
    EXPECT_EQ(order(), "dbca");

    const int count = tab->tiles().source().count(), columns = grid().columnCount();
    grid().ensureVisible((count - 1) / columns, 0);
    settle();
    EXPECT_TRUE(changesNothing(*setup, [&] { dragTile(count - 1, count - 3); })) << "the splash screen";

    // Tiles sorted by name can be dragged, too: the screen on which one is dropped counts.
    findIn<qwx::DataBoundComboBox<ScreenLibrarySortMode>>(*tab)->selectValue(ScreenLibrarySortMode::NameAsc);
    grid().ensureVisible(0, 0);
    settle();
    // By name, the tiles begin with a, b, c, d, while the pages are d, b, c, a. Dropping tile 0 on
    // tile 2 thus means a on c, which is page 3: a moves from place 4 to 3, and dbca becomes dbac.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { dragTile(0, 2); }));
    EXPECT_EQ(order(), "dbac");
}

TEST_F(ScreensPage, ADropBeforeAGapStaysThere) {
    // Without page 3, pages 1, 2 and 4 remain. Dropping a on b swaps the first two, and d keeps
    // number 4 instead of filling the gap.
    edit([&] { page(3).item()->remove(); });
    settle();
    dragTile(0, 1);
    EXPECT_EQ(page(1).name() + page(2).name() + page(4).name(), "bad");
}

TEST_F(ScreensPage, CommandsWorkOnTheSelection) {
    EXPECT_FALSE(tab->canScreenClear() || tab->canScreenImport() || tab->canScreenEnable());
    clickTile(grid(), 1);
    EXPECT_TRUE(tab->canScreenMove() && tab->canScreenExport());
    EXPECT_TRUE(tab->canScreenClear() && tab->canScreenDuplicate() && tab->canScreenImport());
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { tab->screenClear(); }));
    EXPECT_EQ(lastStep(), "Clear Screen 2: b");
    EXPECT_TRUE(page(2).isEmpty());

    tab->tiles().selectPageIds({5});
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { tab->screenEnable(); }));
    EXPECT_EQ(lastStep(), "Disable Screen 5") << "it has no name";

    tab->tiles().selectPageIds({3, 1});
    // Moving and duplicating need a single page, whereas enabling takes several and puts them into
    // one undo step.
    EXPECT_FALSE(tab->canScreenMove() || tab->canScreenDuplicate());
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { tab->screenEnable(); }));
    EXPECT_EQ(lastStep(), "Disable Multiple Screens");
    EXPECT_FALSE(page(1).isEnabled() || page(3).isEnabled());
    tab->tiles().selectPageIds({PAGE_SPLASH_SCREEN});
    EXPECT_FALSE(tab->canScreenMove());
    tab->setSetup(nullptr);
    EXPECT_EQ(tab->currentPage(), nullptr);
}

TEST_F(ScreensPage, DuplicatingAsksBeforeAnythingIsLost) {
    // The bar gives page 1 something to lose, so overwriting it needs a confirmation. Page 1 is
    // the target, and the page picked in the dialog is the one copied: picking b turns abcd into
    // bbcd.
    addBar(1);
    clickTile(grid(), 0);
    ScreenLibraryDialog& library = dialogOf(&AppPanel::screenDuplicate);
    EXPECT_FALSE(library.FindWindow(wxID_OK)->IsEnabled());
    clickTile(library.libraryPanel().grid(), 1);
    EXPECT_TRUE(library.FindWindow(wxID_OK)->IsEnabled());
    // The answer has to be set beforehand, because accept() asks its question before it returns.
    answerNextNativeDialog(GTK_RESPONSE_NO);
    EXPECT_TRUE(changesNothing(*setup, [&] { library.accept(); }));
    EXPECT_TRUE(library.IsShown() && library.libraryPanel().firstSelectedPageId() == 2)
        << "The user chooses again";
    answerNextNativeDialog(GTK_RESPONSE_YES);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { library.accept(); }));
    ASSERT_TRUE(dialogEnds());
    EXPECT_EQ(order(), "bbcd");
    EXPECT_EQ(lastStep(), "Duplicate screen");

    clickTile(grid(), 0);

    ScreenLibraryDialog& dialog = dialogOf(&AppPanel::screenDuplicate);
    clickTile(dialog.libraryPanel().grid(), 2);
    // The target page disappears while the dialog is open. Accepting must then do nothing rather
    // than write to a page that is gone.
    edit([&] { page(1).item()->remove(); });
    EXPECT_TRUE(changesNothing(*setup, [&] { dialog.accept(); }));
}

TEST_F(ScreensPage, ADoubleClickInTheDialogMovesThePage) {
    clickTile(grid(), 0);
    const qwx::ModelGrid& targets = dialogOf(&AppPanel::screenMove).libraryPanel().grid();
    doubleClick(targets.viewport(), middleOf(targets, 2));
    EXPECT_TRUE(runUntil([&] { return order() == "bcad"; }));
    ASSERT_TRUE(dialogEnds());

    dialogOf(&AppPanel::screenMove);
    // A dialog opened for one setup must not act on another, so it closes when the current setup
    // changes. The null at the end clears this global state for the next test.
    CurrentSetup::instance().set(::Setup::createNew(DISPLAY_JW24));
    EXPECT_TRUE(dialogEnds());
    CurrentSetup::instance().set(nullptr);
}

TEST_F(ScreensPage, ImportsFromTheUsersSetups) {
    const String folder = quor::getDocumentsPath("Setups");
    edit([&] {
        page(1).setFavourite(true);
        page(1).item()->setString(VID_TAGS, "Race;Rain");
        page(1).item()->setString(VID_COMMENT, "For long stints");
    });
    page(2).toggleEnabled();
    for (const uint16_t id : {1, 2}) {
        // Bars at x = 100 and x = 200 make the pictures of a and b differ; equal ones would be
        // hidden as duplicates.
        addBar(id, 100 * id);
        makeScreenPackage(*setup, id)->saveAs(folder + "/" + page(id).name() + ".qvnscreen");
    }
    edit([&] { page(2).item()->appendItem(TID_KEYPAD_EVENT); });
    for (const char* const copy : {"c", "d"}) // duplicates, as they look the same
        makeScreenPackage(*setup, 2)->saveAs(folder + "/" + copy + ".qvnscreen");
    for (const auto mode : {qwx::ThemeMode::Dark, qwx::ThemeMode::Light}) {
        const std::string theme = mode == qwx::ThemeMode::Dark ? "dark" : "light";
        useTheme(mode);
        EXPECT_TRUE(changesNothing(*setup, [&] { open(); }));
        clickTile(grid(), 3);
        keepPicture(*tab, "screens_tab_" + theme);

        ScreenLibraryDialog& dialog = dialogOf(&AppPanel::screenImport);
        ScreenLibraryPanel& library = dialog.libraryPanel();
        ASSERT_TRUE(runUntil([&] { return shown(library.grid()) == "1: a,2: b"; }));
        click(named(dialog, "Clear Cache"));
        // Clearing the cache throws the pictures away. Asking for them starts the drawing, and the
        // wait goes on until both are there, since keepPicture() would otherwise catch the tiles
        // unfinished.
        ASSERT_TRUE(runUntil([&] {
            return library.source().getItem(0)->getThumbnail({200, 120}).IsOk() &&
                   library.source().getItem(1)->getThumbnail({200, 120}).IsOk() && !library.isBusy();
        }));
        clickTile(library.grid(), 0);
        keepPicture(dialog, "screen_library_" + theme);
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { press(WXK_RETURN); })) << "a new page has nothing to lose";
        EXPECT_EQ(lastStep(), "Import screen");
        EXPECT_EQ(order(), "abca");
        ASSERT_TRUE(dialogEnds());
        history.undo();
    }
    EXPECT_THAT(settings.getValue("ScreenLibraryDialog/Import/source", {}).toString().toUtf8(),
                testing::HasSubstr(folder.toUtf8()));
}

TEST_F(ScreensPage, TheDialogClosesAtAnyMomentOfAScan) {
    const String folder = quor::getDocumentsPath("Setups");
    for (int index = 0; index < 6; ++index) {
        addBar(1, 20 * index);
        makeScreenPackage(*setup, 1)->saveAs(folder + "/" + quor::formatInteger(index) + ".qvnscreen");
    }
    struct Deliveries : qwx::CacheContextListener {
        void cacheUpdateBegin() override {}
        void cacheUpdateEnd() override { ++count; }
        int count = 0;
    } deliveries;
    cache.addListener(&deliveries);
    for (int moment = 0; moment < 8; ++moment) {
        cache.clear();
        deliveries.count = 0;
        // The dialog lives on the stack, so the end of each round destroys it after as many
        // deliveries as moment says: at once for 0, later in the scan for higher values. The count
        // of 6 ends the wait if the scan is complete before that.
        ScreenLibraryDialog dialog(frame, "Import Screen", cache, "ScreenLibraryDialog/Import");
        const ScreenLibrarySource& source = dialog.libraryPanel().source();
        EXPECT_TRUE(runUntil([&] { return deliveries.count >= moment || source.count() == 6; }));
        for (int row = 0; row < source.count(); ++row) source.getItem(row)->getThumbnail({200, 120});
    }
    // The listener is a local object and has to leave the cache before it goes out of scope.
    cache.removeListener(&deliveries);
    EXPECT_TRUE(runUntil([&] { return !cache.isBusy(); }));
}

TEST_F(ScreensPage, TheChooserShowsAPageInTheEditor) {
    // This destroys the tab that the constructor made, so grid() and the other helpers that go
    // through tab can't be used in this test.
    frame->DestroyChildren();
    auto& design = *new ScreensTabPanel(frame);
    design.setSetup(setup);
    settle();
    design.showPage(2);
    // The selected bar is bait: a Delete key that reached the canvas instead of the chooser would
    // remove it.
    design.canvas().selection().selectOnly({addBar(2)});
    design.SetFocus();
    const auto openChooser = [&]() -> ScreenListPopup& {
        design.screenSelect();
        settle();
        return *findIn<ScreenListPopup>(design);
    };
    ScreenListPopup& chooser = openChooser();
    EXPECT_EQ(chooser.tiles().firstSelectedPageId(), 2);
    keepPicture(design, "screen_chooser");
    EXPECT_TRUE(changesNothing(*setup, [&] {
        // Whatever Left selects in the chooser, Escape discards it, and the canvas stays on page
        // 2.
        for (const int key : {WXK_LEFT, WXK_DELETE, WXK_ESCAPE}) press(key);
    }));
    EXPECT_FALSE(chooser.IsShown());
    EXPECT_EQ(design.canvas().pageId(), 2);

    openChooser();
    // One row down is as many pages further as there are columns: with 4 columns, page 2 would
    // become page 6.
    press(WXK_DOWN);
    press(WXK_RETURN);
    EXPECT_EQ(design.canvas().pageId(), 2 + chooser.tiles().grid().columnCount());
    EXPECT_FALSE(chooser.IsShown());

    openChooser();
    click(*findIn<wxComboCtrl>(chooser)); // the sorting
    press('N');
    press(WXK_DOWN);
    EXPECT_EQ(chooser.tiles().firstSelectedPageId(), design.canvas().pageId()) << "the key is for sorting";
    // Return goes to the sorting, too, and must not pick a page or close the chooser.
    press(WXK_RETURN);
    EXPECT_TRUE(chooser.IsShown());
    press(WXK_ESCAPE);

    openChooser();
    doubleClick(chooser.tiles().grid().viewport(), middleOf(chooser.tiles().grid(), 0));
    EXPECT_EQ(design.canvas().pageId(), 1);
    openChooser();
    click(design, {5, 5});
    EXPECT_FALSE(chooser.IsShown());
}

} // namespace
