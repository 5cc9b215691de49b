#pragma once

#include <string>
#include <vector>

#include "framework/serial/parsers/message.h"

/// The records in extension texts. All their strings are UTF-8.
namespace quorcom::edx {

using Names = std::vector<std::string>;

/// A formula, and its location in the extension text.
struct Expression {
    std::string text;
    quor::parsers::Location location{};
};

/// The names of objects in the definition, by their kinds, and of functions.
struct NamedObjects {
    Names options, channels, tables, maps;
    Names objects; ///< of any of these kinds
    Names functions;
};

struct EnableCondition {
    Expression expr;
    Expression option; ///< the name of an option that has to be on; ignored if there is a formula
    NamedObjects exclude;
};

/// A group of objects with a common purpose, which are switched off together. `functions` are nested in this
/// one.
struct Function : NamedObjects {
    std::string id, name, comment, help;
    EnableCondition enableIf;
    Names inputs, outputs, locals; ///< channels
};

/// A template that creates functions for all names that match its id, see `name_patterns.h`.
struct FunctionTemplate : Function {};

} // namespace quorcom::edx
