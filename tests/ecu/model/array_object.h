#pragma once

#include <vector>

#include "ecu/model/com_type.h"

namespace quorcom {

/// An axis that has only its sizes and its input.
class PlainAxis : public ModelClass<PlainAxis, QinItem> {
  public:
    uint32_t used = 0, allocated = 0;
    const MetaObject* input = nullptr;

    ItemKind kind() const override { return ItemKind::Other; }
    uint32_t elementCount(const ICalibration*) const override { return used; }
    uint32_t allocatedSize() const override { return allocated; }
    const MetaObject* dimensionInput(uint32_t, const ICalibration*) const override { return input; }
};

/// An object of any shape.
class ArrayObject : public ModelClass<ArrayObject, ComType> {
  public:
    ArrayObject(Qin& qin, const DataRef& first, const Dimensions& shape) : ModelClass(&qin, "Array", first) {
        for (const uint32_t size : shape) axes.emplace_back().used = size;
    }

    std::vector<PlainAxis> axes;
    bool isConvertedByInput = false;

    using ComType::conversionFor;
    ItemKind kind() const override { return ItemKind::Map; }
    uint32_t dimensionCount(const ICalibration*) const override { return uint32_t(axes.size()); }
    const MetaObject* dimension(uint32_t index, const ICalibration*) const override {
        return &axes.at(index);
    }
    bool convertsThroughDependency(const ICalibration*) const override { return isConvertedByInput; }
};

} // namespace quorcom
