#pragma once

#include <map>
#include <string>
#include <string_view>

#include "framework/models/random_access_model.h"
#include "logdata/access/setup_acl_grant.h"
#include "setup/store/session.h"

namespace qtr {

/// Users with the same password and the same rights. "Administrator" has every right, and "Everyone" tells
/// what users may do without a password; neither can be renamed or disabled. Whether another group is enabled
/// is only kept: it grants its rights in any case.
///
/// A group reads its item once, so that only edits touch the file.
class SetupAclGroup {
  public:
    explicit SetupAclGroup(Velmora5::ItemHandle item);

    const quor::String& name() const { return groupName; }
    bool isAdministrator() const { return administrator; }
    bool isEveryone() const { return everyone; }
    bool isBuiltIn() const { return administrator || everyone; }
    bool isEnabled() const { return enabled; }

    /// These throw a quor::Exception for a built-in group, for one whose item is gone, and for a built-in
    /// name.
    void setName(const quor::String& name);
    void setEnabled(bool isEnabled);

    bool hasRight(std::string_view right) const;
    bool checkPassword(std::string_view password) const;
    SetupAclGrant createGrant() const;
    /// Whether the grant was made for this user, by a group with the same password.
    bool verifyGrant(const SetupAclGrant& grant) const;

  private:
    void requireEditable() const;
    std::string signature(const std::string& nonce, const std::string& group) const;

    Velmora5::ItemHandle item;
    quor::String groupName;
    bool administrator, everyone, enabled;
    std::string verifier; ///< tells whether a password is the right one
    std::map<std::string, bool, std::less<>> permissions;
};

/// One column with the groups' names.
class SetupAclGroupTraits : public quor::FieldTraitsColumns<SetupAclGroup> {
  public:
    SetupAclGroupTraits();
};

/// The groups that a store-based log names. Rights and passwords are UTF-8.
class SetupAcl {
  public:
    using Groups = quor::DequeModel<SetupAclGroup, SetupAclGroupTraits>;

    /// Adds to the session what is missing: the list itself, and the built-in groups.
    explicit SetupAcl(const Velmora5::Session& session);

    /// In the file's order. A row that is erased leaves its group in the file.
    Groups& groups() { return list; }
    void addGroup(const quor::String& name);

    /// False for a list that only later programs understand. It grants nobody anything.
    bool isUnderstood() const { return understood; }
    bool everyoneHasRight(std::string_view right) const;
    bool hasRight(std::string_view right, const SetupAclGrant& grant) const;
    /// These answer null where there is none.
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
