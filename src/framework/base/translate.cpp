#include "framework/base/translate.h"

namespace quor {

String translate(const String& text) {
    return text;
}

} // namespace quor
