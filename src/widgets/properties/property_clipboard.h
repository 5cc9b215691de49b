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

/// Whether a property can be copied at all. One without a label is a table below its heading.
bool isCopied(const quor::Property& property);
/// The text that takes properties from one form to another one with the same id: an XML document with their
/// names, labels and values.
quor::String copiedProperties(const quor::String& id, std::span<quor::Property* const> properties);

/// The labels of what such a text holds. Nothing for a text of anything else, or of forms with another id.
/// The text of a copied font fits wherever the model has one.
std::vector<quor::String> pastableProperties(const quor::String& text, const quor::String& id,
                                             const quor::PropertyModel& model);
/// Sets those of them that the model has. A value that it refuses is reported. Calls back after each one,
/// which may bring in others that come next.
void pasteProperties(
    const quor::String& text, const quor::String& id, quor::PropertyModel& model,
    const std::function<void()>& wasSet = [] {});

} // namespace qwx
