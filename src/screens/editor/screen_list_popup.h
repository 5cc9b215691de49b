#pragma once

#include <memory>

#include "widgets/popups/transient_frame.h"

class ScreenLibraryPanel;
class Setup;

namespace quor {
class SettingsProperties;
}

/// A pop-up over the editor with the tiles of all pages. The user chooses the page to show by a double click
/// or Enter. The settings keep the order and the filter of the tiles.
class ScreenListPopup final : public qwx::TransientFrame {
  public:
    ScreenListPopup(wxWindow* parent, const std::shared_ptr<Setup>& setup);

    const quor::Signal<uint16_t> pageChosen;

    ScreenLibraryPanel& tiles() const { return *library; }
    /// Sets the setup, and closes the pop-up. Without a setup, there are no tiles.
    void setSetup(const std::shared_ptr<Setup>& setup);
    /// Shows the pop-up over most of its parent, with the tile of a page selected.
    void showWithPage(uint16_t id);

  private:
    int onKeyDown(wxKeyEvent& event) override;
    void choose();
    quor::SettingsProperties settings() const;

    ScreenLibraryPanel* const library;
};
