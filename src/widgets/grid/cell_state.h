#pragma once

#include "framework/base/flags.h"

namespace qwx {

/// The states that change how a cell looks.
enum class CellState {
    Expanded = 0x01,
    Current = 0x02,
    CheckBox = 0x04,
    Checked = 0x08, ///< overrides `Undetermined`
    Undetermined = 0x10,
    Disabled = 0x20,
    Selected = 0x40,
    Hot = 0x80 ///< the mouse is over the cell
};
using CellStates = quor::Flags<CellState>;
constexpr CellStates operator|(CellState left, CellState right) {
    return CellStates(left) | right;
}

} // namespace qwx
