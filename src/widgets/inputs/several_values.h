#pragma once

class wxWindow;

namespace qwx {

/// Whether a field of a number stands for several values that differ. A step from there would make all of
/// them the same: it is left out, and the user is told to type one.
bool refusesStep(const wxWindow& field);

} // namespace qwx
