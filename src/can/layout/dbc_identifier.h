#pragma once

#include <set>
#include <string>

#include "framework/base/string.h"

// Names in DBC files are made of ASCII letters, digits and underscores, and begin with no digit.

/// Every other character becomes "_", and one more stands before a first digit. Empty for an empty text.
std::string toDbcIdentifier(const quor::String& text);
/// False for an empty text.
bool isDbcIdentifier(const quor::String& text);
/// The first of "name", "name_2", "name_3" ... that isn't used, which it is from then on. An empty name
/// counts as "Signal".
std::string uniqueDbcIdentifier(const std::string& name, std::set<std::string>& used);
