#pragma once

#include <memory>

class FontManager;
class GaugeRenderer;
class Setup;

/// Provides what is needed to draw the pages of a setup. Get it by `setup.part<ScreenGraphics>()`. Only the
/// setup's thread may use it.
class ScreenGraphics {
  public:
    explicit ScreenGraphics(Setup& setup);

    /// The renderer must not outlive the setup.
    std::unique_ptr<GaugeRenderer> createRenderer() const;
    FontManager& fontManager() const { return fonts; }

  private:
    FontManager& fonts;
};
