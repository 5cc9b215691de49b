#pragma once

/// The names and the version of the program, in UTF-8.
namespace quor::product {

inline constexpr const char* maker = "QUOR";
inline constexpr const char* name = "Varneth";
/// The title of windows and message boxes.
inline constexpr const char* title = "QUOR Varneth";
/// Identifies the program to the system.
inline constexpr const char* identifier = "QuorVarneth";

/// Three numbers joined by points.
extern const char* const version;
/// The title and the version.
extern const char* const fullTitle;

} // namespace quor::product
