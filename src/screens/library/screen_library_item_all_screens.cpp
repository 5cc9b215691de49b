/*
 * Provides a list entry without page content: a fixed translated name, a drawn asterisk, and an
 * events flag read from the setup. The setup is held weakly, so the entry doesn't keep it open.
 * The last tile is kept and drawn anew only for another size.
 */
#include "screens/library/screen_library_item_all_screens.h"

#include <wx/image.h>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"
#include "widgets/graphics/svg_document.h"

namespace {

constexpr const char* asteriskDrawing =
    R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24"><path fill="#333333" d=")"
    "m 10.198857,3.6173535 v 6.191582 L 4.3082515,7.8993065 3.1982325,11.320107 c 1.959812,0.64071 "
    "3.919562,1.281498 5.879375,1.922207 l -3.636426,5.010587 c 0.974215,0.709895 1.948402,1.419849 "
    "2.922617,2.129745 1.212077,-1.669974 2.4238995,-3.339714 3.6359765,-5.009687 1.212092,1.669994 "
    "2.424334,3.339694 3.636425,5.009687 0.974216,-0.709896 1.948402,-1.419851 2.922618,-2.129745 l "
    "-3.636875,-5.010587 5.879824,-1.922207 C 20.431716,10.17975 20.061798,9.0396625 19.691747,7.8993065 l "
    "-5.890605,1.909629 v -6.191582 z"
    R"("/></svg>)";

} // namespace

ScreenLibraryItemAllScreens::ScreenLibraryItemAllScreens(const std::shared_ptr<Setup>& setup) : setup(setup) {
    attributes = {.name = quor::translate("All Screens"), .isUsed = true};
    // Must follow the assignment above, which resets `hasEvents`.
    refresh();
}

void ScreenLibraryItemAllScreens::refresh() {
    const std::shared_ptr<Setup> open = setup.lock();
    // Without a living setup or such an item, the flag below becomes false.
    const quor::RCPtr<SetupItem> page = open ? getPageItem(*open, PAGE_ALL_SCREENS) : nullptr;
    attributes.hasEvents = page && page->itemCount(TID_KEYPAD_EVENT) > 0;
}

wxBitmap ScreenLibraryItemAllScreens::getThumbnail(wxSize size) {
    // The 0 x 0 request of `getFullImage` ends here too, with an invalid bitmap.
    if (size.x < 1 || size.y < 1) return {};
    if (tile.IsOk() && tile.GetSize() == size) return tile;

    constexpr unsigned char darkGrey = 34;
    wxImage ground(size);
    ground.Clear(darkGrey);
    tile = wxBitmap(ground, 24);
    qwx::SvgDocument asterisk;
    asterisk.parse(asteriskDrawing);
    // Centres a square as high as the tile: 100 x 60 gives 20. If the tile is narrower than high,
    // this is negative and both sides of the square are cut off.
    const int left = (size.x - size.y) / 2;
    asterisk.render(tile, wxRect2DDouble(left, 0, size.y, size.y));
    return tile;
}

void ScreenLibraryItemAllScreens::assignTo(ScreenPage&) const {
    throw quor::Exception("Invalid request");
}
