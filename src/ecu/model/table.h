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

    /// Each element holds what it adds to those before it.
    bool differenceDeposits = false;

    /// What a stored number lacks of the one that counts. Going through all elements, reading or writing,
    /// reads each once.
    TaggedNumber differenceBase(const Dimensions&, const ICalibration*) const;
    /// Whether an axis has it as its breakpoints. The first answer stays until `resetConversionCache`.
    bool isAxisTable() const;
    /// Whether an option chooses the input or the breakpoints of its axis.
    bool hasIndirectAxis() const;

    ItemKind kind() const override { return itemKind; }
    /// Also lets the option that its attribute "axis_x_param_cc" names choose its input.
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
        std::vector<TaggedNumber> before; ///< each of the first elements
    };

    TaggedNumber adjustment(const Dimensions& position, const ICalibration* calibration) const {
        return differenceDeposits ? differenceBase(position, calibration) : TaggedNumber();
    }
    void serializeDifferenceFlag(QinArchive& archive);

    mutable std::optional<bool> knownAsAxisTable;
    mutable Uncopied<Sums> sums;
};

} // namespace quorcom
