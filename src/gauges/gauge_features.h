#pragma once

#include <utility>
#include <vector>

#include "framework/base/string_list.h"
#include "setup/displaytypes/firmware_gate.h"

class SetupItemAdaptor;
struct DisplayTypeInfo;

/// What only some displays, or some versions of their firmware, offer for gauges.
struct GaugeFeature {
    const char* name; ///< as users read it, once it is translated
    FirmwareGate DisplayTypeInfo::* gate;
};

/// What has been set of a gauge, whose item may be one of a bare store. A name may come several times.
std::vector<GaugeFeature> listGaugeFeatures(const SetupItemAdaptor& gauge);

/// What gauges do on one display, and their copies can't do on another one. Gauges that this one doesn't know
/// at all are told elsewhere.
class GaugeLosses {
  public:
    GaugeLosses(const DisplayTypeInfo& from, const DisplayTypeInfo& to) : from(from), to(to) {}

    void add(const SetupItemAdaptor& gauge);
    /// Those below a page, or a group of copies.
    void addAll(const SetupItemAdaptor& page);
    /// One for each feature, with the names of the gauges.
    quor::StringList texts() const;

  private:
    const DisplayTypeInfo &from, &to;
    std::vector<std::pair<const char*, quor::StringList>> losses;
};
