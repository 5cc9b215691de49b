#pragma once

#include <set>
#include <string>

#include "framework/base/string.h"

// Names in DBC files consist of ASCII letters, digits and underscores, and don't begin with a digit.

/// Turns a text into a name for DBC files. Characters that aren't allowed become "_", and a "_" is added
/// before a first digit. Empty for an empty text.
std::string toDbcIdentifier(const quor::String& text);
/// True if a text can be a name in DBC files. False for an empty text.
bool isDbcIdentifier(const quor::String& text);
/// Returns the first of "name", "name_2", "name_3" ... that isn't in `used`, and adds it there. An empty name
/// counts as "Signal".
std::string uniqueDbcIdentifier(const std::string& name, std::set<std::string>& used);
