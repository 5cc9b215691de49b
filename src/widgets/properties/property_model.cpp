/*
 * Keeps a tree of properties, watches them for changes, stores and loads their values, and answers
 * views and editors. `addProperty` connects a property's signal to the model. A change then
 * updates the enabled and visible states, emits `propertyChanged` and notifies the views, in this
 * order. Slots may refill or destroy the model meanwhile, so the code that runs them holds guards
 * and pointers to nodes, and checks that the model is alive before it goes on.
 */
#include "widgets/properties/property_model.h"

#include "framework/base/exception.h"
#include "framework/base/numbers.h"
#include "framework/base/translate.h"
#include "framework/serial/archive/archive.h"
#include "framework/serial/xml/archive_xml_doc.h"
#include "widgets/graphics/smart_colour.h"
#include "widgets/properties/property_errors.h"

namespace quor {

namespace {

constexpr int labelColumn = 0;
constexpr int valueColumn = 1;
constexpr int columns = 2;

/// Returns the first node at any level for which the test is true, or null.
template <class Test>
PropertyNode* findNode(const PropertyNode* root, Test test) {
    // The search begins after the root, so the root's own value is never tested.
    PropertyNode* node = root->next();
    while (node && !test(*node->value)) node = node->next();
    return node;
}

// Declared early because this function and `serializeNode` call each other to descend the tree.
void serializeBelow(const PropertyNode& node, Archive& archive);

/// Returns the text with which the property is stored.
String storedText(Property& property) {
    // The text is found by really storing the property in a temporary document, as it can differ
    // from the shown text. A number shown as 1.50 may be stored as 1.5.
    ArchiveXmlDoc written(ArchiveMode::Store), read(ArchiveMode::Load);
    {
        // The inner block closes the element before the document is turned into text.
        const ArchiveScope element("property", written);
        property.serialize(written);
    }
    read.parseBytes(written.toStdString());
    const ArchiveScope element("property", read);
    String text;
    read.serializeAttribute("value", text);
    return text;
}

/// Throws if the archive has a text for the property that isn't one of its values.
void requireKnownText(Property& property, Archive& archive) {
    // Must run after the value was loaded. If the property didn't take over the text, neither its
    // shown nor its stored text matches it now. A missing or empty text is accepted.
    String text;
    if (!archive.serializeAttribute("value", text) || text.empty()) return;
    if (property.isExpired() || !property.isEditable() || property.getStringValue() == text) return;
    // A number may rightly differ after loading, as the property can round it: 2.345 becomes 2.35
    // or 2.34 with two decimals. Such texts are therefore not compared, nor are those of
    // properties with a boolean value.
    const bool isNumber =
        parseNumber<double>(text.toUtf8()) || property.getVariant().type() == Variant::Type::Bool;
    if (!isNumber && storedText(property) != text)
        throw PropertyError(translate("%0: \"%1\" is unknown.").arg(property.getName()).arg(text));
}

/// Stores or loads a value. If it can't be loaded, the error is reported, and the other properties are still
/// loaded.
void serializeValue(Property& property, Archive& archive) {
    // Errors while storing aren't caught here, so they reach the caller.
    if (!archive.isLoading()) return property.serialize(archive);
    try {
        property.serialize(archive);
        requireKnownText(property, archive);
    } catch (const Exception& error) {
        handlePropertyError(error);
    }
}

void serializeNode(const PropertyNode& node, Archive& archive) {
    Property& property = *node.value;
    const std::string name = property.getName().toUtf8();
    // Without a name there can be no element, so the property is skipped together with the nodes
    // below it.
    if (name.empty()) return;
    const ArchiveScope element(name, archive);
    if (!element) return;
    serializeValue(property, archive);
    serializeBelow(node, archive);
}

void serializeBelow(const PropertyNode& node, Archive& archive) {
    for (int row = 0; row < node.childCount(); ++row) {
        // The child is held by a pointer, as loading a value may change the tree.
        const RCPtr<PropertyNode> child(node.child(row));
        // `shouldStore` matters only for storing. Loading tries each child, so an element is read
        // even if its property wouldn't be stored at present.
        if (archive.isLoading() || child->value->shouldStore()) serializeNode(*child, archive);
    }
}

} // namespace

PropertyModel::~PropertyModel() {
    // The properties are shared and can outlive the model, so their signals must not keep a
    // connection to it.
    disconnectAll();
}

void PropertyModel::disconnectAll() {
    for (const PropertyNode* node = root()->next(); node; node = node->next())
        node->value->changed.disconnect(this);
}

PropertyNode* PropertyModel::nodeOfProperty(const Property* wanted) const {
    // Addresses are compared, as names may occur more than once in the tree.
    return findNode(root(), [&](const Property& property) { return &property == wanted; });
}

Property* PropertyModel::addProperty(RCPtr<Property> property, Property* parent) {
    PropertyNode* const parentNode = parent ? nodeOfProperty(parent) : root();
    // An unknown parent is refused before the property is connected, so a failed call leaves its
    // signal as it was.
    if (!parentNode) throw InternalException("PropertyModel::addProperty: unknown parent");
    property->changed.disconnect(this); // it may already be in the tree
    property->changed.connect(this, &PropertyModel::onPropertyChanged);
    // The pointer has been moved into the new node, so the result is taken from there and not from
    // the parameter.
    return parentNode->appendChild(std::move(property))->value.get();
}

PropertyCategory* PropertyModel::getCategory(const String& name) const {
    for (int row = 0; row < root()->childCount(); ++row) {
        PropertyCategory* const category = root()->child(row)->value->asCategory();
        if (category && category->getName() == name) return category;
    }
    return nullptr;
}

PropertyCategory* PropertyModel::getOrAddCategory(const String& name, const String& label) {
    // The label counts only for a new category. An existing one keeps its own.
    if (PropertyCategory* const category = getCategory(name)) return category;
    return addProperty(new PropertyCategory(name, label))->asCategory();
}

void PropertyModel::clear() {
    if (root()->childCount() == 0) return;
    // This must come before the nodes are cleared, as the properties are reached through them.
    disconnectAll();
    TreeModelBase::clear();
}

Property* PropertyModel::propertyAt(const ModelIndex& index) const {
    const PropertyNode* const node = nodeOf(index);
    return node ? node->value.get() : nullptr;
}

Property* PropertyModel::findProperty(const String& name) const {
    const PropertyNode* const node =
        findNode(root(), [&](const Property& property) { return property.getName() == name; });
    return node ? node->value.get() : nullptr;
}

void PropertyModel::updateStates() {
    const Guard self(this);
    // Nodes are held by pointers, as a slot may fill the model again, or destroy it.
    for (RCPtr<PropertyNode> node(root()->next()); node; node = node->next()) {
        // Held separately from its node, so that it still exists for `updateVisible` if a slot of
        // `updateEnabled` lets go of it.
        const RCPtr<Property> property = node->value;
        property->updateEnabled();
        property->updateVisible();
        // Whether the model is alive is tested first, as `root()` needs it. A node that has left
        // the tree also ends the walk, since its successors no longer belong to the present
        // content.
        if (!self.isAlive() || !node->isInside(root())) return;
    }
}

void PropertyModel::onPropertyChanged(Property* property) {
    // During `notifyValuesChanged` the signal is only passed on. That function updates the states
    // before and after the round itself and notifies the views once. With 100 properties that each
    // report a change, this means two walks over the tree instead of about a hundred.
    if (isTellingOfAll) return propertyChanged.emit(property);
    const Guard self(this);
    updateStates();
    if (self.isAlive()) propertyChanged.emit(property);
    if (self.isAlive()) notifyChanged();
}

void PropertyModel::notifyValuesChanged() {
    // Resets the flag however the block is left, also by an exception. The guarded pointer is null
    // once a slot has destroyed the model, and then nothing is written.
    struct Telling {
        ~Telling() {
            if (model) model->isTellingOfAll = false;
        }
        const GuardedPtr<PropertyModel> model;
    };
    const Guard self(this);
    {
        // Prevents each property from evaluating the conditions of all others.
        isTellingOfAll = true;
        const Telling telling{this};
        updateStates();
        std::vector<RCPtr<Property>> properties;
        // The properties are collected first, as slots may change the tree during the round. If
        // the model is already gone, the list stays empty.
        for (const PropertyNode* node = self.isAlive() ? root()->next() : nullptr; node; node = node->next())
            properties.push_back(node->value);
        // This loop needs only the list, so it can finish even if a slot destroys the model on the
        // way.
        for (const RCPtr<Property>& property : properties) property->notifyValueChanged();
    }
    // Evaluates the conditions again, as they may depend on each other.
    if (self.isAlive()) updateStates();
    if (self.isAlive()) notifyChanged();
}

void PropertyModel::serialize(Archive& archive) const {
    serializeBelow(*root(), archive);
}

void PropertyModel::serializeFlat(Archive& archive) const {
    for (int row = 0; row < root()->childCount(); ++row) {
        const RCPtr<PropertyNode> node(root()->child(row));
        if (node->value->isCategory()) {
            // The children of a category go straight into the current element, so those of several
            // categories lie side by side there.
            serializeBelow(*node, archive);
        } else if (const ArchiveScope element(node->value->getName().toUtf8(), archive); element) {
            serializeValue(*node->value, archive);
        }
    }
}

String PropertyModel::getText(const ModelIndex& index, ValueRole role) const {
    const Property* const property = propertyAt(index);
    if (!property) return {};
    switch (role) {
        case ValueRole::Text:
            if (index.column() == labelColumn) return property->getLabel();
            // An expired property isn't asked for its value, and its cell stays empty.
            return index.column() == valueColumn && !property->isExpired() ? property->getStringValue()
                                                                           : String();
        case ValueRole::Description:
            return property->getDescription();
        case ValueRole::Name:
            return property->getName();
        default:
            return {};
    }
}

std::optional<ColourRgba> PropertyModel::getColour(const ModelIndex& index, ValueRole role) const {
    const Property* const property = propertyAt(index);
    if (!property) return std::nullopt;
    if (role == ValueRole::BackgroundColour && property->isCategory())
        return qwx::toColourRgba(qwx::systemColour(wxSYS_COLOUR_BTNFACE));
    // The columns turn grey for different reasons: the label if the property is disabled, the
    // value if it is inherited or greyed itself.
    const bool isGreyed = index.column() == labelColumn
                              ? !property->isEnabled()
                              : property->isInherited() || property->isValueGreyed();
    if (role == ValueRole::TextColour && isGreyed)
        return qwx::toColourRgba(qwx::systemColour(wxSYS_COLOUR_GRAYTEXT));
    return std::nullopt;
}

int PropertyModel::getFlags(const ModelIndex& index) const {
    const Property* const property = propertyAt(index);
    if (!property) return 0;
    // An expired property counts as default without being asked for its value.
    return ModelFlag::ReadOnlyCell | (property->isEditable() ? ModelFlag::Editable : 0) |
           (property->isExpired() || property->isDefault() ? ModelFlag::Default : 0) |
           (property->isCategory() ? ModelFlag::Category : 0);
}

int PropertyModel::columnCount(const ModelIndex&) const {
    return columns;
}

int PropertyModel::columnSpan(const ModelIndex& index) const {
    Property* const property = propertyAt(index);
    if (!property || !property->asCategory()) return 1;
    // A heading's label covers both columns, so its value cell has a span of 0.
    return index.column() == labelColumn ? columns : 0;
}

bool PropertyModel::mayHaveChildren(const ModelIndex& index) const {
    const Property* const property = propertyAt(index);
    // An index without a property, such as that of the root, may have children too, and
    // `isExpanded` treats it as open.
    return !property || property->isCategory() || hasChildren(index);
}

bool PropertyModel::isExpanded(const ModelIndex& index) const {
    const Property* const property = propertyAt(index);
    return !property || property->isExpanded();
}

void PropertyModel::setExpanded(const ModelIndex& index, bool expanded) {
    if (Property* const property = propertyAt(index)) property->setExpanded(expanded);
}

Property* PropertyModel::editedProperty(const Model* model, const ModelIndex& index) const {
    // The index can come from another model that shows this one, and is then mapped first. Without
    // a model, it is taken as an index of this one.
    return propertyAt(model && model != this ? model->mapToModel(index, this) : index);
}

wxWindow* PropertyModel::createEditor(wxWindow* parent, Model* model, const ModelIndex& index,
                                      const ModelEditorStyle&, ModelEditorHost*) {
    Property* const property = editedProperty(model, index);
    return property ? property->createEditor(this, parent) : nullptr;
}

bool PropertyModel::finishEditor(wxWindow* editor, Model* model, const ModelIndex& index,
                                 const ModelEditorStyle&, ModelEditorHost*) {
    Property* const property = editedProperty(model, index);
    if (property) property->destroyEditor(this, editor);
    // If the property can't be found any more, the editor is left alone, and the caller learns
    // this from the result.
    return property != nullptr;
}

} // namespace quor
