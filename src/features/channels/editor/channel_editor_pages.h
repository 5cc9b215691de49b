#pragma once

#include "setup/sensors/sensor_types.h"

class ChannelEditorPage;
class wxWindow;

/// Makes the page that edits conversions of a kind; null if the kind has no page.
ChannelEditorPage* createChannelEditorPage(wxWindow* parent, ScalingKind kind);
