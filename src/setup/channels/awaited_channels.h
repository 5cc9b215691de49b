#pragma once

#include "framework/base/string.h"

class Setup;

/// True if a reference looks for a channel with this name, or for one of its companions.
bool isChannelAwaited(const Setup& setup, const quor::String& name);
