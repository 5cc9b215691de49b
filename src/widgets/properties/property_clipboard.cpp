/*
 * Turns properties into a text for the clipboard and back. The XML has a root element `properties`
 * with the form's id, and in it an element `p` for each property, with its name as `id`, its label
 * as `name` and whatever `serialize` adds. Pasting compares the form's id, then finds each
 * property in the model by its name. A text that starts with the font mark takes another way and
 * sets a single font property.
 */
#include "widgets/properties/property_clipboard.h"

#include "framework/base/translate.h"
#include "framework/serial/xml/archive_xml.h"
#include "widgets/properties/editor_binding.h"
#include "widgets/properties/property_model.h"
#include "widgets/properties/typed_property.h"

namespace qwx {

using quor::ArchiveMode;
using quor::Property;
using quor::PropertyModel;
using quor::String;

namespace {

const wchar_t* const fontMark = L"GaugeFont"; // the beginning of a copied font
const char* const fontProperties[] = {"gauge/font", "screen/defaultFont"};

/// Calls `visit` with the archive at each property in the text. Ignores any other text.
template <class Visit>
void visitCopied(const String& text, const String& formId, Visit visit) {
    // The clipboard may hold text of any kind, so other text is dropped before parsing.
    if (!text.StartsWith(L"<?xml")) return;
    quor::ArchiveXml document(ArchiveMode::Load);
    try {
        document.fromString(text);
    } catch (const quor::Exception&) {
        // A broken document counts as other text: nothing is visited.
        return;
    }
    const quor::ArchiveScope properties("properties", document);
    String id;
    if (!properties || !document.serializeAttribute("id", id) || id != formId) return;
    for (quor::ArchiveSection property("p", document); property.next();) visit(document);
}

String readAttribute(quor::Archive& archive, const char* name) {
    String value;
    archive.serializeAttribute(name, value);
    return value;
}

void writeAttribute(quor::Archive& archive, const char* name, String value) {
    archive.serializeAttribute(name, value);
}

void load(Property* property, quor::Archive& archive) {
    // Null stands for a property that the text names but the model lacks; it is skipped.
    if (property) quor::writeEntered([&] { property->serialize(archive); });
}

void pasteFont(const String& text, const PropertyModel& model) {
    // The first name that the model knows takes the font, so the order of `fontProperties`
    // decides.
    for (const char* const name : fontProperties) {
        if (Property* const font = model.findProperty(name)) {
            quor::writeEntered([&] {
                quor::ArchiveXml document(ArchiveMode::Load);
                document.fromString(text);
                font->serialize(document);
            });
            return;
        }
    }
}

} // namespace

bool isCopied(const Property& property) {
    return !property.getName().empty() && !property.getLabel().empty() && property.shouldStore();
}

String copiedProperties(const String& id, std::span<Property* const> properties) {
    quor::ArchiveXml document(ArchiveMode::Store);
    {
        // The block ends the root's scope before the document becomes a text.
        const quor::ArchiveScope root("properties", document);
        writeAttribute(document, "id", id);
        for (Property* const property : properties) {
            const quor::ArchiveScope element("p", document);
            writeAttribute(document, "id", property->getName());
            writeAttribute(document, "name", property->getLabel());
            property->serialize(document);
        }
    }
    return document.toString();
}

std::vector<String> pastableProperties(const String& text, const String& id, const PropertyModel& model) {
    std::vector<String> labels;
    if (text.StartsWith(fontMark)) {
        for (const char* const name : fontProperties)
            if (model.findProperty(name)) labels.push_back(quor::translate("Font"));
    }
    visitCopied(text, id, [&](quor::Archive& archive) { labels.push_back(readAttribute(archive, "name")); });
    return labels;
}

void pasteProperties(const String& text, const String& id, PropertyModel& model,
                     const std::function<void()>& wasSet) {
    String font;
    if (text.StartsWith(fontMark, &font)) return pasteFont(font, model);
    visitCopied(text, id, [&](quor::Archive& archive) {
        // Looked up one at a time, not beforehand: if the first value adds a property that the
        // second element names, `wasSet` can update the model in between, and the second lookup
        // finds it.
        load(model.findProperty(readAttribute(archive, "id")), archive);
        wasSet();
    });
}

} // namespace qwx
