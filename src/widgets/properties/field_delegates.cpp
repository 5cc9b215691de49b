/*
 * Creates the editors for cells that show a field, starting from the property's effective value
 * and handing each entered value to a common setter that updates the property and then the model.
 */
#include "widgets/properties/field_delegates.h"

namespace quor::FieldDelegates {

namespace {

/// Returns a setter that writes into the field and into the model.
template <class T>
auto fieldSetter(const RCPtr<TProperty<T>>& property, const FieldTraitsEditorParams& cell) {
    // The setter shares ownership of the property but only watches the model, so the model may be
    // destroyed first.
    return [property, model = GuardedPtr<Model>(cell.model), index = cell.index](const T& value) {
        property->setOwnValue(value);
        if (model) model->setValue(index, ValueRole::Value, value);
    };
}

} // namespace

wxWindow* createStringEditor(const RCPtr<TProperty<String>>& property, const FieldTraitsEditorParams& cell) {
    return createTextEdit(cell, property->effectiveValue(), fieldSetter(property, cell));
}

wxWindow* createUInt32Editor(const RCPtr<TProperty<unsigned>>& property, const FieldTraitsEditorParams& cell,
                             int base) {
    // Clamps before narrowing: 4294967296 becomes 4294967295, where the cast alone would give 0.
    return createUIntEdit(
        cell, property->effectiveValue(),
        [set = fieldSetter(property, cell)](uint64_t value) {
            set(static_cast<unsigned>(std::min<uint64_t>(value, std::numeric_limits<unsigned>::max())));
        },
        base);
}

} // namespace quor::FieldDelegates
