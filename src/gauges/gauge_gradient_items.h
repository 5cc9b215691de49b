#pragma once

#include "framework/base/rc_object.h"
#include "setup/sensors/colour_gradient.h"

class Gauge;
class SetupItem;

// A gauge keeps its fill and its background gradient in children of its item, at most one of each type. A
// gradient of the style none has no child.

/// Null when there is none.
quor::RCPtr<SetupItem> findGradientItem(const SetupItem& gauge, ColourGradient::FillType type);
/// Of the style none where the gauge has no such gradient, or its display doesn't draw it.
ColourGradient loadGaugeGradient(const SetupItem& gauge, ColourGradient::FillType type);
/// The shared preset that a loaded gradient has its colours from; null for one that has its own.
quor::RCPtr<SetupItem> findPresetItem(const SetupItem& gauge, const ColourGradient& gradient);
/// Gives the gauge's copy and its item another gradient, in one undo step.
void setGaugeGradient(Gauge& gauge, ColourGradient& field, ColourGradient::FillType type,
                      ColourGradient gradient);
