/*
 * Decides whether two identities mean the same definition. Two Qin definitions compare names,
 * versions and build IDs, while others go by a forced match, a file hash, the keys of XCP
 * detection or the names of the projects. The order of the checks in `match` counts, since an
 * early one can decide before the later ones run. identitiesMatch puts an identity with the
 * connect key in front, as only the first one is checked for it.
 */
#include "ecu/qin/identity_match.h"

#include <algorithm>

#include "ecu/model/ecu_identity.h"

namespace quorcom {

namespace {

constexpr const char *connectKey = "IsXcpConnect", *standardKey = "IsXcpIPDetectStandard",
                     *extendedKey = "IsXcpIPDetectExtended";

bool sameNonEmpty(const std::string& left, const std::string& right) {
    return !left.empty() && left == right;
}

/// Two identities to compare. If one of them was received over XCP, it is the first.
struct IdentityPair {
    const EcuIdentity &first, &second;

    bool eitherHas(const char* key) const { return first.has(key) || second.has(key); }
    bool bothHave(const char* key) const { return first.has(key) && second.has(key); }
    bool sameNonEmptyKey(const char* key) const {
        return sameNonEmpty(first.stringValue(key), second.stringValue(key));
    }
    bool keyDiffersWhenBoth(const char* key) const {
        return bothHave(key) && first.stringValue(key) != second.stringValue(key);
    }
    bool keyDiffers(const char* key) const {
        return first.has(key) != second.has(key) || keyDiffersWhenBoth(key);
    }
    bool crossMatch(const char* key, const char* otherKey) const {
        return sameNonEmpty(first.stringValue(key), second.stringValue(otherKey)) ||
               sameNonEmpty(first.stringValue(otherKey), second.stringValue(key));
    }

    // Unless one identity is marked as legacy, the build IDs must be equal or absent in both.
    // After that, either name and version agree or the build ID does, so a renamed definition can
    // still match.
    bool matchAsQins() const {
        const bool isLegacy = first.boolValue("LegacyIdentity") || second.boolValue("LegacyIdentity");
        if (!isLegacy && keyDiffers("ModelBuildID")) return false;
        return (first.name() == second.name() && first.versionText() == second.versionText()) ||
               sameNonEmptyKey("ModelBuildID");
    }

    // A key that either side has must have the same non-empty value on both; one that neither has
    // is passed over.
    bool matchAsDetected() const {
        return std::ranges::all_of(
            std::array{"XcpStationID", "EPK", "FileName", "Path", "URL", "ECU", "POD"},
            [this](const char* key) { return !eitherHas(key) || sameNonEmptyKey(key); });
    }

    bool matchAsConnected() const {
        return crossMatch("FileName", "EPK") || crossMatch("XcpStationID", "EPK") ||
               crossMatch("ECU", "EPK") || crossMatch("XcpStationID", "ProjectName") ||
               sameNonEmptyKey("EPK");
    }

    // One differing key that both sides have rules out a match, and at least one must agree.
    // FileName is a last resort: it can confirm a match but not prevent one.
    bool matchAsProjects() const {
        bool isAnySame = false;
        for (const char* const key : {"ProjectName", "ProjectVersion", "ProjectLongID", "ModuleName",
                                      "ModuleVersion", "ModuleLongID", "EPK"}) {
            if (keyDiffersWhenBoth(key)) return false;
            isAnySame |= sameNonEmptyKey(key);
        }
        return isAnySame || sameNonEmptyKey("FileName");
    }

    bool match() const {
        if (first.isQinDefinition() != second.isQinDefinition()) return false;
        if (first.isQinDefinition()) return matchAsQins();
        if (eitherHas("ForceMatch") || eitherHas("Any") || sameNonEmptyKey("FileSha1")) return true;
        // Comes after the forced match and the file hash, which hold even if the EPK differs.
        if (keyDiffersWhenBoth("EPK")) return false;
        if (bothHave(standardKey)) return sameNonEmptyKey("XcpStationID");
        if (bothHave(extendedKey)) return matchAsDetected();
        if ((first.has(standardKey) && second.has(extendedKey)) ||
            (first.has(extendedKey) && second.has(standardKey)))
            return sameNonEmptyKey("XcpStationID");
        return (first.has(connectKey) && matchAsConnected()) || matchAsProjects();
    }
};

} // namespace

bool identitiesMatch(const EcuIdentity& left, const EcuIdentity& right) {
    return right.has(connectKey) && !left.has(connectKey) ? IdentityPair{right, left}.match()
                                                          : IdentityPair{left, right}.match();
}

} // namespace quorcom
