#include "widgets/properties/properties.h"

namespace {

/// Stands for the document of an object that belongs to none.
class MissingUndoTarget final : public quor::UndoTarget {
  public:
    std::unique_ptr<quor::UndoStep> openUndoStep() override {
        throw quor::InternalException("No setup object for undo scope.");
    }
};

MissingUndoTarget missingUndoTarget;

void expireAll(const FlatPropertyModel& list) {
    for (const FlatProperty& row : list.rows()) row.property->expire();
}

} // namespace

quor::String FlatPropertyTraits::text(const FlatProperty& row, const quor::ModelIndex& index,
                                      quor::ValueRole role) const {
    if (role != quor::ValueRole::Text) return {};
    if (index.column() == 0) return row.property->getLabel();
    return row.property->isExpired() ? quor::String() : row.property->getStringValue();
}

Properties::Properties(quor::UndoTarget* undoTarget)
    : undoTarget(undoTarget ? *undoTarget : missingUndoTarget) {}

Properties::~Properties() {
    expireAll(flat);
}

quor::RCPtr<quor::Property> Properties::addProperty(const std::shared_ptr<const PropInfo>& info,
                                                    quor::RCPtr<quor::Property> property) {
    flat.append({info, property});
    const PropCategory& category = info->category;
    quor::Property* heading = categories.getCategory(category.name);
    if (!heading)
        heading = categories.addProperty(
            new quor::PropertyCategory(category.name, category.label, category.description));
    categories.addProperty(property, heading);
    return property;
}

void Properties::clear() {
    expireAll(flat);
    flat.clear();
    categories.clear();
}

void Properties::refresh() {
    const quor::Guard self(this);
    flat.notifyChanged();
    if (self.isAlive()) categories.notifyValuesChanged();
}
