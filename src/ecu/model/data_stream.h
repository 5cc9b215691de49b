#pragma once

#include "ecu/model/com_array.h"

namespace quorcom {

/// A list of what the ECU sends by itself: for each sample, the communication code of an object.
class DataStream : public ModelClass<DataStream, ComArray> {
  public:
    explicit DataStream(Qin* definition = nullptr) : ModelClass(1, definition, "Data Stream", {}) {}

    uint16_t sampleCount() const { return uint16_t(axis().settings().size); }
    void setSampleCount(uint16_t count) { axis().setSize(count); }

    ItemKind kind() const override { return ItemKind::Other; }
    String typeName() const override;
    void serialize(QinArchive& archive) override;
    int dependencyCount(const ICalibration* calibration) const override {
        return ComType::dependencyCount(calibration);
    }
    const MetaObject* getDependency(int index, const ICalibration* calibration) const override {
        return ComType::getDependency(index, calibration);
    }
    bool isComCode(const ICalibration*) const override { return true; }

  protected:
    void serializeOwnFields(QinArchive& archive) override;
    void writeOwnFixedFields(QinArchive& archive) override { serializeOwnFields(archive); }
};

} // namespace quorcom
