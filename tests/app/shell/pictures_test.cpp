#include "app/shell/pictures.h"

#include "app/shell/configure_tab.h"
#include "app/with_main_window.h"
#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "graphics/bitmaps/graphic_model.h"
#include "graphics/bitmaps/image_files.h"
#include "support/temporary_folder.h"
#include "support/window_test.h"

namespace {

class DroppedPictures : public WithMainWindow<WindowTest> {};

} // namespace

TEST_F(DroppedPictures, ComeIntoTheSetupOnThePageImages) {
    const TemporaryFolder folder;
    const quor::String logo = quor::fromSystemPath(folder.path / "logo.png");
    quor::writeFileBytes(logo, encodePng(wxImage(4, 4)));
    const auto setup = ::Setup::createNew(DISPLAY_JW6);
    current.set(setup);
    ASSERT_TRUE(window->parts().pages.selectPageByName("images"));
    window->parts().openers.open(logo);
    EXPECT_TRUE(setup->part<GraphicModel>().findGraphic(logo));
}
