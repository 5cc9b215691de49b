#pragma once

#include <string>

namespace quorcom {
class EcuDefExtension;
}

namespace quorcom::edx {

class ValueReader;

/// Reads the value of a key in the outermost object of an extension text. Unknown keys are skipped.
void readRootKey(ValueReader& reader, const std::string& key, EcuDefExtension& extension);

} // namespace quorcom::edx
