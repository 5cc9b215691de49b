/*
 * Loads and saves the user's settings, including the tool tip times, which live in a service and
 * not in this object. Two snapshots of those times follow the file: `store` notes the times being
 * written, and `noteSaved` makes them the stored ones. `takeOverStored` compares the present times
 * with that snapshot to find out which were changed here.
 */
#include "app/settings/user_settings.h"

#include "app/settings/preferences.h"
#include "framework/base/log.h"
#include "framework/serial/archive/archive.h"
#include "widgets/popups/tool_tip.h"
#include "widgets/properties/property_model.h"
#include "widgets/windows/settings_changed_event.h"

using quor::logging::Log;

UserSettings::UserSettings() {
    saved.connect(this, &qwx::SettingsChangedEvent::broadcastDeferred);
}

UserSettings& UserSettings::instance() {
    static UserSettings settings;
    return settings;
}

void UserSettings::loadAll() {
    recentFiles.load();
    load();
}

void UserSettings::saveAll() {
    recentFiles.save();
    save();
}

void UserSettings::load(const quor::String& path) {
    Log::writeInfo("UserSettings::load", path);
    try {
        Settings::load(path);
    } catch (const std::exception& error) {
        problem = quor::String(error.what());
        throw;
    }
    problem.clear();
    storedToolTipTimes = toolTipTimes();
    qwx::SettingsChangedEvent::broadcast();
}

void UserSettings::changeFile(const quor::String& path) {
    // Must come before the reset below, or the default times would be saved in place of the
    // user's.
    save();
    auto& toolTips = qwx::ToolTipService::instance();
    toolTips.setDwellTime(defaultToolTipTimes.dwell);
    toolTips.setShowTime(defaultToolTipTimes.show);
    Settings::changeFile(path);
    qwx::SettingsChangedEvent::broadcast();
}

void UserSettings::serialize(quor::Archive& archive) {
    const quor::ArchiveScope settings("user_settings", archive);
    if (!settings) return;
    serializeValues(archive);
    const quor::ArchiveScope general("general", archive);
    if (!general) return;
    quor::PropertyModel preferences;
    defineUserPreferences(*this, preferences);
    preferences.serialize(archive);
}

void UserSettings::store(quor::Archive& archive) {
    Settings::store(archive);
    lastToolTipTimes = toolTipTimes();
}

void UserSettings::noteSaved() {
    Settings::noteSaved();
    storedToolTipTimes = lastToolTipTimes;
}

void UserSettings::takeOverStored(quor::Archive& stored) {
    const ToolTipTimes own = toolTipTimes();
    Settings::takeOverStored(stored);
    auto& service = qwx::ToolTipService::instance();
    // A time changed here wins over the one just read. With 500 in the snapshot, 800 here and 600
    // in the file, 800 is set again; with 500 here, 600 stays.
    if (own.dwell != storedToolTipTimes.dwell) service.setDwellTime(own.dwell);
    if (own.show != storedToolTipTimes.show) service.setShowTime(own.show);
}

UserSettings::ToolTipTimes UserSettings::toolTipTimes() {
    const auto& service = qwx::ToolTipService::instance();
    return {service.dwellTime(), service.showTime()};
}
