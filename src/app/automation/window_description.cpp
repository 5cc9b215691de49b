/*
 * Describes a tree of windows as JSON for scripts, and hands the text back or writes it to a file.
 * The walk goes down recursively, and a modal dialog is listed below the window it covers, even if
 * it isn't that window's child.
 */
#include "app/automation/window_description.h"

#include <algorithm>

#include <wx/app.h>
#include <wx/dialog.h>
#include <wx/tooltip.h>
#include <wx/window.h>
#include <boost/core/demangle.hpp>

#include "framework/serial/json/json_writer.h"
#include "framework/services/files.h"
#include "widgets/actions/help_id.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/windows/modal_dialogs.h"

using quor::String;

namespace {

void writeArea(quor::JsonWriter& json, const char* name, wxPoint corner, wxSize size) {
    json.key(name).beginObject();
    json.put("x", corner.x).put("y", corner.y).put("w", size.x).put("h", size.y);
    json.endObject();
}

/// Returns the children of a window, and the modal dialogs over it.
std::vector<const wxWindow*> childrenOf(const wxWindow& window) {
    std::vector<const wxWindow*> children(window.GetChildren().begin(), window.GetChildren().end());
    for (const wxDialog* const dialog : qwx::openModalDialogs()) {
        // A dialog without a parent counts as lying over the top window. If that dialog is the top
        // window itself, the check against `window` keeps it from becoming its own child, which
        // would make `writeWindow` recurse without end. The count avoids listing real children
        // twice.
        const wxWindow* const below = dialog->GetParent() ? dialog->GetParent() : wxTheApp->GetTopWindow();
        if (below == &window && dialog != &window && !std::ranges::count(children, dialog))
            children.push_back(dialog);
    }
    return children;
}

void writeWindow(quor::JsonWriter& json, const wxWindow& window) {
    json.beginObject();
    json.put("id", window.GetId());
    json.putString("label", window.GetLabel());
    json.putString("name", window.GetName());
    json.putString("tip", window.GetToolTipText());
    // `typeid` on a reference gives the actual class of the object, so a button appears as "class
    // wxButton", not as `wxWindow`.
    json.put("type", String("class " + boost::core::demangle(typeid(window).name())));
    json.putString("helpId", quor::helpIdOf(const_cast<wxWindow&>(window)));
    // "rect" is relative to the parent, "screen" to the screen, and the corner of "client" to the
    // window itself.
    writeArea(json, "rect", window.GetPosition(), window.GetSize());
    const wxRect onScreen = qwx::gtk::screenArea(window);
    writeArea(json, "screen", onScreen.GetPosition(), onScreen.GetSize());
    writeArea(json, "client", window.GetClientAreaOrigin(), window.GetClientSize());
    const std::vector<const wxWindow*> children = childrenOf(window);
    if (!children.empty()) {
        json.key("windows").beginArray();
        for (const wxWindow* const child : children) writeWindow(json, *child);
        json.endArray();
    }
    json.endObject();
}

} // namespace

String describeWindows(const wxWindow& window) {
    std::string text;
    quor::JsonWriter json(text, quor::JsonWriter::Layout::Indented);
    // The root stands in a "windows" array too, so a reader can treat each level alike.
    json.beginObject().key("windows").beginArray();
    writeWindow(json, window);
    json.endArray().endObject();
    return text;
}

String answerText(const AutomationOptions& options, const String& document) {
    const String path = readStringOption(options, "outputFile");
    if (path.empty()) return document;
    quor::writeFileBytes(path, document.toUtf8());
    return {};
}
