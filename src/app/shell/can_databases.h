#pragma once

#include "framework/base/string.h"

class ConfigureTab;
struct Shell;

/// Shows "CAN Receive", and opens the import dialog for a DBC file. Does nothing if no setup is open.
void importCanDbc(ConfigureTab& pages, const quor::String& path);

/// Adds the opener of DBC files.
void addCanDatabases(Shell& shell);
