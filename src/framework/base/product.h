#pragma once

/// The names and the version of the program, in UTF-8. They stand here alone.
namespace quor::product {

inline constexpr const char* maker = "QUOR";
inline constexpr const char* name = "Varneth";
/// What windows and message boxes are titled.
inline constexpr const char* title = "QUOR Varneth";
/// What identifies the program to the system.
inline constexpr const char* identifier = "QuorVarneth";

/// Three numbers joined by points.
extern const char* const version;
/// The title and the version.
extern const char* const fullTitle;

} // namespace quor::product
