/*
 * Gives the default rule for predefined pages, and the size calculation and scaling behind the
 * pictures of screens.
 */
#include "screens/library/screen_library_item.h"

#include <algorithm>
#include <cmath>

#include "widgets/graphics/resize_image.h"

bool ScreenLibraryItem::isPredefinedPage() const {
    constexpr uint16_t lastUserPage = 100;
    return pageId() == 0 || pageId() > lastUserPage;
}

int thumbnailHeight(wxSize requested, wxSize screen) {
    int64_t height = requested.y;
    if (requested.x >= 0 && screen.x > 0) {
        // On an 800 x 480 screen, a request of 400 x 300 gives 400 * 480 / 800 = 240, which
        // replaces 300. A request of 0 x 0 stays below 1 and ends as 480.
        const int64_t fitting = int64_t(requested.x) * screen.y / screen.x;
        if (height < 0 || height > fitting) height = fitting;
    }
    return height < 1 ? screen.y : int(std::min<int64_t>(height, screen.y));
}

wxBitmap makeThumbnail(const wxImage& picture, int height) {
    if (!picture.IsOk() || height < 1) return {};
    if (picture.GetHeight() == height) return picture;
    const long width = std::lround(double(picture.GetWidth()) * height / picture.GetHeight());
    return qwx::resizeImage(picture, {std::max(1, int(width)), height});
}
