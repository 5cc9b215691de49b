/*
 * Translates the toolkit's log levels to the program's own and passes the text on.
 */
#include "app/shell/app_wx_log.h"

#include "framework/base/log.h"

using quor::logging::Level;

void AppWxLog::DoLogTextAtLevel(wxLogLevel level, const wxString& message) {
    // Levels without a case below, such as `wxLOG_Status` and `wxLOG_Trace`, stay at Debug.
    Level ours = Level::Debug;
    switch (level) {
        case wxLOG_FatalError:
        case wxLOG_Error:
            ours = Level::Error;
            break;
        case wxLOG_Warning:
            ours = Level::Warning;
            break;
        case wxLOG_Message:
        case wxLOG_Info:
            ours = Level::Info;
            break;
        default:
            break;
    }
    quor::logging::Log::write(ours, message);
}
