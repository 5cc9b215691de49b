#pragma once

#include <functional>

#include "setup/model/setup_item.h"

// Display Units only name a channel that has no units: they convert neither its value nor what is compared
// with that.

/// Whether a value, as somebody reads it, has no other units.
bool isOnlyNamed(quor::RCPtr<SetupItem> value);
/// For a channel without units that gets other Display Units: the limits of logic channels take these, too.
void renameLimits(SetupItem& channel);

/// Readers of the number behind a text, if that is what a reference is for, and takes the value as it comes.
void forEachBehindText(const SetupItem& reference,
                       const std::function<void(const quor::RCPtr<SetupItem>& behind)>& visit);
