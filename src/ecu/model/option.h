#pragma once

#include "ecu/model/com_type.h"

namespace quorcom {

/// A setting of the ECU. Axes, user scalars and the names of items can depend on its value.
class Option : public ModelClass<Option, ComType> {
  public:
    static constexpr ItemKind itemKind = ItemKind::Option;

    using ModelClass::ModelClass;

    /// Whether the name of an item depends on this option; not stored in files.
    bool usedAsEnabler = false;

    ItemKind kind() const override { return itemKind; }
};

} // namespace quorcom
