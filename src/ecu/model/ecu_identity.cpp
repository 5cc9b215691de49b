#include "ecu/model/ecu_identity.h"

#include "framework/base/paths.h"
#include "framework/base/text_range.h"

namespace quorcom {

namespace {

std::string joinedByDash(std::string_view name, const std::string& version) {
    return version.empty() ? std::string(name) : std::string(name) + "-" + version;
}

} // namespace

EcuIdentity EcuIdentity::ofQin(std::string name, std::string version) {
    EcuIdentity identity;
    identity.setString("Name", std::move(name));
    identity.setString("Version", std::move(version));
    identity.setString("DefinitionType", "qin");
    return identity;
}

const std::string* EcuIdentity::stringPointer(std::string_view key) const {
    const quor::JsonValue* const value = find(key);
    return value ? value->string() : nullptr;
}

const std::string& EcuIdentity::stringValue(std::string_view key) const {
    static const std::string none;
    const std::string* const text = stringPointer(key);
    return text ? *text : none;
}

bool EcuIdentity::boolValue(std::string_view key) const {
    const quor::JsonValue* const value = find(key);
    return value && value->boolean() && *value->boolean();
}

const std::string* EcuIdentity::firstString(std::initializer_list<std::string_view> keys) const {
    for (const std::string_view key : keys)
        if (const std::string* const text = stringPointer(key)) return text;
    return nullptr;
}

std::string EcuIdentity::name() const {
    return std::string(quor::trimmed(nameRef()));
}

const std::string& EcuIdentity::buildId() const {
    const std::string* const text = firstString({"ModelBuildID", "Version", "EPK"});
    return text ? *text : stringValue("FileSha1");
}

std::string EcuIdentity::pathExtension() const {
    return quor::fileExtensionNoDot(stringValue("Path")).toUtf8();
}

bool EcuIdentity::isQinDefinition() const {
    std::string type = quor::lower(stringValue("DefinitionType"));
    if (type.empty()) type = pathExtension();
    return type.empty() ? !versionText().empty() : type == "qin";
}

std::map<std::string, std::string> EcuIdentity::modelVersions() const {
    std::map<std::string, std::string> versions;
    const quor::JsonValue* const list = find("ModelVersion");
    if (!list || !list->array()) return versions;
    for (const quor::JsonValue& element : *list->array()) {
        if (!element.object()) continue;
        const quor::JsonValue *const part = element.object()->find("n"), *const version =
                                                                             element.object()->find("v");
        if (part && part->string() && version && version->string())
            versions[*part->string()] = *version->string();
    }
    return versions;
}

std::string EcuIdentity::versionText() const {
    if (const auto* const text =
            firstString({"VirtualVersion", "Version", "ModuleVersion", "ProjectVersion"}))
        return *text;
    const std::string& project = stringValue("ProjectName");
    if (const size_t mark = project.rfind("_v"); mark != std::string::npos) return project.substr(mark + 1);
    const std::string prefix = stringValue("ModuleName") + "_";
    return project.starts_with(prefix) ? project.substr(prefix.size()) : std::string();
}

std::string EcuIdentity::shownVersion(bool withModels) const {
    if (!virtualVersion().empty()) return virtualVersion();
    std::string text(quor::trimmed(versionText()));
    if (!withModels) return text;
    const char* separator = " SL-";
    for (const auto& [part, version] : modelVersions()) text += std::exchange(separator, "/") + version;
    return text;
}

std::string EcuIdentity::displayName() const {
    if (const std::string_view preferred = quor::trimmed(stringValue("DisplayName")); !preferred.empty())
        return joinedByDash(preferred, shownVersion(false));
    if (!has("Name")) {
        for (const char* const key : {"XcpStationID", "ProjectName", "ECU", "FileName", "EPK"})
            if (has(key)) return stringValue(key);
        return {};
    }
    const std::string* const level = stringPointer("AccessLevel");
    return joinedByDash(name(), shownVersion(true) + (level ? " - " + *level : ""));
}

std::string EcuIdentity::displayNameOrUnknown() const {
    const std::string shown = displayName();
    return shown.empty() ? "Unknown" : shown;
}

bool EcuIdentity::parseJsonText(std::string_view text) {
    quor::JsonParseResult parsed = quor::JsonValue::parse(text);
    members = std::move(parsed.object);
    return bool(parsed);
}

} // namespace quorcom
