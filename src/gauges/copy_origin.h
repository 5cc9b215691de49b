#pragma once

#include "setup/store/setup_item_adaptor.h"

class Setup;

// What is copied finds its channels by their names. In the setup that it comes from, they may have been
// edited since, and that is nobody's surprise.

/// Tells in copied data from which open setup it is.
void labelOrigin(Setup& setup, SetupItemAdaptor copies);
bool isFromSetup(const SetupItemAdaptor& copies, const Setup& setup);
