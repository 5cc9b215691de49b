#pragma once

namespace qwx {

/// From now on all windows have room for their texts, whatever size the desktop gives these.
void followTextSize();

} // namespace qwx
