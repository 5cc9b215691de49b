/*
 * Writes favourites as link files, reads them back with a second object and lets the desktop's own
 * validator check them. Both objects work on the same folder, so what one changes is seen by the
 * other only after it reads the folder again.
 */
#include "widgets/files/favourite_links.h"

#include <fstream>

#include <wx/utils.h>

#include "framework/base/paths.h"
#include "support/temporary_folder.h"
#include "support/window_test.h"

namespace {

using quor::ShellPath;
using quor::String;

class Favourites : public WindowTest {
  protected:
    const TemporaryFolder folder;
    const String links = quor::fromSystemPath(folder.path / "favourites/setup");
};

TEST_F(Favourites, StayInFilesThatTheDesktopUnderstands) {
    // The byte \xff is no valid UTF-8, and the space and the percent sign need care in a link,
    // too.
    const ShellPath target = ShellPath::at(quor::fromSystemPath(folder.path / "a \xff % b"));
    qwx::FavouriteLinks favourites;
    favourites.show(links, qwx::FavouriteLinks::find(links));
    ASSERT_TRUE(favourites.add(target, "Rennen; \"Spa\"\n= 1"));
    ASSERT_TRUE(favourites.add(ShellPath::at("/"), {}));
    EXPECT_FALSE(favourites.add(ShellPath::top(), "Computer")) << "It has no path";
    // A file with the right extension but no link in it must be left out, so two rows remain.
    std::ofstream(folder.path / "favourites/setup/other.desktop") << "no link";

    qwx::FavouriteLinks again;
    again.show(links, qwx::FavouriteLinks::find(links));
    ASSERT_EQ(again.rowCount(), 2);
    // The order of the links isn't fixed, so the test looks for the row; 1 - row is the other one.
    const int row = again.rows()[0].target == target ? 0 : 1;
    EXPECT_EQ(again.rows()[row].target, target);
    EXPECT_EQ(again.getText({row, 0}), "Rennen; \"Spa\"\n= 1");
    EXPECT_EQ(again.getText({1 - row, 0}), "/");
    for (const auto& link : again.rows()) {
        wxArrayString output, errors;
        // Waits for the program and returns its exit code, or -1 if it can't be run, so the test
        // needs this tool.
        EXPECT_EQ(wxExecute("desktop-file-validate " + link.path, output, errors), 0)
            << String(wxJoin(output, '\n'));
    }
    EXPECT_TRUE(again.remove(row));
    // Only row 0 is left by now.
    EXPECT_FALSE(again.remove(1));
    favourites.show(links, qwx::FavouriteLinks::find(links));
    EXPECT_EQ(favourites.rowCount(), 1);
}

} // namespace
