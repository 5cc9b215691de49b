#pragma once

#include "framework/base/string.h"

class ConfigureTab;
struct Shell;

/// Shows the page "CAN Receive", and opens its import for a DBC file. Nothing happens without a setup.
void importCanDbc(ConfigureTab& pages, const quor::String& path);

/// The opener of DBC files.
void addCanDatabases(Shell& shell);
