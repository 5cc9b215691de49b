/*
 * Keeps a stack of read positions, one for each text that is being read, with the innermost on
 * top. Adding a text or including a file pushes a cursor at its start, and leaving pops it, so
 * that reading goes on in the outer text where it stopped. The texts belong to the shared files,
 * so a view of one outlives its cursor.
 */
#include "framework/serial/parsers/source_stack.h"

#include <algorithm>
#include <filesystem>

namespace quor::parsers {

SourceStack::SourceStack(std::shared_ptr<SourceFiles> sharedFiles) : files(std::move(sharedFiles)) {
    if (const SourceFile* const first = files->first()) enter(*first);
}

SourceStack::SourceStack(std::string_view text, std::string name) : files(std::make_shared<SourceFiles>()) {
    addText(std::string(text), std::move(name));
}

void SourceStack::addText(std::string text, std::string name) {
    enter(files->addText(std::move(text), std::move(name)));
}

/// Returns the path of an included file. Files from other systems separate folders by backslashes.
std::string SourceStack::resolved(const std::string& path) const {
    std::string local = path;
    std::ranges::replace(local, '\\', '/');
    const std::filesystem::path including = cursors.empty() ? "" : cursors.back().file->name();
    // Normalizing gives one file one name, which isIncluded looks up: "../c" included from "a/b"
    // becomes "c".
    return (including.parent_path() / local).lexically_normal();
}

Code SourceStack::include(const std::string& path) {
    const auto [file, error] = files->open(resolved(path));
    if (file) enter(*file);
    return error;
}

bool SourceStack::isIncluded(const std::string& path) const {
    return files->findByName(resolved(path)) != nullptr;
}

bool SourceStack::leave() {
    if (cursors.size() < 2) return false;
    cursors.pop_back();
    return true;
}

bool SourceStack::seek(const char* position) {
    const auto found =
        std::ranges::find_if(cursors, [&](const Cursor& cursor) { return cursor.file->contains(position); });
    if (found == cursors.end()) return false;
    const std::string_view text = found->file->text();
    found->rest = text.substr(size_t(position - text.data()));
    return true;
}

void SourceStack::abandon() {
    if (cursors.empty()) return;
    // The outermost cursor stays and moves to its end, so that rest is empty and leave returns
    // false.
    cursors.resize(1);
    skip(rest().size());
}

} // namespace quor::parsers
