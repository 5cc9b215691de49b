#pragma once

#include <map>
#include <string>
#include <string_view>

#include "framework/serial/json/json_value.h"

namespace quorcom {

/// Identifies the definition to which a file, a calibration or a log belongs. It is a JSON object with
/// members such as "Name", "Version" and "EPK". All texts are UTF-8. A member that is missing or has another
/// type reads as empty or false.
class EcuIdentity {
  public:
    /// The name of the list in which a definition stores its identity, see Qin::namedLists.
    static constexpr const char* listName = "IDENTITY";

    /// Returns the identity of a definition file of which only the name and the version are known.
    static EcuIdentity ofQin(std::string name, std::string version);

    bool empty() const { return members.empty(); }
    const quor::JsonValue* find(std::string_view key) const { return members.find(key); }
    bool has(std::string_view key) const { return find(key) != nullptr; }
    const std::string* stringPointer(std::string_view key) const;
    const std::string& stringValue(std::string_view key) const;
    bool boolValue(std::string_view key) const;
    void setString(std::string_view key, std::string text) { members.member(key) = std::move(text); }
    void setTrue(std::string_view key) { members.member(key) = true; }

    /// Returns the name without white space around it.
    std::string name() const;
    /// Returns the name as it is stored.
    const std::string& nameRef() const { return stringValue("Name"); }
    const std::string& versionValue() const { return stringValue("Version"); }
    const std::string& virtualVersion() const { return stringValue("VirtualVersion"); }
    const std::string& epk() const { return stringValue("EPK"); }
    /// Returns a text that distinguishes definitions with the same name.
    const std::string& buildId() const;
    /// Returns the extension of the definition's path, without the dot.
    std::string pathExtension() const;
    bool isQinDefinition() const;
    /// Returns the versions in the member "ModelVersion", by their names.
    std::map<std::string, std::string> modelVersions() const;
    /// Returns the virtual version, or else another one that is known.
    std::string versionText() const;
    std::string displayName() const;
    std::string displayNameOrUnknown() const;

    std::string toJsonText() const { return members.toText(); }
    /// Replaces all members by those in the text. If the text is invalid, removes all members and returns
    /// false.
    bool parseJsonText(std::string_view text);

    bool operator==(const EcuIdentity&) const = default;

  private:
    const std::string* firstString(std::initializer_list<std::string_view> keys) const;
    std::string shownVersion(bool withModels) const;

    quor::JsonObject members;
};

} // namespace quorcom
