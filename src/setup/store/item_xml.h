#pragma once

#include <string>
#include <string_view>

#include "store/velmora5.h"

namespace quor {
class Stream;
}

// Items as XML, for the clipboard, sensor libraries and exported setups. Each item is an element named after
// its TID; a store's root is named "velmora". Values are attributes. Data, and all values that can't be
// written as text, are in Base64.

namespace Velmora5 {

/// Returns the XML of an item and all items below it. `readItemXml` restores every value exactly.
std::string storeItemToXml(ItemHandle item);

/// Appends the items of an XML text to a target. The contents of a root element go into the target itself.
/// Throws quor::Exception if the text isn't valid, and leaves the items read so far in the target. So read
/// into a separate session first if the target is an open setup.
void readItemXml(ItemHandle target, std::string_view utf8);
/// Reads the rest of a stream in the same way, in the encoding that its XML declares.
void importXml(ItemHandle target, quor::Stream& stream);

} // namespace Velmora5
