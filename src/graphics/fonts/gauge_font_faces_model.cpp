#include "graphics/fonts/gauge_font_faces_model.h"

#include <algorithm>

#include <wx/thread.h>
#include <wx/utils.h>

#include "framework/base/exception.h"
#include "platform/installed_fonts.h"

GaugeFontFacesModel& GaugeFontFacesModel::instance() {
    if (!wxIsMainThread())
        throw quor::InternalException("GaugeFontFacesModel::instance: Only expected in main thread");
    static GaugeFontFacesModel faces;
    return faces;
}

void GaugeFontFacesModel::refresh() {
    const wxBusyCursor busy;
    platform::updateFonts();
    // The toolkit's own list lacks names such as "DejaVu Sans Condensed", which setups use.
    const std::vector<std::string> families = platform::fontFamilies();
    std::deque<quor::String> faces(families.begin(), families.end());
    // Always lists Arial, as new screens use it.
    if (const quor::String usual("Arial"); std::ranges::find(faces, usual) == faces.end())
        faces.push_back(usual);
    replaceRows(std::move(faces));
}
