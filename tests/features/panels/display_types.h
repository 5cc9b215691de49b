#pragma once

#include <vector>

#include "setup/displaytypes/display_type_table.h"
#include "setup/store/ids.h"

/// Returns the displays for new setups, and some older ones, such as the one with a night mode and PDUs.
inline std::vector<uint16_t> testedDisplayTypes() {
    std::vector<uint16_t> types(selectableDisplayTypes().begin(), selectableDisplayTypes().end());
    for (const uint16_t older : {DISPLAY_KLX_JW7, DISPLAY_JW24, DISPLAY_JW25, DISPLAY_JW35})
        types.push_back(older);
    return types;
}
