#pragma once

#include "setup/model/setup_item.h"
#include "widgets/properties/typed_property.h"

/// The tags of an item as a property whose value is the item itself. Its editor changes the tags, and makes
/// an undo step of each change; the property is read-only.
class TagsEditorPolicy : public quor::PropertyPolicy {
  public:
    using Value = quor::RCPtr<SetupItem>;

    quor::String toText(const Value& item) const;
    std::optional<Value> fromText(const quor::String&) const { return std::nullopt; }
    /// Throws a quor::PropertyError.
    quor::Variant toVariant(const Value& item) const;

    /// Moves the tags themselves.
    void serialize(quor::TypedProperty<Value>& property, quor::Archive& archive) const;
    /// Null for several items at once.
    wxWindow* createEditor(quor::TypedProperty<Value>& property, const quor::PropertyEditorContext& context,
                           long style) const;
};

extern template class quor::Property2<quor::RCPtr<SetupItem>, TagsEditorPolicy>;
