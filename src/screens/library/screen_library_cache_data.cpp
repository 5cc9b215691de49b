/*
 * Converts a description to XML and back. One serialize() serves both directions, so load() and
 * save() can't differ in their names or their order.
 */
#include "screens/library/screen_library_cache_data.h"

#include "framework/base/exception.h"
#include "framework/serial/archive/archive_containers.h"
#include "framework/serial/xml/archive_xml.h"
#include "framework/services/files.h"

void ScreenLibraryCacheData::serialize(quor::Archive& archive) {
    if (const quor::ArchiveScope root("DashSetupCacheData", archive); root) {
        archive.serializeAttribute("path", path);
        archive.serializeAttribute("modified", modified);
        archive.serializeAttribute("hash", hash);
        archive.serializeElement("notes", notes);
        if (const quor::ArchiveScope size("screen_size", archive); size) {
            archive.serializeAttribute("width", screenSize.x);
            archive.serializeAttribute("height", screenSize.y);
        }
        archive.serializeElement("pages", pages);
    }
    // The check is outside the scopes, so a file without the root or without screen_size is
    // refused too: its size is still 0 x 0.
    if (archive.isLoading() && (screenSize.x <= 0 || screenSize.y <= 0))
        throw quor::Exception("Invalid screen_size in cache file");
}

ScreenLibraryCacheData ScreenLibraryCacheData::load(const quor::String& file) {
    quor::ArchiveXml archive(file, quor::ArchiveMode::Load);
    ScreenLibraryCacheData data;
    data.serialize(archive);
    return data;
}

void ScreenLibraryCacheData::save(const quor::String& file) const {
    quor::ArchiveXml archive(quor::ArchiveMode::Store);
    // serialize() isn't const, as it also loads, so it works on a copy here.
    ScreenLibraryCacheData(*this).serialize(archive);
    // The XML is complete in memory before the file is written, so an error in serialize() leaves
    // no partial file.
    quor::writeFileBytes(file, archive.toStdString());
}
