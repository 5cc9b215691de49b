/*
 * Declares an item with one dimension whose values belong to other items: the axis describes the
 * dimension, and a vector of indexes tells which parameter is behind a cell. Change the vector
 * through `setParameterIndexes`, so that the axis keeps the same size.
 */
#pragma once

#include <vector>

#include "ecu/model/axis.h"
#include "ecu/model/forwarding_item.h"

namespace quorcom {

/// A table along one axis. Each cell is a parameter.
class ParameterTable : public ModelClass<ParameterTable, ForwardingItem> {
  public:
    static constexpr ItemKind itemKind = ItemKind::ParameterTable;

    // Gives the definition to the axis directly; `setDefinition` does so for later changes.
    explicit ParameterTable(Qin* definition = nullptr, String name = {})
        : ModelClass(definition, std::move(name)), axis(definition) {}

    Axis axis;

    const std::vector<int16_t>& parameterIndexes() const { return indexes; }
    /// Sets the parameters. The axis gets the same size.
    void setParameterIndexes(std::vector<int16_t> parameterIndexes);
    /// Returns the parameter in a cell, or null if there is none.
    const Parameter* parameterFor(const Dimensions& position) const;

    ItemKind kind() const override { return itemKind; }
    void setDefinition(Qin* definition) override;
    void serializeQin(QinArchive& archive) override;
    // One for `QinItem`, one for the input of the axis and one for each cell: 8 cells make 10.
    // Must agree with the numbering in `getDependency`.
    int dependencyCount(const ICalibration*) const override { return int(indexes.size()) + 2; }
    const MetaObject* getDependency(int index, const ICalibration*) const override;
    uint32_t dimensionCount(const ICalibration*) const override { return 1; }
    const MetaObject* dimension(uint32_t index, const ICalibration*) const override {
        return index == 0 ? &axis : nullptr;
    }
    // Comes from the axis and not from `indexes`. For a position past the end of the vector,
    // `parameterFor` returns null.
    uint32_t elementCount(const ICalibration* calibration) const override {
        return axis.elementCount(calibration);
    }
    bool isWritable(const ICalibration*) const override;
    Reading<TaggedNumber> readRaw(const Dimensions&, const ICalibration*) const override;
    bool writeRaw(const TaggedNumber& raw, const Dimensions&, ByteState, ICalibration*) const override;
    TaggedNumber::Tag rawType(const ICalibration*) const override;
    TaggedNumber stepRaw(const TaggedNumber& raw, int steps, const Dimensions&,
                         const ICalibration*) const override;

  protected:
    Source sourceFor(const Dimensions& position) const override;
    ValueRange fallbackRawRange() const override { return {0, 1}; }

  private:
    // The place in the vector is the cell, and the value is an index into the definition's
    // parameters.
    std::vector<int16_t> indexes;
};

} // namespace quorcom
