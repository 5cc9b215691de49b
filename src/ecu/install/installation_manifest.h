#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "ecu/install/ecu_installation.h"
#include "framework/base/uuid.h"

namespace quorcom {

/// The list of installed definitions, by their names and then by their builds.
class InstallationManifest {
  public:
    /// Throws a quor::Exception for what is no manifest.
    static InstallationManifest fromXml(std::string_view text);
    std::string toXml() const;

    /// Another one after each change.
    const quor::Uuid& revision() const { return currentRevision; }
    std::vector<EcuInstallation> installations() const;
    /// The one at the identity's "InstallPath", or else the newest that matches; those of its name go first,
    /// and among several those of its EPK. Null when there is none.
    const EcuInstallation* findByIdentity(const EcuIdentity& identity) const;

    /// Replaces one of the same name and build, and one of the same file. Answers whether anything changed.
    bool add(const EcuInstallation& installation);
    /// Removes, and answers, those with the request's name and build, or with its name and file. A request
    /// with an identity alone means the one that it finds, one with an original path alone all from there.
    std::vector<EcuInstallation> remove(const EcuInstallation& request);

  private:
    using Bucket = std::map<std::string, EcuInstallation>;

    const Bucket* findBucket(const std::string& name) const;
    template <class Test>
    std::vector<EcuInstallation> removeWhere(Test isMeant);

    quor::Uuid currentRevision = quor::Uuid::create();
    std::map<std::string, Bucket> byName;
};

} // namespace quorcom
