#pragma once

#include "setup/sensors/sensor_types.h"

class ChannelEditorPage;
class wxWindow;

/// The page that edits conversions of a kind; null for a kind without one.
ChannelEditorPage* createChannelEditorPage(wxWindow* parent, ScalingKind kind);
