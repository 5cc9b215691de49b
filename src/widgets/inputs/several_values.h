#pragma once

class wxWindow;

namespace qwx {

/// True if a field stands for several different numbers. It must ignore steps then, as a step would make all
/// numbers equal.
bool refusesStep(const wxWindow& field);

} // namespace qwx
