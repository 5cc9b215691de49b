/*
 * Keeps the current flags in one variable, which a scope replaces and later restores, so nested
 * scopes must end in reverse order.
 */
#include "framework/services/file_handling.h"

#include <utility>

namespace quor {

namespace {

FileHandlingFlags activeFlags = FileHandlingFlags::Interactive;

} // namespace

FileHandlingFlags activeFileHandlingFlags() {
    return activeFlags;
}

FileHandlingScope::FileHandlingScope(FileHandlingFlags flags) : previous(std::exchange(activeFlags, flags)) {}

FileHandlingScope::~FileHandlingScope() {
    activeFlags = previous;
}

} // namespace quor
