#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "framework/base/string.h"

/// A type of display that has setup files of its own.
struct DisplayTypeTableEntry {
    uint16_t id;
    std::string_view name;
    std::string_view extension;          ///< without the point, and without what all setup files end in
    std::string_view alternateExtension; ///< usually empty
};

/// All of them, in the order in which users see them. A type may stand here twice, under two names.
std::span<const DisplayTypeTableEntry> displayTypeTable();

// The first that fits, or null.

const DisplayTypeTableEntry* findDisplayTypeById(uint16_t id);
/// Neither case nor white space around the name counts.
const DisplayTypeTableEntry* findDisplayTypeByName(const quor::String& name);
/// Case doesn't count.
const DisplayTypeTableEntry* findDisplayTypeByExtension(const quor::String& extension);

/// Whether its setups are "hvx" files. Those of all others are "qvn" files.
bool isHvxDisplayType(uint16_t id);
/// What the names of a type's setup files end in, without the point before it: "jw24.qvn".
quor::String setupExtension(uint16_t id);
/// The same for packages of setups: "jw24.qvnp".
quor::String packageExtension(uint16_t id);
/// The type of display that a setup file is for by its name; DISPLAY_UNKNOWN when the name doesn't tell.
uint16_t displayTypeOfFile(const quor::String& path);

/// The types that new setups can be made for, in the order in which they are offered.
std::span<const uint16_t> selectableDisplayTypes();
