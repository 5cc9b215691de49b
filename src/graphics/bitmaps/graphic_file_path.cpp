/*
 * Answers questions about a stored path, and keeps the answers that need the disk in optionals, so
 * an object doesn't notice a file that appears after its first check.
 */
#include "graphics/bitmaps/graphic_file_path.h"

#include "framework/base/paths.h"
#include "framework/services/files.h"

quor::String GraphicFilePath::fileName() const {
    return quor::fileName(text);
}

bool GraphicFilePath::hasFolder() const {
    return !quor::parentPath(text).empty();
}

const quor::String& GraphicFilePath::displayText() const {
    if (!shownText) shownText = quor::isDirectory(quor::parentPath(text)) ? text : fileName();
    return *shownText;
}

bool GraphicFilePath::exists() const {
    if (!isThere) isThere = quor::pathExists(text);
    return *isThere;
}
