#pragma once

#include "can/ports/can_port_id.h"
#include "framework/models/random_access_model.h"

namespace quor {

/// The ports that `listCanPorts` leaves out.
struct CanPortExclusions {
    bool virtualKvaser = false; ///< the kernel's virtual interfaces, which have no adapter
    // These two have no effect, as this system has no driver for such adapters.
    bool pcanIsa = false;
    bool virtualVector = false;
};

/// Returns the channels that can be opened at present. This may take seconds. Any thread may call it.
std::vector<CanPortID> listCanPorts(const CanPortExclusions& exclusions = {});
/// Returns a text for the user about adapters that are never listed.
String unsupportedCanAdaptersText();

/// The list of CAN ports as a table with one column. It is empty until `refresh` or `assign` is called.
class CanPortIDModel final : public VectorModel<CanPortID, FieldTraitsColumns<CanPortID>> {
  public:
    CanPortIDModel();

    void refresh() { assign(listCanPorts()); }
    /// Returns the listed port with this identifier. If there is none, the result's `isNone` is true.
    CanPortID find(std::string_view identifier) const;
    using Model::find;
};

} // namespace quor
