#include "framework/models/settings_properties.h"

#include <stdexcept>

#include "framework/models/settings.h"
#include "framework/serial/xml/archive_xml.h"

namespace quor {

void SettingsProperty::load(const ISettings& settings) {
    const Variant value = settings.getValue(key, defaultValue);
    if (!value.isNull()) setValue(value);
}

void SettingsProperty::save(ISettings& settings) const {
    settings.setValue(key, getValue());
}

void SettingsPropertySerializeXml::setValue(const Variant& value) {
    ArchiveXml archive(ArchiveMode::Load);
    archive.fromString(value.toString());
    serializer(archive);
}

Variant SettingsPropertySerializeXml::getValue() const {
    ArchiveXml archive(ArchiveMode::Store);
    serializer(archive);
    return archive.toString();
}

std::shared_ptr<SettingsProperty> lenientXmlSetting(String key,
                                                    SettingsPropertySerializeXml::Serializer serializer) {
    const auto state = std::make_shared<SettingsPropertySerializeXml>(key, std::move(serializer));
    const auto apply = [state](const Variant& value) {
        try {
            state->setValue(value);
        } catch (const std::runtime_error&) {
            // The window keeps its default state.
        }
    };
    return std::make_shared<SettingsPropertyLambda>(
        std::move(key), [state] { return state->getValue(); }, apply);
}

void SettingsPropertyAccess::setValue(const Variant& value) {
    settings.setValue(key, value);
}

Variant SettingsPropertyAccess::getValue() const {
    return settings.getValue(key, defaultValue);
}

void SettingsProperties::add(String key, SettingsPropertyLambda::Getter getter,
                             SettingsPropertyLambda::Setter setter) {
    append(std::make_shared<SettingsPropertyLambda>(std::move(key), std::move(getter), std::move(setter)));
}

void SettingsProperties::loadAll(const ISettings& settings) {
    for (const auto& property : properties) property->load(settings);
}

void SettingsProperties::saveAll(ISettings& settings) const {
    for (const auto& property : properties) property->save(settings);
}

void SettingsProperties::loadFromApp() {
    loadAll(appSettings());
}

void SettingsProperties::saveToApp() const {
    saveAll(appSettings());
}

} // namespace quor
