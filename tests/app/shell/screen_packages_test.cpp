/*
 * Checks how packages that hold a single screen are saved and imported. The first test calls the
 * import directly with different current pages and files, first those that are refused and then
 * those that are accepted. The second goes the whole way: it saves a screen through the dialog,
 * opens the package and drops it on the main window. The packages come from the setup of the base
 * class, and the import goes into the current setup, which is a different one.
 */
#include "app/shell/screen_packages.h"

#include <wx/dnd.h>

#include "app/main_frame.h"
#include "app/plug_ins.h"
#include "exchange/browse_setup_dialog.h"
#include "screens/editor/screens_tab.h"
#include "screens/editor/screens_tab_panel.h"
#include "screens/library/library_setup.h"
#include "screens/library/screen_commands.h"
#include "screens/library/screen_library_panel.h"
#include "setup/model/setup_pages.h"
#include "setup/panels/current_setup.h"
#include "support/edit_checks.h"
#include "support/modal_dialog_test.h"

using quor::String;

namespace {

/// Plugs the features in, as they also take part in opening and saving packages.
struct AllFeatures {
    AllFeatures() { plugIntoSetups(); }
};

// Base classes are constructed in the order listed, so the features are plugged in before
// LibrarySetup is constructed.
class ScreenPackages : public ModalDialogTest, private AllFeatures, protected LibrarySetup {
  protected:
    ~ScreenPackages() override { CurrentSetup::instance().set(nullptr); }

    // Returns the message of the refusal, or an empty text if the import raised no error.
    // Exceptions of other types pass through and fail the test.
    static String refusal(AppPanel* currentPage, const String& path) try {
        importScreenPackage(currentPage, path);
        return {};
    } catch (const quor::Exception& error) {
        return error.message();
    }
};

TEST_F(ScreenPackages, AreDroppedOnThePageThatTheUserWorksOn) {
    edit([&] { page(1).setName("Race"); });
    // An emptied page makes a package that is valid but has no screen to import.
    page(2).clear();
    const String race = savePackage("race.qvnscreen"), empty = savePackage("empty.qvnscreen", 2);
    // This is a whole setup under the extension of a package, so it has to be refused for its
    // content.
    setup->saveCopy(at("setup.qvnscreen"));
    EXPECT_EQ(refusal(nullptr, race), "") << "no setup is open";

    auto* const screens = new ScreensTab(frame);
    auto* const design = new ScreensTabPanel(frame);
    const std::shared_ptr<::Setup> open = ::Setup::createNew(DISPLAY_JW24);
    CurrentSetup::instance().set(open);
    EXPECT_TRUE(changesNothing(*open, [&] {
        EXPECT_EQ(refusal(design, at("setup.qvnscreen")), "File does not appear to be a screen package.");
        EXPECT_EQ(refusal(screens, race), "A page to import into has not been selected.");
        EXPECT_EQ(refusal(new AppPanel(frame, "Other"), race),
                  "Can only drop screen packages on either the Screens or Design pages.");
        EXPECT_EQ(refusal(design, empty), "A suitable screen was not found in the screen package.");
    }));

    // A page is selected only now, as one of the refusals above depends on there being none.
    screens->tiles().selectPageIds({3});
    design->showPage(4);
    for (AppPanel* const current : std::initializer_list<AppPanel*>{screens, design})
        EXPECT_TRUE(isOneUndoStep(*open, [&] { importScreenPackage(current, race); }));
    // The name comes from the package but the number from the target: page 1 of the source,
    // "Race", becomes "3: Race" and "4: Race".
    EXPECT_EQ(pageName(*open, 3), "3: Race");
    EXPECT_EQ(pageName(*open, 4), "4: Race");
}

TEST_F(ScreenPackages, AreSavedAndDroppedThroughTheMainWindow) {
    const auto window = std::make_unique<AppMainFrame>();
    EXPECT_TRUE(qwx::CacheContext::current());
    edit([&] { page(3).setName("Rain"); });
    // The path is typed without an extension, and the test then opens "rain.qvnscreen", so the
    // dialog has to add it.
    inNextDialog([&](wxDialog& dialog) {
        dynamic_cast<BrowseSetupDialog&>(dialog).setNotes("Wet");
        type(at("rain").toUtf8());
        press(WXK_RETURN);
    });
    EXPECT_TRUE(changesNothing(*setup, [&] { saveScreenAsPackage(frame, page(3)); }));
    const auto package = ::Setup::openShared(at("rain.qvnscreen"));
    // The package holds the saved page alone, and under its old number.
    EXPECT_EQ(package->part<Screen>().pageIds(), std::vector<uint16_t>{3});
    EXPECT_EQ(getNotes(*package), "Wet");

    const std::shared_ptr<::Setup> open = ::Setup::createNew(DISPLAY_JW24);
    CurrentSetup::instance().set(open);
    dynamic_cast<ScreensTab&>(*window->currentPage()).tiles().selectPageIds({5});
    const wxString dropped = at("rain.qvnscreen");
    dynamic_cast<wxFileDropTarget&>(*window->GetDropTarget()).OnDropFiles(0, 0, wxArrayString(1, &dropped));
    // The import may come after the drop handler has returned, so the test waits for the name. The
    // page selected above, 5, receives what was page 3.
    EXPECT_TRUE(runUntil([&] { return pageName(*open, 5) == "5: Rain"; }));
}

} // namespace
