/*
 * Both destructors report to the one `DragEventHandler`, which holds plain pointers to these
 * objects.
 */
#include "widgets/dragging/drag_handler.h"

#include "widgets/dragging/drag_event_handler.h"

namespace qwx {

IDragHandler::~IDragHandler() {
    DragEventHandler::instance().forget(this);
}

IDragSource::~IDragSource() {
    DragEventHandler::instance().forget(this);
}

} // namespace qwx
