#pragma once

namespace qwx {

/// From now on, notices show what the user has to hear of texts that he has left in fields.
void showFieldRemarks();

} // namespace qwx
