#pragma once

#include <string>
#include <string_view>

#include "store/velmora5.h"

namespace quor {
class Stream;
}

// Items as XML, as they are copied and pasted and as sensor libraries are kept: an element for each item,
// named after its TID ("velmora" for a store's root), with its values as attributes, and its data and all
// that is no text in Base64.

namespace Velmora5 {

/// The XML of an item with all below it. Whatever a value holds, `readItemXml` gives it back.
std::string storeItemToXml(ItemHandle item);

/// Appends the items of an XML text to a target; what stands in a root goes into the target itself. Throws
/// quor::Exception for a text that isn't such XML, and then leaves in the target what was read before: to
/// keep an open setup whole, read into a session of its own first.
void readItemXml(ItemHandle target, std::string_view utf8);
/// The same with the rest of a stream, in any encoding that it declares.
void importXml(ItemHandle target, quor::Stream& stream);

} // namespace Velmora5
