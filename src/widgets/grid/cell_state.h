#pragma once

#include "framework/base/flags.h"

namespace qwx {

/// What a cell shows beside its content.
enum class CellState {
    Expanded = 0x01,
    Current = 0x02,
    CheckBox = 0x04,
    Checked = 0x08, ///< wins over `Undetermined`
    Undetermined = 0x10,
    Disabled = 0x20,
    Selected = 0x40,
    Hot = 0x80 ///< under the mouse
};
using CellStates = quor::Flags<CellState>;
constexpr CellStates operator|(CellState left, CellState right) {
    return CellStates(left) | right;
}

} // namespace qwx
