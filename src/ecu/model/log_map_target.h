#pragma once

#include "ecu/model/forwarding_item.h"

namespace quorcom {

class Map;

/// The values that the cells of a log map should reach: those of the map that the log map's attribute
/// "target_map" names, or else those that the calibration keeps for it.
class LogMapTarget : public ModelClass<LogMapTarget, ForwardingItem> {
  public:
    static constexpr ItemKind itemKind = ItemKind::LogMapTarget;

    LogMapTarget(const LogMap& owner, Qin* definition);

    /// Null where the calibration keeps the values.
    const Map* targetMap() const;
    /// Looks for that map again. One of another shape is dropped, with a line in the log.
    void resolveTargetMap();

    ItemKind kind() const override { return itemKind; }
    const LogMap* logMap() const override { return owner; }
    int dependencyCount(const ICalibration*) const override;
    /// The option of its name, its log map, its map and what that depends on.
    const MetaObject* getDependency(int index, const ICalibration*) const override;
    uint32_t dimensionCount(const ICalibration*) const override;
    const MetaObject* dimension(uint32_t index, const ICalibration*) const override;
    uint32_t elementCount(const ICalibration*) const override;
    bool isWritable(const ICalibration*) const override;
    Reading<TaggedNumber> readRaw(const Dimensions&, const ICalibration*) const override;
    bool writeRaw(const TaggedNumber& raw, const Dimensions&, ByteState, ICalibration*) const override;

  protected:
    Source sourceFor(const Dimensions& position) const override;
    ValueRange fallbackRange() const override { return fallbackRawRange(); }

  private:
    const MetaObject& shapedLike() const;
    /// What doesn't match; empty when all does.
    String mismatchOf(const Map& candidate) const;

    const LogMap* owner;
    quor::GuardedPtr<const MetaObject> map;
};

} // namespace quorcom
