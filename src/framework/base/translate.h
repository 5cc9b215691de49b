#pragma once

#include <functional>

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

} // namespace quor
