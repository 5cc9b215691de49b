#pragma once

namespace qwx {

/// True while a form updates all its fields after a change elsewhere. A text box then keeps what the user is
/// typing, unless its value has changed. Set it by a `quor::ValueScope`.
inline bool isRefreshingForm = false;

} // namespace qwx
