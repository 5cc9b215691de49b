#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "framework/base/string.h"

class Setup;

/// The names among which a free one is found: the base name, then the numbers 1, 2, 3 ... between prefix and
/// suffix.
struct NamePattern {
    quor::String prefix;
    quor::String suffix{};
    quor::String baseName{}; ///< may be empty
};

/// The first name of a pattern that isn't taken.
quor::String makeUniqueName(const NamePattern& pattern,
                            const std::function<bool(const quor::String&)>& isTaken);
/// The first name of a pattern that no item of the TID has, wherever it stands. 0 stands for all TIDs.
/// Numbered names that are awaited are passed over.
quor::String makeUniqueName(const Setup& setup, uint16_t tid, const NamePattern& pattern);

/// What an item keeps of a name: the end of a long one is cut off.
std::string storedName(const quor::String& name);
/// Whether any item of the TID has the name.
bool isNameTaken(const Setup& setup, uint16_t tid, const quor::String& name);
/// Whether something refers to the name. When no item has it, a new one would get the users of another that
/// is gone: the program gives such a name to nothing that the user hasn't named so.
bool isNameAwaited(const Setup& setup, const quor::String& name);
