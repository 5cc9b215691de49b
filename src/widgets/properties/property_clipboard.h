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

/// True if the property can be copied.
bool isCopied(const quor::Property& property);
/// Returns the text by which properties are copied between forms with the same id.
quor::String copiedProperties(const quor::String& id, std::span<quor::Property* const> properties);

/// Returns the labels of the properties that can be pasted from the text.
std::vector<quor::String> pastableProperties(const quor::String& text, const quor::String& id,
                                             const quor::PropertyModel& model);
/// Sets the model's properties that are in the text. After each property, `wasSet` can update the model, as
/// the new value may add more properties.
void pasteProperties(
    const quor::String& text, const quor::String& id, quor::PropertyModel& model,
    const std::function<void()>& wasSet = [] {});

} // namespace qwx
