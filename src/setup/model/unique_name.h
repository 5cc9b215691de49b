#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "framework/base/string.h"

class Setup;

/// The names that are tried to find a free one: first the base name, then prefix and suffix with the numbers
/// 1, 2, 3 ... between them.
struct NamePattern {
    quor::String prefix;
    quor::String suffix{};
    quor::String baseName{}; ///< left out if empty
};

/// Returns the first name of a pattern that isn't taken.
quor::String makeUniqueName(const NamePattern& pattern,
                            const std::function<bool(const quor::String&)>& isTaken);
/// Returns the first name of a pattern that no item of this TID has anywhere in the setup. 0 stands for all
/// TIDs. Skips numbered names that references already look for.
quor::String makeUniqueName(const Setup& setup, uint16_t tid, const NamePattern& pattern);

/// Returns the name as an item stores it. Long names are cut off.
std::string storedName(const quor::String& name);
/// True if any item of this TID has the name.
bool isNameTaken(const Setup& setup, uint16_t tid, const quor::String& name);
/// True if a reference looks for this name. If the reference's target was removed, the reference would lead
/// to a new item with this name. So the program doesn't make up such names.
bool isNameAwaited(const Setup& setup, const quor::String& name);
