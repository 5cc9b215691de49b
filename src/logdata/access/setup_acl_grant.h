#pragma once

#include <mutex>
#include <string>
#include <vector>

namespace qtr {

/// Proves that the present user has entered the password of an access group. All texts are UTF-8.
struct SetupAclGrant {
    std::string nonce, group; ///< `group` is the name that the group had then
    std::string signature;    ///< made by the group; empty for a grant that allows nothing

    bool operator==(const SetupAclGrant&) const = default;
};

/// The grants that this process has obtained. They open every file with a group of the same password. Any
/// thread may call.
class SetupAclGrantCache {
  public:
    static SetupAclGrantCache& instance();

    /// Keeps a grant until the process ends, unless it is there already or allows nothing.
    void add(const SetupAclGrant& grant);
    /// The oldest first.
    std::vector<SetupAclGrant> grants() const;

  private:
    SetupAclGrantCache() = default;

    mutable std::mutex mutex;
    std::vector<SetupAclGrant> obtained;
};

} // namespace qtr
