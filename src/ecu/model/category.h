#pragma once

#include "ecu/model/qin_item.h"

namespace quorcom {

/// A heading under which items are listed. It may be part of another category.
class Category : public ModelClass<Category, QinItem> {
  public:
    static constexpr ItemKind itemKind = ItemKind::Category;

    using ModelClass::ModelClass;

    String categoryText;
    int parentIndex = -1;

    const Category* parentCategory() const;

    ItemKind kind() const override { return itemKind; }
    void serializeQin(QinArchive& archive) override;
    int dependencyCount(const ICalibration*) const override { return 2; }
    const MetaObject* getDependency(int index, const ICalibration*) const override;
    TaggedNumber::Tag rawType(const ICalibration*) const override { return TaggedNumber::UInt32; }
};

} // namespace quorcom
