#pragma once

#include "framework/base/string.h"

namespace qwx {

/// Which name a user means who types a part of it, in any case: the whole name before all others, then those
/// that begin with the text, those that end with it, and those that have it in their middle. 0 is none of
/// them.
int nameFit(const quor::String& name, const quor::String& typed);

} // namespace qwx
