#include "framework/base/characters.h"

#include <glib.h>

namespace quor {

bool isAlpha(char32_t character) {
    return g_unichar_isalpha(character);
}

bool isPunct(char32_t character) {
    return g_unichar_ispunct(character);
}

bool isPrint(char32_t character) {
    return g_unichar_isprint(character);
}

} // namespace quor
