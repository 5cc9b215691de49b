#pragma once

#include <string>

namespace quorcom {
class EcuDefExtension;
}

namespace quorcom::edx {

class ValueReader;

/// Reads the value of a key in the outermost object of an extension text. Unknown keys are skipped, also in
/// the records within that object.
void readRootKey(ValueReader& reader, const std::string& key, EcuDefExtension& extension);

} // namespace quorcom::edx
