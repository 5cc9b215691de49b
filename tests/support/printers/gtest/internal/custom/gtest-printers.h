#pragma once

// GoogleTest includes a file of this name for a project's own printers, so that all tests know them. Without
// them, it would take a text for a container, and print the numbers of its characters.

#include <iosfwd>

class wxString;
void PrintTo(const wxString& text, std::ostream* stream);

namespace quor {
class String;
void PrintTo(const String& text, std::ostream* stream);
} // namespace quor
