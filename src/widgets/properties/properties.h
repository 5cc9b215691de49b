#pragma once

#include "framework/models/random_access_model.h"
#include "widgets/properties/property_model.h"
#include "widgets/properties/typed_property.h"

/// A property of a set, with its description and heading.
struct FlatProperty {
    std::shared_ptr<const PropInfo> info;
    quor::RCPtr<quor::Property> property;
};

/// Gives the list of properties one column with the labels.
class FlatPropertyTraits : public quor::FieldTraitsColumns<FlatProperty> {
  public:
    int columnCount() const override { return 1; }
    quor::String text(const FlatProperty& row, const quor::ModelIndex& index,
                      quor::ValueRole role) const override;
    quor::Variant data(const FlatProperty&, const quor::ModelIndex&, quor::ValueRole) const override {
        return {};
    }
    quor::Variant headerData(int, quor::ValueRole) const override { return quor::Variant::null(); }
};

using FlatPropertyModel = quor::DequeModel<FlatProperty, FlatPropertyTraits>;

/// All properties of one object: as a list, and as a tree with headings. The properties expire when the set
/// is destroyed.
class Properties : public quor::GuardedObject {
  public:
    /// `undoTarget` is the object's document, which must outlive the set. Without a document, writing the
    /// properties throws an InternalException.
    explicit Properties(quor::UndoTarget* undoTarget = nullptr);
    Properties(const Properties&) = delete;
    Properties& operator=(const Properties&) = delete;
    ~Properties() override;

    /// The window style of the properties' editors in a `PropertyGrid`. Set it before adding properties.
    long editorStyle = wxBORDER_THEME;

    FlatPropertyModel& list() { return flat; }
    const FlatPropertyModel& list() const { return flat; }
    /// Returns the tree, which is created by the first call.
    quor::PropertyModel& tree() const;
    bool hasTree() const { return bool(categories); }

    /// Adds a property under its heading.
    quor::RCPtr<quor::Property> addProperty(const std::shared_ptr<const PropInfo>& info,
                                            quor::RCPtr<quor::Property> property);

    /// Makes a property whose edits can be undone, and adds it.
    template <class T, class Policy>
    quor::RCPtr<quor::Property> addAccessorProperty(quor::PropertyAccessor<T> accessor, Policy policy,
                                                    const std::shared_ptr<const PropInfo>& info) {
        policy.editorStyle = editorStyle;
        return addProperty(info, quor::makeAccessorProperty(std::move(accessor), info, policy, &undoTarget));
    }

    virtual void clear();
    /// Makes all windows that show the properties read them again.
    void refresh();

  private:
    quor::UndoTarget& undoTarget;
    FlatPropertyModel flat;
    mutable std::unique_ptr<quor::PropertyModel> categories;
};
