#pragma once

#include <optional>

#include "framework/base/signal.h"
#include "setup/sensors/colour_gradient.h"

/// The fill or the background of a gauge. While the user tries another gradient, the gauge shows it as a
/// preview.
class ColourGradientWithPreview : public quor::GuardedObject {
  public:
    explicit ColourGradientWithPreview(ColourGradient::FillType type) { gradient.fillType = type; }

    /// The gradient in the setup. The gauge keeps it up to date.
    ColourGradient gradient;
    /// Emitted when a preview begins, changes or ends.
    quor::Signal<> changed;

    /// Returns the gradient to draw: the preview, if there is one.
    const ColourGradient& shown() const { return preview ? *preview : gradient; }
    bool isPreviewActive() const { return preview.has_value(); }
    void setPreview(const ColourGradient& tried) {
        preview = tried;
        changed.emit();
    }
    void endPreview() {
        preview.reset();
        changed.emit();
    }

  private:
    std::optional<ColourGradient> preview;
};
