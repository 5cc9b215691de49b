/*
 * Finds the program `code` and starts it with a source file, at a line and column if they are
 * given. The search runs anew for each opening, so an editor installed meanwhile is found.
 */
#include "framework/services/code_editor_launcher.h"

#include <cstdlib>
#include <sstream>
#include <system_error>

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "platform/child_process.h"

namespace quor {

String findCodeEditor() {
    const char* const searched = std::getenv("PATH");
    // The fixed folders come last, so that a program found through PATH wins. They are searched
    // even if PATH isn't set.
    std::stringstream folders(std::string(searched ? searched : "") + ":/usr/share/code:/snap/bin");
    for (std::string folder; std::getline(folders, folder, ':');) {
        const String program = appendPath(fromSystemPath(folder), "code");
        // Empty parts, as in "/a::/b", are skipped.
        if (!folder.empty() && isRegularFile(program)) return program;
    }
    return {};
}

bool openInCodeEditor(const String& file, int line, int column) {
    const String editor = findCodeEditor();
    if (editor.empty()) return false;
    std::string place = toSystemPath(file).native();
    // Builds for example "/src/a.cpp:12:5". A column without a line is dropped, since the editor
    // would take a lone number for the line.
    if (line >= 0) place += ":" + std::to_string(line);
    if (line >= 0 && column >= 0) place += ":" + std::to_string(column);
    try {
        platform::launchDetached({{toSystemPath(editor).native(), "-g", place}, {}, {}});
    } catch (const std::system_error& error) {
        throw SystemException(translate("Can't start \"%0\".").arg(editor), error.code().value());
    }
    return true;
}

} // namespace quor
