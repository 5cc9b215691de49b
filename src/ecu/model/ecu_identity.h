#pragma once

#include <map>
#include <string>
#include <string_view>

#include "framework/serial/json/json_value.h"

namespace quorcom {

/// Tells to which definition a file, a calibration or a log belongs: a JSON object with members such as
/// "Name", "Version" and "EPK". All texts are UTF-8. A member that is missing, or of another type than the
/// one asked for, reads as empty or false.
class EcuIdentity {
  public:
    /// The named list in which a definition keeps it.
    static constexpr const char* listName = "IDENTITY";

    /// That of a definition file of which no more is known.
    static EcuIdentity ofQin(std::string name, std::string version);

    bool empty() const { return members.empty(); }
    const quor::JsonValue* find(std::string_view key) const { return members.find(key); }
    bool has(std::string_view key) const { return find(key) != nullptr; }
    const std::string* stringPointer(std::string_view key) const;
    const std::string& stringValue(std::string_view key) const;
    bool boolValue(std::string_view key) const;
    void setString(std::string_view key, std::string text) { members.member(key) = std::move(text); }
    void setTrue(std::string_view key) { members.member(key) = true; }

    /// Without white space around it.
    std::string name() const;
    /// As it is stored.
    const std::string& nameRef() const { return stringValue("Name"); }
    const std::string& versionValue() const { return stringValue("Version"); }
    const std::string& virtualVersion() const { return stringValue("VirtualVersion"); }
    const std::string& epk() const { return stringValue("EPK"); }
    /// What tells definitions of one name apart.
    const std::string& buildId() const;
    /// Of the path under a key, without the dot.
    std::string fileExtensionOf(std::string_view key) const;
    std::string pathExtension() const { return fileExtensionOf("Path"); }
    bool isQinDefinition() const;
    /// The versions of a model's parts, by their names.
    std::map<std::string, std::string> modelVersions() const;
    /// The best version that it has, or that its project's name tells.
    std::string versionText() const;
    std::string displayName() const;
    std::string displayNameOrUnknown() const;

    std::string toJsonText() const { return members.toText(); }
    /// Replaces the members, by as many as could be read. Answers whether that were all.
    bool parseJsonText(std::string_view text);

    bool operator==(const EcuIdentity&) const = default;

  private:
    const std::string* firstString(std::initializer_list<std::string_view> keys) const;
    std::string shownVersion(bool withModels) const;

    quor::JsonObject members;
};

} // namespace quorcom
