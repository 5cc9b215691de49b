#pragma once

#include <string_view>

#include "framework/base/string.h"

namespace quorcom {
class EcuDefExtension;
}

namespace quorcom::edx {

// These functions read a whole text into an extension, with the files that it includes. A syntax error only
// ends the reading of the text that contains it.

void readExtensionText(EcuDefExtension& extension, std::string_view text, const quor::String& name);
void readExtensionFile(EcuDefExtension& extension, const quor::String& path);

} // namespace quorcom::edx
