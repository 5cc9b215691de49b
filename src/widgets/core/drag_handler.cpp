/*
 * Takes handlers and sources out of the shared DragEventHandler when they are destroyed, and tells
 * which formats a source offers.
 */
#include "widgets/core/drag_handler.h"

#include <algorithm>
#include <vector>

#include <wx/dataobj.h>

#include "widgets/core/drag_event_handler.h"

namespace qwx {

IDragHandler::~IDragHandler() {
    DragEventHandler::instance().forget(this);
}

IDragSource::~IDragSource() {
    DragEventHandler::instance().forget(this);
}

bool IDragSource::hasFormat(const wxString& format) {
    const auto* data = dataObject();
    if (!data) return false;
    // The vector gets its size first, as GetAllFormats only fills the array it is given.
    std::vector<wxDataFormat> formats(data->GetFormatCount());
    data->GetAllFormats(formats.data());
    return std::ranges::find(formats, wxDataFormat(format)) != formats.end();
}

} // namespace qwx
