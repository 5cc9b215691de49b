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

/// The declared functions, and behind them an instance for each name that a function nests, that none has,
/// and that a template's id matches. In an instance's texts and names, "$1" to "$99" become what the
/// wildcards took, "$&" the whole name, and "$$" a dollar sign. When instances get too many or too large, the
/// reporter is told, and the rest is left out.
FunctionList instantiateTemplates(const RecordList<Function>& declared,
                                  const RecordList<FunctionTemplate>& templates,
                                  quor::parsers::Reporter& reporter);

} // namespace quorcom::edx
