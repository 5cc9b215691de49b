#pragma once

#include "widgets/properties/cell_editors.h"
#include "widgets/properties/t_property.h"

/// Editors for cells that show a field of their row's object.
namespace quor::FieldDelegates {

wxWindow* createStringEditor(const RCPtr<TProperty<String>>& property, const FieldTraitsEditorParams& cell);
wxWindow* createUInt32Editor(const RCPtr<TProperty<unsigned>>& property, const FieldTraitsEditorParams& cell,
                             int base = 10);

/// Makes a property for a field. The row is copied, so it must be a pointer to the object, or another handle.
template <class T, class Row, class Getter, class Setter>
RCPtr<TProperty<T>> createProperty(const Row& row, Getter getter, Setter setter) {
    return new TProperty<T>({[row, getter] { return std::invoke(getter, row); },
                             [row, setter](const T& value) { std::invoke(setter, row, value); },
                             {}});
}

/// Returns a function for a column's `editorFactory`.
template <class Row, class Getter, class Setter>
std::function<wxWindow*(Row&, const FieldTraitsEditorParams&)> stringEditorFactory(Getter getter,
                                                                                   Setter setter) {
    return [=](Row& row, const FieldTraitsEditorParams& cell) {
        return createStringEditor(createProperty<String>(row, getter, setter), cell);
    };
}
template <class Row, class Getter, class Setter>
std::function<wxWindow*(Row&, const FieldTraitsEditorParams&)> uint32EditorFactory(Getter getter,
                                                                                   Setter setter,
                                                                                   int base = 10) {
    return [=](Row& row, const FieldTraitsEditorParams& cell) {
        return createUInt32Editor(createProperty<unsigned>(row, getter, setter), cell, base);
    };
}

} // namespace quor::FieldDelegates
