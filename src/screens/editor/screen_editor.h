#pragma once

#include <memory>

#include "framework/base/signal.h"
#include "widgets/inputs/wheel_steps.h"
#include "widgets/windows/panel.h"

class ScreenPanel;
class ScreenPreviewModel;
class Setup;

namespace quor {
class SettingsProperties;
}
namespace qwx {
class Button;
class ComboBox;
class BitmapToggleButton;
class ZoomControls;
} // namespace qwx

/// The canvas, and a row of controls below it for the page, the grid and the zoom. The settings keep the
/// grid, and a zoom for each size of display.
class ScreenEditor final : public qwx::Panel {
  public:
    explicit ScreenEditor(wxWindow* parent);
    ~ScreenEditor() override;

    /// Emitted when the user presses the button with the page's name.
    const quor::Signal<> pageSelectRequested;

    ScreenPanel& canvas() const { return *screenPanel; }
    /// Sets the setup to show; null for none.
    void setSetup(const std::shared_ptr<Setup>& setup);
    /// Goes forward by a number of pages, or back if it is negative. Does nothing if there is no such page.
    void stepPage(int distance);

    void setSnapEnabled(bool isEnabled);
    /// Sets the size of the grid in pixels of the display; 0 stands for the usual 5.
    void setSnapSize(uint32_t size);

  private:
    wxSizer* makePageControls();
    wxSizer* makeViewControls();
    void updatePageButton();
    quor::SettingsProperties settings();

    ScreenPanel* const screenPanel;
    const std::unique_ptr<ScreenPreviewModel> pageList;
    qwx::Button* pageButton;
    qwx::BitmapToggleButton* snapButton;
    qwx::ComboBox* snapSizeBox;
    qwx::ZoomControls* zoomControls;
    qwx::WheelSteps pageSteps;
    bool hasSetup = false;
    bool hasChosenZoom = false; ///< true if the user has chosen a zoom for any size of display
};
