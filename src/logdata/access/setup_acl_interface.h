#pragma once

#include <memory>
#include <string_view>

#include "logdata/access/setup_acl.h"

namespace qtr {

/// What users may do with an opened store-based log. Without an access list, everybody may do everything.
/// Rights and passwords are UTF-8.
///
/// What tells of rights only reads what `load` has found, so that one thread may ask while others read the
/// log.
class SetupAclInterface {
  public:
    static constexpr std::string_view viewLog = "view_log";
    static constexpr std::string_view extractSetup = "extract_setup";

    /// The session outlives this.
    explicit SetupAclInterface(const Velmora5::Session& session) : session(session) {}

    /// Goes by the list that the session has now, if it has one. False when only later programs understand
    /// that: then nobody has any right.
    bool load();
    /// For a session that closes.
    void unload() { list.reset(); }

    bool hasAcl() const { return list != nullptr; }
    /// Null without a list.
    SetupAcl* acl() const { return list.get(); }

    bool everyoneHasRight(std::string_view right) const;
    /// With the grants that this process has, or with one alone.
    bool hasRight(std::string_view right) const;
    bool hasRight(std::string_view right, const SetupAclGrant& grant) const;
    /// The oldest grant that belongs to a group of this list decides.
    bool isAdministrator() const;
    bool isAdministrator(const SetupAclGrant& grant) const;
    /// That of the first group with this password. It is empty when there is none.
    SetupAclGrant createGrant(std::string_view password) const;

  private:
    const Velmora5::Session& session;
    std::unique_ptr<SetupAcl> list;
};

} // namespace qtr
