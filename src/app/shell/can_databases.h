#pragma once

#include "framework/base/string.h"

class ConfigureTab;
struct Shell;

/// Shows the page "CAN Receive", and opens its import for a DBC file. Does nothing if no setup is open.
void importCanDbc(ConfigureTab& pages, const quor::String& path);

/// Adds the opener of DBC files.
void addCanDatabases(Shell& shell);
