#include "framework/base/translate.h"

#include <mutex>

namespace quor {

namespace {

struct Translation {
    std::recursive_mutex mutex;
    TranslationHook hook;
};

// The hook is never destroyed, since errors are reported until the very end of the program.
Translation& translation() {
    static Translation& instance = *new Translation;
    return instance;
}

} // namespace

String translate(String text) {
    Translation& current = translation();
    const std::lock_guard lock(current.mutex);
    return current.hook ? current.hook(text) : std::move(text);
}

void setTranslationHook(TranslationHook hook) {
    Translation& current = translation();
    const std::lock_guard lock(current.mutex);
    current.hook = std::move(hook);
}

String TranslatedText::text() const {
    return isEmpty() ? String() : fill(translate(original));
}

String TranslatedText::fill(const String& format) const {
    return number ? format.arg(*number).text() : format;
}

} // namespace quor
