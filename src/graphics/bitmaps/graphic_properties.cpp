/*
 * Connects properties that hold a graphic or a graphic source to text, archives and the one-line
 * picker. Text is looked up in a list of the setup, and an unknown name ends as the null source
 * instead of an error. The setup is held weakly and locked for each use, so a property doesn't
 * keep it alive.
 */
#include "graphics/bitmaps/graphic_properties.h"

#include "graphics/bitmaps/graphic_input_model.h"
#include "graphics/bitmaps/graphic_picker.h"
#include "setup/model/setup.h"
#include "widgets/properties/editor_binding.h"

using quor::GuardedPtr;
using quor::String;

namespace {

// Returns null if the setup is gone. The lock ends on return, so the pointer is valid only while
// something else holds the setup.
template <class Model>
GraphicSourceModel* sourceListOf(const std::weak_ptr<Setup>& setup) {
    const std::shared_ptr<Setup> open = setup.lock();
    return open ? open->findPart<Model>().get() : nullptr;
}

// Tries the name first and searches the texts of the list only if that fails, so a match by name
// wins. Without a list, a text or a match, the result is the null source.
GuardedPtr<GraphicSource> sourceOfText(const GraphicSourceModel* list, const String& text) {
    if (!list || text.empty()) return nullGraphicSource();
    quor::ModelIndex index = list->findByName(text);
    if (!index.isValid()) index = list->find(text, quor::ValueRole::Text, true);
    return index.isValid() ? list->sourceAt(index.row()) : nullGraphicSource();
}

} // namespace

GraphicPropertyPolicy::GraphicPropertyPolicy(Setup& setup) : setup(setup.weak_from_this()) {}

// The optional always holds a value, as an unknown name is read as no graphic and not refused.
std::optional<GuardedPtr<Graphic>> GraphicPropertyPolicy::fromText(const String& name) const {
    return sourceOfText(sourceListOf<GraphicModel>(setup), name)->graphicAt(0);
}

void GraphicPropertyPolicy::serialize(quor::TypedProperty<Value>& property, quor::Archive& archive) const {
    const Value graphic = property.getValue();
    serializeText(property, archive, graphic ? graphic->filePath().path() : String());
}

wxWindow* GraphicPropertyPolicy::createEditor(quor::TypedProperty<Value>& property,
                                              const quor::PropertyEditorContext& context, long style) const {
    auto* const picker = quor::takeEditor<GraphicPicker>(context, style);
    // Has to come before the binding, because attaching resets the shown source and would wipe a
    // value the binding had put there.
    picker->attach(setup.lock());
    quor::bindEditor(
        property, picker, picker->changed, [&property, picker] { picker->setGraphic(property.getValue()); },
        [&property](const GuardedPtr<GraphicSource>& source) { property.assignValue(source->graphicAt(0)); });
    return picker;
}

GraphicSourcePropertyPolicy::GraphicSourcePropertyPolicy(Setup& setup) : setup(setup.weak_from_this()) {}

std::optional<GuardedPtr<GraphicSource>> GraphicSourcePropertyPolicy::fromText(const String& name) const {
    return sourceOfText(sourceListOf<GraphicInputModel>(setup), name);
}

void GraphicSourcePropertyPolicy::serialize(quor::TypedProperty<Value>& property,
                                            quor::Archive& archive) const {
    const Value source = property.getValue();
    // Stores the display name and not the short name that toText returns.
    serializeText(property, archive, source ? source->displayName() : String());
}

wxWindow* GraphicSourcePropertyPolicy::createEditor(quor::TypedProperty<Value>& property,
                                                    const quor::PropertyEditorContext& context,
                                                    long style) const {
    auto* const picker = quor::takeEditor<GraphicPicker>(context, style);
    // Offers the input list instead of the setup's plain graphics. If the setup is gone, both
    // arguments are empty and the picker stays disabled.
    picker->attach(setup.lock(), sourceListOf<GraphicInputModel>(setup));
    quor::bindEditor(
        property, picker, picker->changed, [&property, picker] { picker->setSource(property.getValue()); },
        [&property](const Value& source) { property.assignValue(source); });
    return picker;
}

// The header declares these instantiations as extern, so other units link to the code generated
// here. They follow the definitions above, which the templates need.
template class quor::Property2<GraphicPropertyPolicy::Value, GraphicPropertyPolicy>;
template class quor::Property2<GraphicSourcePropertyPolicy::Value, GraphicSourcePropertyPolicy>;
