#pragma once

#include "framework/models/model_editor_factory.h"
#include "framework/models/tree_model.h"
#include "widgets/properties/property_category.h"

namespace quor {

class Archive;

using PropertyNode = TTreeModelValueNode<RCPtr<Property>>;

/// Properties in a tree, mostly below headings: their labels in column 0, their values in column 1. Whoever
/// builds the tree calls `notifyChanged` when it is complete.
class PropertyModel : public TreeModelBase<RCPtr<Property>>, public ModelEditorFactory {
  public:
    ~PropertyModel() override;

    /// Appends a property below another one of this model, or at the top.
    Property* addProperty(RCPtr<Property> property, Property* parent = nullptr);
    /// The top-level heading of that name.
    PropertyCategory* getCategory(const String& name) const;
    PropertyCategory* getOrAddCategory(const String& name, const String& label);
    void clear();

    /// Null for an index without a property.
    Property* propertyAt(const ModelIndex& index) const;
    /// The first one of that name at any level, or null.
    Property* findProperty(const String& name) const;
    /// Evaluates the conditions of all properties, as every change does.
    void updateStates();
    /// Tells everybody who shows a value to read it again: any may have changed.
    void notifyValuesChanged();

    /// For the owner: the model was cleared and filled again.
    Signal<> rebuilt;
    Signal<Property*> propertyChanged;

    /// Moves all values, each in an element of its property's name, those of a category within the
    /// category's. Loading leaves alone what has no element.
    void serialize(Archive& archive) const;
    /// The same without elements for the top-level categories.
    void serializeFlat(Archive& archive) const;

    String getText(const ModelIndex& index, ValueRole role = ValueRole::Text) const override;
    std::optional<ColourRgba> getColour(const ModelIndex& index, ValueRole role) const override;
    int getFlags(const ModelIndex& index) const override;
    int columnCount(const ModelIndex& parent = {}) const override;
    int columnSpan(const ModelIndex& index) const override;
    /// Headings may, also while they are empty.
    bool mayHaveChildren(const ModelIndex& index) const override;
    bool isExpanded(const ModelIndex& index) const override;
    void setExpanded(const ModelIndex& index, bool expanded) override;
    // Views show properties, they don't choose them.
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
