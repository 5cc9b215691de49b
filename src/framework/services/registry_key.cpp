#include "framework/services/registry_key.h"

#include <algorithm>
#include <cerrno>
#include <system_error>

#include "framework/base/paths.h"
#include "framework/base/product.h"
#include "framework/base/string_list.h"
#include "framework/base/translate.h"
#include "framework/services/known_folders.h"
#include "platform/registry.h"

namespace quor {

namespace {

platform::Registry registry() {
    const auto folder = toSystemPath(knownFolder(ProgramFolder::UserData)) / product::maker;
    return platform::Registry(folder / "registry");
}

/// Calls the registry. If that fails, throws a RegistryException with this message.
template <typename Call>
auto orThrow(const String& message, Call call) {
    try {
        return call(registry());
    } catch (const std::system_error& error) {
        throw RegistryException(message, error.code().value());
    }
}

template <typename Type, typename... Types>
const Type& contentAs(const std::variant<Types...>& content) {
    const Type* const value = std::get_if<Type>(&content);
    if (!value) throw RegistryException(translate("Incorrect type for conversion"), EINVAL);
    return *value;
}

String queryFailure(const String& path, const String& name) {
    return name.empty() ? translate("Failed to query value for key %1").arg(path).text()
                        : translate("Failed to query value: %1\\%2").arg(path).arg(name).text();
}

platform::Registry::Value stored(const RegistryValue& value) {
    if (value.isText()) return value.toString().toUtf8();
    return value.toNumber();
}

String versionPath() {
    return String("Software\\%0\\%1\\version").arg(product::maker).arg(product::name);
}

constexpr const char* versionName = "current";

} // namespace

String RegistryValue::toString() const {
    return contentAs<String>(content);
}

uint32_t RegistryValue::toNumber() const {
    return contentAs<uint32_t>(content);
}

RegistryKey RegistryKey::open(const String& path) {
    const String message = translate("Failed to open registry path: %1").arg(path);
    const bool exists =
        orThrow(message, [&](const auto& registry) { return registry.hasKey(path.toUtf8()); });
    if (!exists) throw RegistryException(message, ENOENT);
    return RegistryKey(path);
}

RegistryKey RegistryKey::create(const String& path) {
    orThrow(translate("Failed to create registry path: %1").arg(path),
            [&](auto registry) { registry.createKey(path.toUtf8()); });
    return RegistryKey(path);
}

std::optional<RegistryValue> RegistryKey::findValue(const String& name) const {
    const auto value = orThrow(queryFailure(keyPath, name), [&](const auto& registry) {
        return registry.value(keyPath.toUtf8(), name.toUtf8());
    });
    if (!value) return std::nullopt;
    if (const auto* const number = std::get_if<uint32_t>(&*value)) return RegistryValue(*number);
    return RegistryValue(String(std::get<std::string>(*value)));
}

RegistryValue RegistryKey::queryValue(const String& name) const {
    const auto value = findValue(name);
    if (!value) throw RegistryException(queryFailure(keyPath, name), ENOENT);
    return *value;
}

void RegistryKey::setValue(const String& name, const RegistryValue& value) const {
    orThrow(translate("Failed to set value: %1\\%2").arg(keyPath).arg(name),
            [&](auto registry) { registry.setValue(keyPath.toUtf8(), name.toUtf8(), stored(value)); });
}

Uuid RegistryKey::getOrCreateGuid(const String& name) const {
    const auto value = findValue(name);
    const auto known =
        value && value->isText() ? Uuid::tryFromString(value->toString().toUtf8()) : std::nullopt;
    if (known) return *known;
    const Uuid created = Uuid::create();
    setValue(name, created.toString());
    return created;
}

String RegistryKey::normalizePath(const String& path) {
    const size_t start = path.view().find_first_not_of(L" \\/");
    return join(split(path.view().substr(std::min(start, path.length())), "\\/"), "\\");
}

String RegistryKey::joinPath(const String& base, const String& subPath) {
    return base.empty() ? subPath : normalizePath(base + "\\" + subPath);
}

String RegistryKey::installIdentifierPath(const String& base) {
    return joinPath(base, "InstallIdentifier");
}

String lastRunVersion() {
    try {
        return RegistryKey::open(versionPath()).queryValue(versionName).toString();
    } catch (const RegistryException&) {
        return {};
    }
}

void setLastRunVersion(const String& version) {
    try {
        RegistryKey::create(versionPath()).setValue(versionName, version);
    } catch (const RegistryException&) {
        // The stored version stays that of an earlier run.
    }
}

} // namespace quor
