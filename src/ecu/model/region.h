#pragma once

#include "ecu/model/qin_item.h"

namespace quorcom {

/// A stretch of the ECU's memory that calibrations load, save and check as a whole. It is in use while it is
/// active.
class Region : public ModelClass<Region, QinItem> {
  public:
    static constexpr ItemKind itemKind = ItemKind::Other;

    using ModelClass::ModelClass;

    uint32_t regionSize = 0;
    DataRef startRef;
    DataRef endRef; ///< its last bytes, which hold its check value
    DataRef thirdRef;
    uint32_t regionType = 0;
    uint32_t layoutMode = 0;
    quor::ByteOrder endianMode{}; ///< 0: that of the definition

    bool containsAddress(uint32_t address) const;
    quor::ByteOrder effectiveEndianMode() const;

    ItemKind kind() const override { return itemKind; }
    DataRef dataReference(const Dimensions& position, const ICalibration*) const override;
};

} // namespace quorcom
