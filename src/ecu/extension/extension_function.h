#pragma once

#include <string>
#include <vector>

#include "framework/serial/parsers/message.h"

/// The records of extension texts. Their texts are UTF-8.
namespace quorcom::edx {

using Names = std::vector<std::string>;

/// A text for the formula language, with the place where it stands.
struct Expression {
    std::string text;
    quor::parsers::Location location{};
};

/// Objects of the definition by their kinds, and functions.
struct NamedObjects {
    Names options, channels, tables, maps;
    Names objects; ///< of any of these kinds
    Names functions;
};

struct EnableCondition {
    Expression expr;
    Expression option; ///< counts without a formula: the name of an option that has to be on
    NamedObjects exclude;
};

/// Objects that serve one purpose, and are switched off together. Its `functions` are nested in it.
struct Function : NamedObjects {
    std::string id, name, comment, help;
    EnableCondition enableIf;
    Names inputs, outputs, locals; ///< channels
};

/// Makes functions for the names that its id matches: see `name_patterns.h`.
struct FunctionTemplate : Function {};

} // namespace quorcom::edx
