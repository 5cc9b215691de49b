/*
 * Checks that picture files dropped on the main window become graphics of the open setup, all in
 * one undo step. The page for images is selected first, since the test is about a drop on that
 * page.
 */
#include "app/shell/pictures.h"

#include "app/shell/configure_tab.h"
#include "app/with_main_window.h"
#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "graphics/bitmaps/graphic_model.h"
#include "graphics/bitmaps/image_files.h"
#include "support/edit_checks.h"
#include "support/temporary_folder.h"
#include "support/window_test.h"

namespace {

class DroppedPictures : public WithMainWindow<WindowTest> {};

} // namespace

TEST_F(DroppedPictures, ComeIntoTheSetupOnThePageImages) {
    const TemporaryFolder folder;
    quor::StringList files;
    // All three files hold valid PNG data, in widths of 4, 5 and 6 pixels. Only its name can
    // therefore keep notes.txt out, which leaves two graphics.
    for (const auto& [name, size] : {std::pair("logo.png", 4), {"car.png", 5}, {"notes.txt", 6}}) {
        files.push_back(quor::fromSystemPath(folder.path / name));
        quor::writeFileBytes(files.back(), encodePng(wxImage(size, 4)));
    }
    const auto setup = ::Setup::createNew(DISPLAY_JW6);
    current.set(setup);
    ASSERT_TRUE(window->parts().pages.selectPageByName("images"));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { window->parts().openers.openDropped(files); }));
    const auto& graphics = setup->part<GraphicModel>();
    EXPECT_TRUE(graphics.findGraphic(files[0]));
    EXPECT_TRUE(graphics.findGraphic(files[1]));
    EXPECT_EQ(graphics.rowCount(), 2);
}
