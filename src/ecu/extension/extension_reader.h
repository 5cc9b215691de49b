#pragma once

#include <string_view>

#include "framework/base/string.h"

namespace quorcom {
class EcuDefExtension;
}

namespace quorcom::edx {

// Both read one whole text into an extension, with the files that it includes and those of its conditional
// blocks that apply, each at its place. An error in the form of a text ends that text, but not one that
// includes it. Only regular files are opened; once includes go deeper than 255 or are more than 4,096, no
// further one is read.

void readExtensionText(EcuDefExtension& extension, std::string_view text, const quor::String& name);
void readExtensionFile(EcuDefExtension& extension, const quor::String& path);

} // namespace quorcom::edx
