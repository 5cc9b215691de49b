#include "graphics/fonts/gauge_font_faces_model.h"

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
    // The toolkit lists a family under one name only, but setups know "DejaVu Sans Condensed" too.
    const std::vector<std::string> families = platform::fontFamilies();
    replaceRows({families.begin(), families.end()});
}

void GaugeFontFacesModel::refreshIfInstalled() {
    if (!platform::updateFonts()) return;
    refresh();
    installed.emit();
}
