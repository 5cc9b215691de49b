#pragma once

#include <vector>

#include "ecu/model/axis.h"
#include "ecu/model/com_type.h"

namespace quorcom {

/// Values of one type along one or more axes. The base of tables, maps and the data stream.
class ComArray : public ComType {
  public:
    Axis& axis(uint32_t dimension = 0) { return axes.at(dimension); }
    const Axis& axis(uint32_t dimension = 0) const { return axes.at(dimension); }
    /// Returns how many points the axis can have before the values exceed their memory region.
    uint32_t roomFor(const Axis& axis, const ICalibration*) const;

    void setDefinition(Qin* definition) override;
    int dependencyCount(const ICalibration*) const override;
    const MetaObject* getDependency(int index, const ICalibration*) const override;
    uint32_t dimensionCount(const ICalibration*) const final { return uint32_t(axes.size()); }
    const MetaObject* dimension(uint32_t index, const ICalibration*) const final {
        return index < axes.size() ? &axes[index] : nullptr;
    }

  protected:
    ComArray(uint32_t dimensionCount, Qin* definition, String name, const DataRef& dataRef);
    ComArray(const ComArray& other);
    ComArray& operator=(const ComArray&) = delete;

    /// Writes the indexes of the user scalars at the end of a record of V3.06.
    void writeUserScalarIndexes(QinArchive& archive) const;

  private:
    std::vector<Axis> axes;
};

} // namespace quorcom
