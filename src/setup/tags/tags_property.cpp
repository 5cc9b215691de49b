/*
 * Lets a property form edit an item's tags, with the item itself as the property's value. Loading
 * and saving go through a temporary TagsModel, and editing through a TagsEditor that can be used
 * again. As text, the value is just a placeholder.
 */
#include "setup/tags/tags_property.h"

#include "framework/base/translate.h"
#include "framework/serial/archive/archive.h"
#include "setup/tags/tags_editor.h"
#include "setup/tags/tags_model.h"
#include "widgets/properties/editor_binding.h"
#include "widgets/properties/property_errors.h"

template class quor::Property2<quor::RCPtr<SetupItem>, TagsEditorPolicy>;

quor::String TagsEditorPolicy::toText(const Value&) const {
    return quor::translate("{tags}");
}

quor::Variant TagsEditorPolicy::toVariant(const Value&) const {
    throw quor::PropertyError(quor::translate("Tags: Property not convertable to variant"));
}

void TagsEditorPolicy::serialize(quor::TypedProperty<Value>& property, quor::Archive& archive) const {
    TagsModel(property.getValue()).serialize(archive);
}

wxWindow* TagsEditorPolicy::createEditor(quor::TypedProperty<Value>& property,
                                         const quor::PropertyEditorContext& context, long) const {
    if (!property.hasCommonValue()) return nullptr;
    const Value item = property.getValue();
    // The cast gives null both without a former editor and for one of another kind. An editor
    // can't switch items, as its `item` is const, so another item needs a new editor.
    auto* editor = dynamic_cast<TagsEditor*>(context.former);
    if (!editor || editor->item != item) editor = new TagsEditor(context.parent, item);
    quor::renewTie(editor); // lets the form keep the editor, and show it again for this item
    return editor;
}
