#pragma once

#include <string_view>

#include "framework/base/string.h"

namespace quorcom {
class EcuDefExtension;
}

namespace quorcom::edx {

// These functions read a whole text into an extension. Included files, and conditional blocks that apply, are
// read where they occur. A syntax error only ends the reading of the text that contains it. Only regular
// files are opened. If includes are nested more than 255 times, or if there are more than 4,096, no further
// file is read.

void readExtensionText(EcuDefExtension& extension, std::string_view text, const quor::String& name);
void readExtensionFile(EcuDefExtension& extension, const quor::String& path);

} // namespace quorcom::edx
