#pragma once

#include "framework/base/paths.h"
#include "gauges/gauge.h"
#include "gauges/types/placeholder_icon.h"
#include "graphics/bitmaps/gif_frames.h"

/// Shows an animated GIF in its own size. The item contains the bytes of the GIF.
class AnimationGauge final : public Gauge {
  public:
    using Gauge::Gauge;

    /// Returns the path of the file from which the animation was read.
    quor::String animationFile() const { return item()->getString(VID_FILE_NAME); }
    /// Throws a quor::Exception if the file can't be used.
    void setAnimationFile(const quor::String& path);
    /// True if the editor plays the animation.
    bool isPreviewEnabled() const { return isPlaying; }
    void setPreviewEnabled(bool isOn);

    bool isResizable() const override { return animation.frameCount() == 0; }
    void draw(GaugeRenderer& renderer) override;
    bool isAnimated() const override { return isPlaying && animation.frameCount() > 1; }
    void validate(SetupCheckModel& checks) override;

  private:
    void add(const wxRect& rect) override;
    void load() override;
    void recalculate() override;
    void defineProperties(GaugeProperties& rows) override;
    wxSize defaultSize() const override { return {80, 70}; }
    quor::String inputText() const override { return quor::fileName(animationFile()); }

    GifFrames animation;
    bool isDamaged = false; ///< true if the item has bytes that are no GIF
    PlaceholderIcon placeholder{*this};
    VidProperty<VID_COUNT, uint16_t> repeatCount{0}; ///< how often the display plays the GIF; 0: endlessly
    bool isPlaying = false;
};
