#pragma once

#include <string>

namespace quorcom {
class EcuDefExtension;
}

namespace quorcom::edx {

class ValueReader;

/// Reads the value of a key of a text's outermost object into the extension. Unknown keys are skipped, here
/// and in all records.
void readRootKey(ValueReader& reader, const std::string& key, EcuDefExtension& extension);

} // namespace quorcom::edx
