#include "framework/models/text_history.h"

#include "framework/models/settings_properties.h"

namespace quor {

namespace {

constexpr std::size_t mostEntries = 10;
constexpr const char* separator = ";";

} // namespace

StringList readStringList(const SettingsProperty& property) {
    return split(property.getValue().toString(), separator);
}

void addHistoryEntry(SettingsProperty& property, const String& entry) {
    StringList entries = readStringList(property);
    std::erase(entries, entry);
    entries.insert(entries.begin(), entry);
    if (entries.size() > mostEntries) entries.resize(mostEntries);
    property.setValue(join(entries, separator));
}

} // namespace quor
