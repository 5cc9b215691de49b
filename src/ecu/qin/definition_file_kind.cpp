/*
 * Recognises definition files by the end of the lowercased path alone, so the file need not exist
 * or be readable.
 */
#include "ecu/qin/definition_file_kind.h"

#include "framework/base/paths.h"

namespace quorcom {

bool isA2lFile(const quor::String& path) {
    return path.lower().view().ends_with(L".a2l");
}

bool isEcuDefinitionFile(const quor::String& path) {
    const quor::String extension = quor::lowerExtensionNoDot(path);
    return extension == "ecudef" || extension == "klxecudef" || extension == "zrnecudef";
}

} // namespace quorcom
