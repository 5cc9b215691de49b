#pragma once

#include "framework/models/settings.h"

/// True if the user is to be asked before captured records are lost.
bool confirmClearCanCapture(const quor::ISettings& settings = quor::appSettings());
/// Changes this setting, and tells all windows.
void setConfirmClearCanCapture(quor::ISettings& settings, bool confirm);
