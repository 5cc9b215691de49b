/*
 * Turns the arrangement of the dock area into XML and back. serialize() serves both directions,
 * and the mode of the archive decides which. load() falls back on reset() if the file is missing,
 * can't be read or holds no document. Making the text in layout() is separate from writing it in
 * save(), so a caller can do the two at different times.
 */
#include "app/shell/workspace.h"

#include <wx/utils.h>

#include "docking/dock_document.h"
#include "docking/main_dock_panel.h"
#include "framework/base/log.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/serial/archive/archive_scope.h"
#include "framework/serial/streams/memory_streams.h"
#include "framework/serial/xml/archive_xml.h"
#include "framework/services/files.h"
#include "framework/services/known_folders.h"
#include "setup/panels/app_panel.h"
#include "widgets/dialogs/message_box.h"

using quor::String;
using quor::translate;
using quor::logging::Log;

namespace {

String workspacePath() {
    return quor::appendPath(quor::getAppDataFolder(quor::ProgramFolder::UserData), "workspace2.xml");
}

} // namespace

void Workspace::load() {
    Log::writeInfo("AppMainFrame::loadWorkspace");
    const wxBusyCursor busy;
    const String path = workspacePath();
    if (!quor::pathExists(path)) {
        reset();
        return;
    }
    try {
        quor::ArchiveXml archive(path, quor::ArchiveMode::Load);
        const DockLayoutGuard layout(area);
        serialize(archive);
        // A file can be read without an error and still bring no document, for example if
        // serialize() finds no "workspace" element and returns early.
        if (!area.documentComponent()) reset();
    } catch (const std::exception& error) {
        // Replaces a layout that may be half read before the message box appears.
        reset();
        AppDetailedMessageBox(translate("Could not load the workspace layout.\nSetting to default."),
                              String(error.what()), {{.id = wxID_OK, .flags = qwx::DialogButton::Default}});
    }
}

std::string Workspace::layout() {
    quor::ArchiveXml archive(quor::ArchiveMode::Store);
    archive.setPretty(true);
    serialize(archive);
    quor::StdStringStream text(INT64_MAX);
    archive.writeTo(text);
    return text.data();
}

void Workspace::save(const std::string& layout) {
    Log::writeInfo("AppMainFrame::saveWorkspace");
    // An error ends here in a message, so the caller isn't told that the file wasn't written.
    try {
        quor::writeFileBytes(workspacePath(), layout);
    } catch (const std::exception& error) {
        showErrorMessageBox(translate("An error occurred whilst saving the workspace layout:\n\n%1")
                                .arg(String(error.what())),
                            &area);
    }
}

void Workspace::serialize(quor::Archive& archive) {
    const quor::ArchiveScope workspace("workspace", archive);
    // Without this element the area stays as it is; load() then checks for the document.
    if (!workspace) return;
    if (const quor::ArchiveScope layout("layout", archive); layout) area.serialize(archive);
}

void Workspace::reset() {
    Log::writeInfo("AppMainFrame::doResetWorkspace");
    const DockLayoutGuard layout(area);
    // Moving the document before the old layout is cleared keeps its place and the focus.
    const DockComponentPtr fresh = new DockDocument(&document);
    area.setDocumentComponent(fresh.get());
    area.clear();
    // Added only after clear(), which would otherwise remove it along with the old layout.
    area.add(fresh, DockLeft);
}
