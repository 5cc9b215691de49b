#pragma once

#include "framework/base/string.h"

namespace qwx {

/// Returns how well a name fits a typed text, ignoring case. A name that equals the text fits best. Next come
/// names that begin with it, then those that end with it, then those that contain it. 0 if the name doesn't
/// contain the text.
int nameFit(const quor::String& name, const quor::String& typed);

} // namespace qwx
