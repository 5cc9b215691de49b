#include "ecu/model/category.h"

#include <stdexcept>

#include "ecu/archive/qin_archive.h"
#include "ecu/model/qin.h"

namespace quorcom {

const Category* Category::parentCategory() const {
    return itemAt<Category>(definition(), parentIndex);
}

const MetaObject* Category::getDependency(int index, const ICalibration* calibration) const {
    if (index > 1) throw std::out_of_range("Category::getDependency");
    return index == 1 ? parentCategory() : QinItem::getDependency(index, calibration);
}

void Category::serializeQin(QinArchive& archive) {
    serializeItem(archive);
    serializeName(archive);
    archive.serialize(categoryText, parentIndex);
}

} // namespace quorcom
