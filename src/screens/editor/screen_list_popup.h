#pragma once

#include <memory>

#include "widgets/popups/transient_frame.h"

class ScreenLibraryPanel;
class Setup;

namespace quor {
class SettingsProperties;
}

/// The tiles of all pages, floating over the editor: the user chooses the one to show by a double click or
/// Enter. It remembers how they are sorted and filtered.
class ScreenListPopup final : public qwx::TransientFrame {
  public:
    ScreenListPopup(wxWindow* parent, const std::shared_ptr<Setup>& setup);

    const quor::Signal<uint16_t> pageChosen;

    ScreenLibraryPanel& tiles() const { return *library; }
    /// Closes the pop-up. Null leaves no tiles.
    void setSetup(const std::shared_ptr<Setup>& setup);
    /// Covers most of its parent, with the tile of a page selected.
    void showWithPage(uint16_t id);

  private:
    int onKeyDown(wxKeyEvent& event) override;
    void choose();
    quor::SettingsProperties settings() const;

    ScreenLibraryPanel* const library;
};
