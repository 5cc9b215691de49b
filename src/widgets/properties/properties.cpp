/*
 * Keeps the properties of an object in a flat list and, once asked for, also in a tree with
 * headings. The list is the source: the tree is built from it on first use, and later additions go
 * into both. Properties are reference-counted and may outlive their set, so they are expired
 * before the set lets go of them.
 */
#include "widgets/properties/properties.h"

namespace {

/// Takes the place of the document for objects that belong to none.
class MissingUndoTarget final : public quor::UndoTarget {
  public:
    std::unique_ptr<quor::UndoStep> openUndoStep() override {
        throw quor::InternalException("No setup object for undo scope.");
    }
};

// One shared instance is enough, as it has no state. It lets a set hold a reference even without a
// document.
MissingUndoTarget missingUndoTarget;

void expireAll(const FlatPropertyModel& list) {
    for (const FlatProperty& row : list.rows()) row.property->expire();
}

// Creates a heading when its first property arrives, so headings are added in the order of the
// list.
void addBelowHeading(quor::PropertyModel& tree, const FlatProperty& row) {
    const PropCategory& category = row.info->category;
    quor::Property* heading = tree.getCategory(category.name);
    if (!heading)
        heading =
            tree.addProperty(new quor::PropertyCategory(category.name, category.label, category.description));
    tree.addProperty(row.property, heading);
}

/// Announces all values of a list, as `PropertyModel::notifyValuesChanged` does for a tree.
void notifyValuesChanged(const FlatPropertyModel& list) {
    const std::deque<FlatProperty> rows = list.rows(); // a copy, as a slot may fill the set again
    const auto updateStates = [&] {
        for (const FlatProperty& row : rows) {
            row.property->updateEnabled();
            row.property->updateVisible();
        }
    };
    // The states are updated before and after the values are announced, because slots may change
    // what the states depend on.
    updateStates();
    for (const FlatProperty& row : rows) row.property->notifyValueChanged();
    updateStates();
}

} // namespace

quor::String FlatPropertyTraits::text(const FlatProperty& row, const quor::ModelIndex& index,
                                      quor::ValueRole role) const {
    if (role != quor::ValueRole::Text) return {};
    if (index.column() == 0) return row.property->getLabel();
    // An expired property still gives its label, but its value is no longer read.
    return row.property->isExpired() ? quor::String() : row.property->getStringValue();
}

Properties::Properties(quor::UndoTarget* undoTarget)
    : undoTarget(undoTarget ? *undoTarget : missingUndoTarget) {}

Properties::~Properties() {
    expireAll(flat);
}

quor::PropertyModel& Properties::tree() const {
    if (!categories) {
        categories = std::make_unique<quor::PropertyModel>();
        for (const FlatProperty& row : flat.rows()) addBelowHeading(*categories, row);
    }
    return *categories;
}

quor::RCPtr<quor::Property> Properties::addProperty(const std::shared_ptr<const PropInfo>& info,
                                                    quor::RCPtr<quor::Property> property) {
    flat.append({info, property});
    // Without a tree nothing is lost, as the first call of tree() adds all rows of the list.
    if (categories) addBelowHeading(*categories, {info, property});
    return property;
}

void Properties::clear() {
    // Must come before the list is emptied, which drops the handles needed to reach the
    // properties.
    expireAll(flat);
    flat.clear();
    if (categories) categories->clear();
}

void Properties::refresh() {
    // A slot of the list may destroy this set, so the guard is checked before any member is used
    // again.
    const quor::Guard self(this);
    flat.notifyChanged();
    if (!self.isAlive()) return;
    if (categories)
        categories->notifyValuesChanged();
    else
        notifyValuesChanged(flat);
}
