#include "widgets/windows/run_guarded.h"

#include <wx/weakref.h>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "widgets/windows/app.h"

bool runGuarded(wxWindow* window, const std::function<void()>& command) {
    const wxWeakRef<wxWindow> parent(window); // a weak reference, as a command may close its own window
    quor::String reason;
    try {
        command();
        return false;
    } catch (const quor::OperationAbortedException&) {
        return true; // the user has ended the command, and needs no message
    } catch (const quor::Exception& error) {
        reason = error.message();
    } catch (const std::exception& error) {
        reason = error.what();
    } catch (...) {
        reason = quor::translate("Unspecified Exception");
    }
    qwx::App::instance()->showError(reason, parent);
    return true;
}
