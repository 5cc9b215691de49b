#pragma once

#include <cstdint>

#include <wx/gdicmn.h>

#include "setup/store/setup_item_adaptor.h"

/// New pages show their number in the lower right corner. It follows the page to another number as long as
/// nobody has edited it.
void renumberText(const SetupItemAdaptor& page, wxSize screen, uint16_t before, uint16_t after);
