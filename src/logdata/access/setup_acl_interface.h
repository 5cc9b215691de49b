#pragma once

#include <memory>
#include <string_view>

#include "logdata/access/setup_acl.h"

namespace qtr {

/// Checks what users may do with an opened store-based log. Without an access list, everybody may do
/// everything. Rights and passwords are UTF-8.
///
/// Rights are checked without reading the log, so other threads may read it meanwhile.
class SetupAclInterface {
  public:
    static constexpr std::string_view viewLog = "view_log";
    static constexpr std::string_view extractSetup = "extract_setup";

    /// The session must outlive this object.
    explicit SetupAclInterface(const Velmora5::Session& session) : session(session) {}

    /// Reads the session's access list, if there is one. Returns false if the list needs a newer version of
    /// the program: then nobody has any right.
    bool load();
    /// Forgets the access list. Call this when the session is closed.
    void unload() { list.reset(); }

    bool hasAcl() const { return list != nullptr; }
    /// Null if the log has no access list.
    SetupAcl* acl() const { return list.get(); }

    bool everyoneHasRight(std::string_view right) const;
    /// True if users have the right without a password, or by a grant of this process.
    bool hasRight(std::string_view right) const;
    /// True if this grant alone gives the right.
    bool hasRight(std::string_view right, const SetupAclGrant& grant) const;
    /// True if the oldest valid grant of this process belongs to the group "Administrator".
    bool isAdministrator() const;
    bool isAdministrator(const SetupAclGrant& grant) const;
    /// Returns a grant of the group with this password; an empty grant if there is none.
    SetupAclGrant createGrant(std::string_view password) const;

  private:
    const Velmora5::Session& session;
    std::unique_ptr<SetupAcl> list;
};

} // namespace qtr
