#pragma once

#include "framework/models/settings.h"

/// Whether the user is asked before a port's captured messages are cleared.
bool confirmClearCanCapture(const quor::ISettings& settings = quor::appSettings());
/// Tells all windows.
void setConfirmClearCanCapture(quor::ISettings& settings, bool confirm);
