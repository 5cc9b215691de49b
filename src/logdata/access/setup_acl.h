#pragma once

#include <map>
#include <string>
#include <string_view>

#include "framework/models/random_access_model.h"
#include "logdata/access/setup_acl_grant.h"
#include "setup/store/session.h"

namespace qtr {

/// A group of users with the same password and the same rights. The group "Administrator" has every right.
/// The group "Everyone" has the rights of users without a password. These two can't be renamed or disabled. A
/// disabled group still grants its rights.
class SetupAclGroup {
  public:
    explicit SetupAclGroup(Velmora5::ItemHandle item);

    const quor::String& name() const { return groupName; }
    bool isAdministrator() const { return administrator; }
    bool isEveryone() const { return everyone; }
    bool isBuiltIn() const { return administrator || everyone; }
    bool isEnabled() const { return enabled; }

    /// Both throw a quor::Exception if the group is built-in. `setName` also throws for built-in names.
    void setName(const quor::String& name);
    void setEnabled(bool isEnabled);

    bool hasRight(std::string_view right) const;
    bool checkPassword(std::string_view password) const;
    SetupAclGrant createGrant() const;
    /// True if the grant was made for the present user, by a group with the same stored password.
    bool verifyGrant(const SetupAclGrant& grant) const;

  private:
    void requireEditable() const;
    std::string signature(const std::string& nonce, const std::string& group) const;

    Velmora5::ItemHandle item;
    quor::String groupName;
    bool administrator, everyone, enabled;
    std::string verifier; ///< the salted hash of the password, as the file stores it
    std::map<std::string, bool, std::less<>> permissions;
};

/// The only column of the table of groups: each group's name, and whether it is enabled.
class SetupAclGroupTraits : public quor::FieldTraitsColumns<SetupAclGroup> {
  public:
    SetupAclGroupTraits();
};

/// The access list of a store-based log: its groups and their rights. Rights and passwords are UTF-8.
class SetupAcl {
  public:
    using Groups = quor::DequeModel<SetupAclGroup, SetupAclGroupTraits>;

    /// Reads the session's access list. Adds the list and the built-in groups if they are missing.
    explicit SetupAcl(const Velmora5::Session& session);

    /// Returns the groups in the order of the file. Erasing a row doesn't remove the group from the file.
    Groups& groups() { return list; }
    void addGroup(const quor::String& name);

    /// False if the list needs a newer version of the program. Such a list grants no rights.
    bool isUnderstood() const { return understood; }
    bool everyoneHasRight(std::string_view right) const;
    bool hasRight(std::string_view right, const SetupAclGrant& grant) const;
    /// These return the first group that fits, or null if none does.
    const SetupAclGroup* groupOfGrant(const SetupAclGrant& grant) const;
    const SetupAclGroup* groupForPassword(std::string_view password) const;

  private:
    template <class Condition>
    const SetupAclGroup* findGroup(const Condition& condition) const;

    Velmora5::ItemHandle item;
    bool understood;
    Groups list;
};

} // namespace qtr
