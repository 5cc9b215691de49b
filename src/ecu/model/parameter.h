#pragma once

#include "ecu/model/com_type.h"

namespace quorcom {

/// One value that the ECU measures or computes. Users call it a channel.
class Parameter : public ModelClass<Parameter, ComType> {
  public:
    static constexpr ItemKind itemKind = ItemKind::Parameter;

    using ModelClass::ModelClass;

    uint16_t linkedMapIndex = 0; ///< counted from 1; 0 for none
    uint8_t parameterFlag = 0;   ///< 2 if the map is for fuel, 1 for other maps

    ItemKind kind() const override { return itemKind; }
    void serialize(QinArchive& archive) override;
    int dependencyCount(const ICalibration*) const override { return 4; }
    const MetaObject* getDependency(int index, const ICalibration*) const override;

  protected:
    void serializeOwnFields(QinArchive& archive) override;
    void writeOwnFixedFields(QinArchive& archive) override;
};

} // namespace quorcom
