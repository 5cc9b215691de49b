#pragma once

#include "ecu/model/forwarding_item.h"

namespace quorcom {

class Map;

/// The values that the cells of a log map should reach. They are in the map that the attribute "target_map"
/// names, or else in the calibration.
class LogMapTarget : public ModelClass<LogMapTarget, ForwardingItem> {
  public:
    static constexpr ItemKind itemKind = ItemKind::LogMapTarget;

    LogMapTarget(const LogMap& owner, Qin* definition);

    /// Returns the map that holds the targets, or null if the calibration holds them.
    const Map* targetMap() const;
    /// Finds the map again. Ignores a map whose shape differs from that of the log map.
    void resolveTargetMap();

    ItemKind kind() const override { return itemKind; }
    const LogMap* logMap() const override { return owner; }
    int dependencyCount(const ICalibration*) const override;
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
    /// Returns what differs in the shape of the map, or an empty text if it matches.
    String mismatchOf(const Map& candidate) const;

    const LogMap* owner;
    quor::GuardedPtr<const MetaObject> map;
};

} // namespace quorcom
