#pragma once

#include <vector>

#include "framework/base/string_list.h"
#include "setup/model/setup_item.h"

/// Tells the user what the items that he has just pasted can't do on this display. The notice goes by itself:
/// after a while, once the items are gone, with their setup, and with the next paste.
void showPasteLosses(std::vector<quor::RCPtr<SetupItem>> pasted, const quor::StringList& losses);
