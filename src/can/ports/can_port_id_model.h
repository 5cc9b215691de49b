#pragma once

#include "can/ports/can_port_id.h"
#include "framework/models/random_access_model.h"

namespace quor {

/// What a list of ports leaves out.
struct CanPortExclusions {
    bool virtualKvaser = false; ///< the interfaces that only connect programs
    // Scripts set these and read them back. This system has no driver for either.
    bool pcanIsa = false;
    bool virtualVector = false;
};

/// The channels that can be opened now: PEAK's, Kvaser's, Shiftec's, and last CAN over UDP. It may take
/// seconds, and any thread may call it.
std::vector<CanPortID> listCanPorts(const CanPortExclusions& exclusions = {});
/// Tells users which adapters they will look for in vain.
String unsupportedCanAdaptersText();

/// That list as a table of one column. It is empty until it is refreshed, or assigned a list.
class CanPortIDModel final : public VectorModel<CanPortID, FieldTraitsColumns<CanPortID>> {
  public:
    CanPortIDModel();

    /// Counts from the next `refresh`.
    CanPortExclusions exclusions;

    void refresh() { assign(listCanPorts(exclusions)); }
    /// The listed port that is the identifier's channel, or none.
    CanPortID find(std::string_view identifier) const;
    using Model::find;
};

} // namespace quor
