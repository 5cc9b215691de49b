#pragma once

#include <optional>
#include <vector>

#include "ecu/model/com_array.h"

namespace quorcom {

/// Values along one axis. They may be the breakpoints of other axes.
class Table : public ModelClass<Table, ComArray> {
  public:
    static constexpr ItemKind itemKind = ItemKind::Table;

    explicit Table(Qin* definition = nullptr, String name = {}, const DataRef& dataRef = {})
        : ModelClass(1, definition, std::move(name), dataRef) {}

    /// Whether each element contains the difference from the element before it.
    bool differenceDeposits = false;

    /// Returns the sum of all elements before a position. It is 0 without `differenceDeposits`.
    TaggedNumber differenceBase(const Dimensions&, const ICalibration*) const;
    /// True if the values of the table are the breakpoints of an axis. The result is cached until
    /// `resetConversionCache` is called.
    bool isAxisTable() const;
    /// True if an option selects the input or the breakpoints of the axis.
    bool hasIndirectAxis() const;

    ItemKind kind() const override { return itemKind; }
    /// Also sets the option that selects the input of the axis, if the attribute "axis_x_param_cc" names one.
    void resetConversionCache() override;
    void serialize(QinArchive& archive) override;
    void serializeQin(QinArchive& archive) override;
    bool writeRaw(const TaggedNumber& raw, const Dimensions&, ByteState, ICalibration*) const override;
    TaggedNumber toPhysical(const TaggedNumber& raw, const Dimensions&, const ICalibration*) const override;
    TaggedNumber toRaw(const TaggedNumber& value, const Dimensions&, const ICalibration*) const override;
    bool isInvertedLookup(const ICalibration*) const override;
    bool convertsThroughDependency(const ICalibration* calibration) const override {
        return hasIndirectAxis() && isInvertedLookup(calibration);
    }

  protected:
    void serializeOwnFields(QinArchive& archive) override;
    void writeOwnFixedFields(QinArchive& archive) override;

  private:
    struct Sums {
        CacheStamp stamp;
        std::vector<TaggedNumber> before; ///< the sum of the elements before each index, as far as known
    };

    TaggedNumber adjustment(const Dimensions& position, const ICalibration* calibration) const {
        return differenceDeposits ? differenceBase(position, calibration) : TaggedNumber();
    }
    void serializeDifferenceFlag(QinArchive& archive);

    mutable std::optional<bool> knownAsAxisTable;
    mutable Uncopied<Sums> sums;
};

} // namespace quorcom
