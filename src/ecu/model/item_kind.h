#pragma once

namespace quorcom {

/// The kinds of items in a definition.
enum class ItemKind {
    Register = 0,
    LogBuffer = 1,
    Option = 7,
    Parameter = 8,
    Table = 9,
    Map = 10,
    String = 11,
    UserScalar = 13,
    Enumeration = 14,
    ParameterTable = 15,
    Profile = 16,
    LogMap = 17,
    Category = 18,
    LogMapTarget = 19,
    Other = 23, ///< regions, the data stream and the security characters
};

} // namespace quorcom
