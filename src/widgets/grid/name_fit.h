#pragma once

#include "framework/base/string.h"

namespace qwx {

/// Returns how well a name fits a typed text, ignoring case. 0 if the name doesn't contain the text.
int nameFit(const quor::String& name, const quor::String& typed);

} // namespace qwx
