#pragma once

#include <memory>

class FontManager;
class GaugeRenderer;
class Setup;

/// What the pages of a setup are drawn with: `setup.part<ScreenGraphics>()`. Belongs to the setup's thread.
class ScreenGraphics {
  public:
    explicit ScreenGraphics(Setup& setup);

    /// It must not outlive the setup.
    std::unique_ptr<GaugeRenderer> createRenderer() const;
    FontManager& fontManager() const { return fonts; }

  private:
    FontManager& fonts;
};
