#pragma once

#include "screens/library/screen_library_item.h"

class Setup;

/// Stands for all pages of a setup in lists from which pages are chosen. Its number is 0.
class ScreenLibraryItemAllScreens final : public ScreenLibraryItem {
  public:
    /// The setup may be null.
    explicit ScreenLibraryItemAllScreens(const std::shared_ptr<Setup>& setup);

    quor::String toolTip() const override { return name(); }
    /// Returns a tile of exactly this size with an asterisk.
    wxBitmap getThumbnail(wxSize size) override;
    /// Always throws a quor::Exception.
    void assignTo(ScreenPage& target) const override;
    void refresh() override;

  private:
    const std::weak_ptr<Setup> setup;
    wxBitmap tile;
};
