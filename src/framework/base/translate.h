#pragma once

#include <functional>
#include <optional>

#include "framework/base/string.h"

namespace quor {

/// Returns a text in the user's language. Every text for users must pass through this function before its
/// placeholders are filled. Thread-safe.
String translate(String text);

/// Returns a text in the user's language.
using TranslationHook = std::function<String(const String& text)>;

/// Makes all texts pass through the hook, one at a time. The hook may itself call `translate`. An empty
/// function removes it.
void setTranslationHook(TranslationHook hook);

/// A text that is stored in English, and translated whenever it is read.
class TranslatedText {
  public:
    TranslatedText() = default;
    TranslatedText(const char* english) : original(english) {}
    /// The number replaces the text's only placeholder.
    TranslatedText(const char* english, int number) : original(english), number(number) {}

    operator String() const { return text(); }
    String text() const;
    String english() const { return fill(original); }
    bool isEmpty() const { return original.empty(); }

  private:
    String fill(const String& format) const;

    String original;
    std::optional<int> number;
};

} // namespace quor
