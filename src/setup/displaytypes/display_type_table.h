#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "framework/base/string.h"

/// A type of display that has setup files of its own.
struct DisplayTypeTableEntry {
    uint16_t id;
    std::string_view name;
    std::string_view extension;          ///< such as "jw24" for files like "monza.jw24.qvn"
    std::string_view alternateExtension; ///< usually empty
};

/// Returns all types in the order in which they are shown to users. A type may be listed twice, with two
/// names.
std::span<const DisplayTypeTableEntry> displayTypeTable();

// These functions return the first matching entry, or null.

const DisplayTypeTableEntry* findDisplayTypeById(uint16_t id);
/// Ignores the case, and white space around the name.
const DisplayTypeTableEntry* findDisplayTypeByName(const quor::String& name);
/// Ignores the case.
const DisplayTypeTableEntry* findDisplayTypeByExtension(const quor::String& extension);

/// True if setups of this type are "hvx" files. All other types have "qvn" files.
bool isHvxDisplayType(uint16_t id);
/// Returns the extension of a type's setup files without the first dot, such as "jw24.qvn".
quor::String setupExtension(uint16_t id);
/// Returns the extension of a type's locked setups, such as "jw24.qvnp".
quor::String packageExtension(uint16_t id);
/// Returns the type of display for a setup file's extension, or DISPLAY_UNKNOWN.
uint16_t displayTypeOfFile(const quor::String& path);

/// Returns the types that new setups can be made for, in the order in which they are offered.
std::span<const uint16_t> selectableDisplayTypes();
