#pragma once

#include <optional>

#include "framework/base/signal.h"
#include "setup/sensors/colour_gradient.h"

/// The fill or the background of a gauge, in whose place the gauge shows another one while the user tries it.
class ColourGradientWithPreview : public quor::GuardedObject {
  public:
    explicit ColourGradientWithPreview(ColourGradient::FillType type) { gradient.fillType = type; }

    /// What the setup holds. The gauge keeps it up.
    ColourGradient gradient;
    /// A preview began, changed or ended.
    quor::Signal<> changed;

    /// What the gauge draws with.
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
