#pragma once

#include <mutex>
#include <string>
#include <vector>

namespace qtr {

/// Proves that the present user has entered the password of an access group. All texts are UTF-8.
struct SetupAclGrant {
    std::string nonce, group; ///< `group` is the group's name when the grant was made
    std::string signature;    ///< made by the group; empty for a grant that allows nothing

    bool operator==(const SetupAclGrant&) const = default;
};

/// The grants that this process has obtained. Each is valid for every log that has a group with the same
/// stored password. Thread-safe.
class SetupAclGrantCache {
  public:
    static SetupAclGrantCache& instance();

    /// Keeps a grant until the process ends.
    void add(const SetupAclGrant& grant);
    /// Returns the grants, the oldest first.
    std::vector<SetupAclGrant> grants() const;

  private:
    SetupAclGrantCache() = default;

    mutable std::mutex mutex;
    std::vector<SetupAclGrant> obtained;
};

} // namespace qtr
