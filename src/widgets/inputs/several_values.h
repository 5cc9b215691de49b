#pragma once

class wxWindow;

namespace qwx {

/// Whether a field of a number stands for several values that differ. A step from there would make all of
/// them the same, and is left out.
bool refusesStep(const wxWindow& field);

} // namespace qwx
