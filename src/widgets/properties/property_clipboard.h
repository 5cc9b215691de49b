#pragma once

#include <functional>
#include <span>
#include <vector>

#include "framework/base/string.h"

namespace quor {
class Property;
class PropertyModel;
} // namespace quor

namespace qwx {

/// True if the property can be copied. Those without a label can't: they are tables below their heading.
bool isCopied(const quor::Property& property);
/// Returns the text by which properties are copied between forms with the same id. It is an XML document with
/// their names, labels and values.
quor::String copiedProperties(const quor::String& id, std::span<quor::Property* const> properties);

/// Returns the labels of the properties in a text from `copiedProperties`. Returns none for any other text,
/// and for a text from forms with another id. The text of a copied font is accepted if the model has a font.
std::vector<quor::String> pastableProperties(const quor::String& text, const quor::String& id,
                                             const quor::PropertyModel& model);
/// Sets the model's properties that are in the text. If a value is refused, the error is reported. Calls
/// `wasSet` after each property, so that the model can be updated: the new value may add properties that
/// follow in the text.
void pasteProperties(
    const quor::String& text, const quor::String& id, quor::PropertyModel& model,
    const std::function<void()>& wasSet = [] {});

} // namespace qwx
