#pragma once

#include <memory>
#include <vector>

#include "ecu/extension/extension_function.h"
#include "ecu/extension/record_list.h"

namespace quor::parsers {
class Reporter;
}

namespace quorcom::edx {

using FunctionList = std::vector<std::shared_ptr<const Function>>;

constexpr size_t mostTemplateInstances = 4096;

/// Returns the declared functions, followed by instances of templates. A nested function that isn't declared
/// becomes an instance of the template whose id matches its name. In the texts of an instance, "$1" to "$99"
/// are replaced by the text that the wildcards have matched, "$&" by the whole name, and "$$" by a dollar
/// sign.
FunctionList instantiateTemplates(const RecordList<Function>& declared,
                                  const RecordList<FunctionTemplate>& templates,
                                  quor::parsers::Reporter& reporter);

} // namespace quorcom::edx
