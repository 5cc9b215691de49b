/*
 * Connects a property that holds a filter chain with a picker that edits this chain directly. The
 * property's value reaches the picker through setChain(). In the other direction, chainChanged
 * makes the property assign its own chain again, which passes the filters on to the other selected
 * gauges.
 */
#include "setup/pickers/channel_filter_property.h"

#include "framework/base/translate.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/pickers/channel_filter_list_picker.h"
#include "widgets/properties/editor_binding.h"
#include "widgets/properties/property_errors.h"

quor::Variant ChannelFilterPropertyPolicy::toVariant(const InputModifierChain&) const {
    throw quor::PropertyError(quor::translate("ChannelFilter: Property not convertable to variant"));
}

std::optional<InputModifierChain> ChannelFilterPropertyPolicy::fromVariant(const quor::Variant&) const {
    throw quor::PropertyError(quor::translate("ChannelFilter: Property not convertable from variant"));
}

wxWindow* ChannelFilterPropertyPolicy::createEditor(quor::TypedProperty<InputModifierChain>& property,
                                                    const quor::PropertyEditorContext& context,
                                                    long style) const {
    auto* const picker = quor::takeEditor<ChannelFilterListPicker>(context, InputModifierChain(), style);
    // If the selected gauges have different filters, the picker shows "{Multiple}" and can't change them.
    quor::followProperty(property, picker, [&property, picker] { picker->setChain(property.getValue()); });
    quor::tieOf(picker)->connect(picker->chainChanged, [&property, self = quor::Guard(&property)] {
        // The signal can arrive when the property is already deleted or expired.
        if (!self.isAlive() || property.isExpired()) return;
        const InputModifierChain chain = property.getValue();
        // Copies the filters to the other selected gauges, as a part of the user's last undo step.
        const SetupUndoScope scope(chain.getSetup(), SetupUndoScope::Mode::Amend);
        property.assignValue(chain);
        // Assigning can lead to the deletion of the property, so the guard is checked a second
        // time.
        if (self.isAlive()) property.notifyValueChanged();
    });
    return picker;
}

// Compiles the members of this property class here, once for the program. The header's extern
// declaration relies on it.
template class quor::Property2<InputModifierChain, ChannelFilterPropertyPolicy>;
