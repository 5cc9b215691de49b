/*
 * Prints both string types as quoted, escaped UTF-8, by handing GoogleTest a std::string.
 */
#include <gtest/gtest.h>

#include "framework/base/string.h"

void PrintTo(const wxString& text, std::ostream* stream) {
    *stream << testing::PrintToString(text.utf8_string());
}

void quor::PrintTo(const String& text, std::ostream* stream) {
    ::PrintTo(text, stream);
}
