#pragma once

#include "setup/model/setup_item.h"

/// The values between which editors let the user choose. The lower one comes first.
struct EditorRange {
    double low = 0;
    double high = 10;
};

/// The range that was set for the channel, or else that of its values.
EditorRange getEditorRange(const SetupItem& channel);
void setEditorRange(SetupItem& channel, const EditorRange& range);
