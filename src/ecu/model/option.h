#pragma once

#include "ecu/model/com_type.h"

namespace quorcom {

/// A setting of the ECU. Names, axes and user scalars may follow its value.
class Option : public ModelClass<Option, ComType> {
  public:
    static constexpr ItemKind itemKind = ItemKind::Option;

    using ModelClass::ModelClass;

    /// Whether the name of some item follows it. Files don't hold this.
    bool usedAsEnabler = false;

    ItemKind kind() const override { return itemKind; }
};

} // namespace quorcom
