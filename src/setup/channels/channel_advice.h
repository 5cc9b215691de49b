#pragma once

#include "setup/channels/channel.h"

// What to tell whoever uses a channel for something that it isn't made for.

/// Whether it measures what is hardly ever 0, such as a temperature: what it switches is always on.
bool isAlwaysOn(const Channel& channel);
/// The format in which a new gauge shows it: "#", or one for times.
const char* usualFormat(const quor::RCPtr<SetupItem>& channel);
