#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "framework/base/string.h"

class Setup;

/// The names to try until one is free: first the base name, then the prefix, a number and the suffix.
struct NamePattern {
    quor::String prefix;
    quor::String suffix{};
    quor::String baseName{}; ///< left out if empty
};

/// Returns the first name of a pattern that isn't taken.
quor::String makeUniqueName(const NamePattern& pattern,
                            const std::function<bool(const quor::String&)>& isTaken);
/// Returns the first name of a pattern that no item of this TID has. 0 stands for all TIDs.
quor::String makeUniqueName(const Setup& setup, uint16_t tid, const NamePattern& pattern);

/// Returns the name as an item stores it. Long names are cut off.
std::string storedName(const quor::String& name);
/// True if any item of this TID has the name.
bool isNameTaken(const Setup& setup, uint16_t tid, const quor::String& name);
/// True if a reference looks for this name. A new item with this name could become its target by mistake.
bool isNameAwaited(const Setup& setup, const quor::String& name);
