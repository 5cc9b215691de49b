#pragma once

#include "ecu/model/qin_item.h"

namespace quorcom {

/// A named group of objects. Each object lists the indexes of its profiles.
class Profile : public ModelClass<Profile, QinItem> {
  public:
    static constexpr ItemKind itemKind = ItemKind::Profile;

    using ModelClass::ModelClass;

    ItemKind kind() const override { return itemKind; }
};

} // namespace quorcom
