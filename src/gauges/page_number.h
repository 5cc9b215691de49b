#pragma once

#include <cstdint>

#include <wx/gdicmn.h>

#include "setup/store/setup_item_adaptor.h"

// New pages show their number in the lower right corner.

/// Whether the gauge is the number of this page, and nobody has edited it.
bool isPageNumber(const SetupItemAdaptor& gauge, wxSize screen, uint16_t number);
/// Lets it follow the page to another number. The page's only gauge may stand anywhere.
void renumberText(const SetupItemAdaptor& page, wxSize screen, uint16_t before, uint16_t after);
