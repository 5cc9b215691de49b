#pragma once

#include "ecu/model/qin_item.h"

namespace quorcom {

/// A name for some objects that belong together. They list its index.
class Profile : public ModelClass<Profile, QinItem> {
  public:
    static constexpr ItemKind itemKind = ItemKind::Profile;

    using ModelClass::ModelClass;

    ItemKind kind() const override { return itemKind; }
};

} // namespace quorcom
