#pragma once

#include "framework/models/model_editor_factory.h"
#include "framework/models/tree_model.h"
#include "widgets/properties/property_category.h"

namespace quor {

class Archive;

using PropertyNode = TTreeModelValueNode<RCPtr<Property>>;

/// A tree of properties, mostly below headings. Column 0 has the labels, and column 1 the values. After
/// building the tree, call `notifyChanged`.
class PropertyModel : public TreeModelBase<RCPtr<Property>>, public ModelEditorFactory {
  public:
    ~PropertyModel() override;

    /// Appends a property below another one of this model, or at the top level.
    Property* addProperty(RCPtr<Property> property, Property* parent = nullptr);
    /// Returns the top-level heading with that name, or null.
    PropertyCategory* getCategory(const String& name) const;
    PropertyCategory* getOrAddCategory(const String& name, const String& label);
    void clear();

    /// Returns null for an index without a property.
    Property* propertyAt(const ModelIndex& index) const;
    /// Returns the first property with that name at any level, or null.
    Property* findProperty(const String& name) const;
    /// Updates which properties are enabled and visible, as every change does.
    void updateStates();
    /// Makes all windows that show values read them again, as any value may have changed.
    void notifyValuesChanged();

    /// Emitted by the model's owner after he has cleared and filled the model again.
    Signal<> rebuilt;
    Signal<Property*> propertyChanged;

    /// Stores or loads the values. Each has an element named after its property, inside the element of its
    /// category. Values without an element aren't changed.
    void serialize(Archive& archive) const;
    /// Like `serialize`, but without elements for the top-level categories.
    void serializeFlat(Archive& archive) const;

    String getText(const ModelIndex& index, ValueRole role = ValueRole::Text) const override;
    std::optional<ColourRgba> getColour(const ModelIndex& index, ValueRole role) const override;
    int getFlags(const ModelIndex& index) const override;
    int columnCount(const ModelIndex& parent = {}) const override;
    int columnSpan(const ModelIndex& index) const override;
    /// True for headings, even if they are empty.
    bool mayHaveChildren(const ModelIndex& index) const override;
    bool isExpanded(const ModelIndex& index) const override;
    void setExpanded(const ModelIndex& index, bool expanded) override;
    // Views can't remove or move properties.
    bool eraseSelection(const ModelSelection&) override { return false; }
    std::optional<ModelSelection> dropSelection(ModelDrop, const ModelIndex&,
                                                const ModelSelection&) override {
        return std::nullopt;
    }

    wxWindow* createEditor(wxWindow* parent, Model* model, const ModelIndex& index,
                           const ModelEditorStyle& style, ModelEditorHost* host) override;
    bool finishEditor(wxWindow* editor, Model* model, const ModelIndex& index, const ModelEditorStyle& style,
                      ModelEditorHost* host) override;

  private:
    PropertyNode* nodeOfProperty(const Property* property) const;
    Property* editedProperty(const Model* model, const ModelIndex& index) const;
    void disconnectAll();
    void onPropertyChanged(Property* property);

    bool isTellingOfAll = false;
};

} // namespace quor
