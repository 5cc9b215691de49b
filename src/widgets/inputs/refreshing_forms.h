#pragma once

namespace qwx {

/// True while a form shows all of its values anew, because something has changed somewhere. A text box then
/// keeps what the user is typing into it, unless its value is another one now. Set it by a
/// `quor::ValueScope`.
inline bool isRefreshingForm = false;

} // namespace qwx
