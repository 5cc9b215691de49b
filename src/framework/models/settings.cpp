#include "framework/models/settings.h"

#include <memory>

#include "framework/base/log.h"
#include "framework/base/message_delegate_server.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/models/variant_json.h"
#include "framework/serial/archive/archive_errors.h"
#include "framework/serial/json/json_errors.h"
#include "framework/serial/xml/archive_xml.h"
#include "framework/services/files.h"
#include "framework/services/known_folders.h"
#include "platform/writer_lock.h"

namespace quor {

namespace {

ISettings* programSettings = nullptr;
String defaultPath;

ISettings& unsavedSettings() {
    static const auto settings = [] {
        auto unsaved = std::make_unique<Settings>();
        unsaved->setSaveEnabled(false);
        return unsaved;
    }();
    return *settings;
}

/// Returns the values as JSON, without pictures and fonts, which have no JSON form.
String toJson(VariantMap values) {
    std::erase_if(values, [](const auto& entry) { return !entry.second.toJson(); });
    return Variant(std::move(values)).toJson().value();
}

VariantMap fromJson(const std::string& json) {
    if (json.empty()) return {};
    try {
        Variant values = parseJsonToVariant(json);
        if (VariantMap* const map = values.map()) return std::move(*map);
    } catch (const JsonParserException& error) {
        throw ArchiveCorruptedException(error.what());
    }
    throw ArchiveCorruptedException(translate("The settings are no JSON object"));
}

} // namespace

ISettings& appSettings() {
    return programSettings ? *programSettings : unsavedSettings();
}

void setAppSettings(ISettings* settings) {
    programSettings = settings;
}

Settings::Settings(const String& path) : filePath(path) {
    Settings::load();
}

String Settings::defaultSettingsPath() {
    if (defaultPath.empty())
        defaultPath = appendPath(getAppDataFolder(ProgramFolder::UserData), "user_settings.xml");
    return defaultPath;
}

void Settings::setDefaultSettingsPath(const String& path) {
    defaultPath = path;
}

String Settings::currentPath() const {
    return filePath.empty() ? defaultSettingsPath() : filePath;
}

bool Settings::setValue(const String& key, const Variant& value) {
    if (value.isNull()) {
        const bool existed = values.contains(key);
        removeValue(key);
        return existed;
    }
    Variant& stored = values[key];
    if (stored == value) return false;
    stored = value;
    changes[key] = value;
    markModified();
    return true;
}

Variant Settings::getValue(const String& key, const Variant& defaultValue) const {
    const auto found = values.find(key);
    return found == values.end() ? defaultValue : found->second;
}

void Settings::removeValue(const String& key) {
    if (values.erase(key) == 0) return;
    changes[key] = Variant::null();
    markModified();
}

void Settings::markModified() {
    if (isSavePosted) return;
    isSavePosted = true;
    MessageDelegateServer::instance().post([settings = GuardedPtr<Settings>(this)] {
        if (settings) settings->savePosted();
    });
}

void Settings::savePosted() {
    isSavePosted = false;
    if (isSaveEnabled && !changes.empty()) file.saveSoon(currentPath());
}

void Settings::onSaveEnded(const std::exception_ptr& failure) {
    try {
        if (failure) std::rethrow_exception(failure);
        noteSaved();
        saved.emit();
    } catch (const std::exception& error) {
        // The next change saves the file again.
        logging::Log::write(logging::Level::Warning, "Settings can't be saved: ", error.what());
    }
}

void Settings::saveIfModified() {
    if (changes.empty()) return;
    save();
    if (changes.empty()) saved.emit();
}

void Settings::load(const String& path) {
    ArchiveXml archive(path, ArchiveMode::Load);
    serialize(archive);
    changes.clear();
    filePath = path;
}

void Settings::load() {
    const String path = currentPath();
    readOptionalFile(path, [&] { load(path); });
}

void Settings::changeFile(const String& path) {
    saveIfModified();
    values.clear();
    changes.clear();
    filePath = path;
    load();
}

void Settings::takeOverStored(Archive& stored) {
    const VariantMap own = changes;
    serialize(stored);
    for (const auto& [key, value] : own) {
        if (value.isNull()) {
            values.erase(key);
        } else {
            values[key] = value;
        }
    }
}

void Settings::store(Archive& archive) {
    serialize(archive);
    storedChanges = changes;
}

void Settings::noteSaved() {
    std::erase_if(changes, [this](const auto& change) {
        const auto stored = storedChanges.find(change.first);
        return stored != storedChanges.end() && stored->second == change.second;
    });
}

void Settings::save(const String& path) {
    if (!isSaveEnabled) return;
    if (path == currentPath()) {
        file.save(path);
    } else {
        const platform::WriterLock turn(toSystemPath(path));
        writeFileBytes(path, file.toText());
    }
    noteSaved();
    filePath = path;
}

void Settings::save() {
    save(currentPath());
}

void Settings::serialize(Archive& archive) {
    if (const ArchiveScope settings("settings", archive); settings) serializeValues(archive);
}

void Settings::serializeValues(Archive& archive) {
    std::string json;
    if (!archive.isLoading()) json = toJson(values).toUtf8();
    archive.serializeElement("kvp", json);
    if (archive.isLoading()) values = fromJson(json);
}

} // namespace quor
