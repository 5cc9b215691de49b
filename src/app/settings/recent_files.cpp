#include "app/settings/recent_files.h"

#include <algorithm>

#include "framework/base/log.h"
#include "framework/base/paths.h"
#include "framework/serial/archive/archive_containers.h"
#include "framework/serial/streams/replacing_file_stream.h"
#include "framework/serial/xml/archive_xml.h"
#include "framework/services/desktop_files.h"
#include "framework/services/files.h"
#include "framework/services/known_folders.h"
#include "platform/writer_lock.h"

using quor::String;

void RecentFiles::List::add(const String& file) {
    std::erase(files, file);
    files.insert(files.begin(), file);
    if (files.size() > limit) files.resize(limit);
    lastFile = file;
}

void RecentFiles::List::followFiles(const String& from, const String& to) {
    for (String& file : files) file = quor::pathAfterMove(file, from, to);
    lastFile = quor::pathAfterMove(lastFile, from, to);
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

bool RecentFiles::takeOverStored() {
    List stored = list;
    const bool isRead = quor::readOptionalFile(path, [&] {
        quor::ArchiveXml archive(path, quor::ArchiveMode::Load);
        stored.serialize(archive);
    });
    if (!isRead) return false;
    for (const String& file : unsaved) stored.add(file);
    list = std::move(stored);
    return true;
}

void RecentFiles::load() {
    if (takeOverStored()) changed.emit();
}

void RecentFiles::add(const String& file) {
    list.add(file);
    unsaved.push_back(file);
    save();
    changed.emit();
}

void RecentFiles::followFiles(const String& from, const String& to) {
    List moved = list;
    moved.followFiles(from, to);
    if (moved.files == list.files && moved.lastFile == list.lastFile) return;
    change([&] { list.followFiles(from, to); });
    changed.emit();
}

void RecentFiles::save() {
    if (!unsaved.empty()) change([] {});
}

void RecentFiles::change(const std::function<void()>& edit) {
    try {
        const platform::WriterLock turn(quor::toSystemPath(path));
        takeOverStored();
        edit();
        quor::ArchiveXml archive(quor::ArchiveMode::Store);
        archive.setPretty(true);
        list.serialize(archive);
        quor::ReplacingFileStream file(path);
        archive.writeTo(file);
        file.commit();
        unsaved.clear();
    } catch (const std::exception& error) {
        quor::logging::Log::writeError("The recent files can't be saved: ", error.what());
    }
}
