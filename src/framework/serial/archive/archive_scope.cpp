/*
 * Ties the entering and leaving of archive elements and attributes to the lifetime of objects. A
 * failed element is left inside `enter`, so the destructors leave only what `entered` records; a
 * failed attribute is left by the destructor itself.
 */
#include "framework/serial/archive/archive_scope.h"

#include "framework/serial/archive/archive.h"

namespace quor {

namespace {

/// Enters an element. Even a failed entry needs a call of `leaveElement`.
bool enter(std::string_view name, Archive& archive) {
    const bool entered = archive.enterElement(name);
    if (!entered) archive.leaveElement();
    return entered;
}

} // namespace

ArchiveScope::ArchiveScope(std::string_view name, Archive& archive)
    : archive(archive), entered(enter(name, archive)) {}

ArchiveScope::~ArchiveScope() {
    if (entered) archive.leaveElement();
}

ArchiveValueScope::ArchiveValueScope(std::string_view name, Archive& archive)
    : archive(archive), entered(archive.enterAttribute(name)) {}

ArchiveValueScope::~ArchiveValueScope() {
    archive.leaveAttribute();
}

ArchiveSection::~ArchiveSection() {
    if (entered) archive.leaveElement();
}

bool ArchiveSection::next() {
    if (entered) archive.leaveElement();
    // If `enter` throws, the destructor must not leave the previous element a second time.
    entered = false;
    entered = enter(name, archive);
    if (entered) ++enteredCount;
    return entered;
}

} // namespace quor
