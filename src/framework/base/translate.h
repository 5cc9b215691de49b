#pragma once

#include <functional>
#include <optional>

#include "framework/base/string.h"

namespace quor {

/// Every text that a user may read passes through here before its placeholders are filled. Without a hook it
/// comes back as it is. Any thread may call.
String translate(String text);

/// Gives a text in the user's language.
using TranslationHook = std::function<String(const String& text)>;

/// From now on all texts pass through the hook, one at a time; it may translate other texts itself. An empty
/// hook ends that.
void setTranslationHook(TranslationHook hook);

/// A text of a table that is made once: kept in English, and in the user's language whenever it is read.
class TranslatedText {
  public:
    TranslatedText() = default;
    TranslatedText(const char* english) : original(english) {}
    /// With a number for the text's one placeholder.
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
