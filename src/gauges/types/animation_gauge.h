#pragma once

#include "framework/base/paths.h"
#include "gauges/gauge.h"
#include "gauges/types/placeholder_icon.h"
#include "graphics/bitmaps/gif_frames.h"

/// Shows an animated GIF, whose bytes its item holds, and is as large as that.
class AnimationGauge final : public Gauge {
  public:
    using Gauge::Gauge;

    /// The path that the animation was taken from.
    quor::String animationFile() const { return item()->getString(VID_FILE_NAME); }
    /// Throws a quor::Exception for a file that can't be used, and changes nothing then.
    void setAnimationFile(const quor::String& path);
    /// Whether the editor plays it, or shows its first frame. No setup holds this.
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
    bool isDamaged = false; ///< the item has bytes, but they are no GIF
    PlaceholderIcon placeholder{*this};
    VidProperty<VID_COUNT, uint16_t> repeatCount{0}; ///< how often the display plays it; 0 for ever
    bool isPlaying = false;
};
