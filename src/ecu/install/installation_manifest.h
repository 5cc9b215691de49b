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
    /// Throws a quor::Exception if the text is invalid XML or has an invalid revision.
    static InstallationManifest fromXml(std::string_view text);
    std::string toXml() const;

    /// Returns a UUID that is different after each change.
    const quor::Uuid& revision() const { return currentRevision; }
    std::vector<EcuInstallation> installations() const;
    /// Returns the installation that fits an identity best, or null. The name counts first, then the
    /// "InstallPath", the EPK, and the age of the file.
    const EcuInstallation* findByIdentity(const EcuIdentity& identity) const;

    /// Adds an installation. It replaces one with the same name and build, and one with the same file.
    /// Returns false if nothing has changed.
    bool add(const EcuInstallation& installation);
    /// Removes and returns the installations that have the request's name, and either its build or its file.
    /// If the request has only an original path, all installations from that path are removed.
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
