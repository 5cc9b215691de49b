#pragma once

#include "framework/base/rc_object.h"
#include "setup/sensors/colour_gradient.h"

class Gauge;
class SetupItem;

// A gauge keeps its fill gradient and its background gradient in children of its item. A gradient of the
// style None has no child.

/// Returns null if there is none.
quor::RCPtr<SetupItem> findGradientItem(const SetupItem& gauge, ColourGradient::FillType type);
/// Returns a gradient of the style None if the gauge has no such gradient, or if its display doesn't support
/// it.
ColourGradient loadGaugeGradient(const SetupItem& gauge, ColourGradient::FillType type);
/// Returns the shared preset that gives a gradient its colours; null if the gradient has its own colours.
quor::RCPtr<SetupItem> findPresetItem(const SetupItem& gauge, const ColourGradient& gradient);
/// Changes a gradient in the gauge's item and in `field`, in one undo step.
void setGaugeGradient(Gauge& gauge, ColourGradient& field, ColourGradient::FillType type,
                      ColourGradient gradient);
