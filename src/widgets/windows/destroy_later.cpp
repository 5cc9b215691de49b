/*
 * Posts the destruction as a message that holds only a weak reference, so a window that has gone
 * by then is skipped.
 */
#include "widgets/windows/destroy_later.h"

#include <type_traits> // wx/weakref.h needs it

#include <wx/weakref.h>
#include <wx/window.h>

#include "framework/base/message_delegate_server.h"

namespace qwx {

void destroyLater(wxWindow* window) {
    if (!window) return;
    quor::MessageDelegateServer::instance().post([window = wxWeakRef<wxWindow>(window)] {
        if (window && !window->IsBeingDeleted()) window->Destroy();
    });
}

} // namespace qwx
