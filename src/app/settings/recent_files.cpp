/*
 * Keeps a list of file paths in step with an XML file that other instances write too. A change is
 * applied to the list at once and also queued as a function, so that it can be replayed on what
 * the file holds by then. A successful save drops the queued changes that it contained.
 */
#include "app/settings/recent_files.h"

#include <algorithm>

#include "framework/base/log.h"
#include "framework/base/paths.h"
#include "framework/serial/archive/archive_containers.h"
#include "framework/serial/xml/archive_xml.h"
#include "framework/services/files.h"
#include "framework/services/known_folders.h"

using quor::String;

void RecentFiles::List::add(const String& file) {
    // Removing the path first moves a known file to the top instead of listing it twice. With 10
    // others listed, a new one drops the oldest.
    std::erase(files, file);
    files.insert(files.begin(), file);
    if (files.size() > limit) files.resize(limit);
    lastFile = file;
}

void RecentFiles::List::serialize(quor::Archive& archive) {
    const quor::ArchiveScope element("recent_files", archive);
    if (!element) return;
    archive.serializeAttribute("last_file", lastFile);
    archive.serializeElement("files", files);
}

RecentFiles::RecentFiles()
    : RecentFiles(
          quor::appendPath(quor::getAppDataFolder(quor::ProgramFolder::UserData), "recent_files.xml")) {}

String RecentFiles::at(int index) const {
    return index >= 0 && index < count() ? list.files[index] : String();
}

void RecentFiles::load() {
    quor::readOptionalFile(path, [&] {
        quor::ArchiveXml archive(path, quor::ArchiveMode::Load);
        takeOverStored(archive);
    });
}

void RecentFiles::add(const String& file) {
    change([file](List& changing) { changing.add(file); });
}

void RecentFiles::change(Change made) {
    made(list);
    unsaved.push_back(std::move(made));
    file.saveSoon(path);
    changed.emit();
}

void RecentFiles::save() {
    if (unsaved.empty()) return;
    try {
        file.save(path);
        onSaveEnded(nullptr);
    } catch (...) {
        onSaveEnded(std::current_exception());
    }
}

void RecentFiles::takeOverStored(quor::Archive& stored) {
    List merged = list;
    merged.serialize(stored);
    // Replaying the unsaved changes on the stored list keeps the entries of other instances and
    // puts this one's on top.
    for (const Change& change : unsaved) change(merged);
    if (merged == list) return;
    list = std::move(merged);
    changed.emit();
}

void RecentFiles::store(quor::Archive& archive) {
    list.serialize(archive);
    storedCount = unsaved.size();
}

void RecentFiles::onSaveEnded(const std::exception_ptr& failure) {
    try {
        if (failure) std::rethrow_exception(failure);
        // If 2 changes were stored and a third was made meanwhile, the first 2 go and the third
        // waits for the next save.
        unsaved.erase(unsaved.begin(), unsaved.begin() + std::ptrdiff_t(std::exchange(storedCount, 0)));
    } catch (const std::exception& error) {
        quor::logging::Log::writeError("The recent files can't be saved: ", error.what());
    }
}
