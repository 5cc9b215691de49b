#pragma once

#include <string>
#include <string_view>

#include "store/velmora5.h"

namespace quor {
class Stream;
}

// Items as XML, for the clipboard, sensor libraries and exported setups. Each item is an element named after
// its TID, and its values are attributes. Values that can't be written as text are in Base64.

namespace Velmora5 {

/// Returns the XML of an item and all items below it.
std::string storeItemToXml(ItemHandle item);

/// Appends the items of an XML text to a target. Throws quor::Exception if the text isn't valid. The target
/// may then have some of the items.
void readItemXml(ItemHandle target, std::string_view utf8);
/// Reads the rest of a stream in the same way.
void importXml(ItemHandle target, quor::Stream& stream);

} // namespace Velmora5
