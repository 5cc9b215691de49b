#pragma once

#include <cstdint>

#include "framework/base/rc_object.h"
#include "framework/base/string.h"

class Setup;
class SetupItem;

/// Null when there is no such page.
quor::RCPtr<SetupItem> getPageItem(const Setup& setup, uint16_t page);

/// What a page is for, such as "Splash Screen"; empty for an ordinary one.
quor::String pageTypeName(const Setup& setup, uint16_t page);

/// "3: Race" for a page's item with a name, else what the page is for. Empty for an ordinary page without a
/// name.
quor::String pageTitle(const SetupItem& page);
/// The same, with "Screen 3" for an ordinary page without a name.
quor::String pageDisplayName(const SetupItem& page);

/// What the user wrote about the setup.
quor::String getNotes(const Setup& setup);
void setNotes(Setup& setup, const quor::String& notes);
