#pragma once

#include <memory>

#include <wx/bitmap.h>

#include "framework/models/random_access_model.h"

class ScreenImage;
class ScreenPage;
class Setup;

/// A small picture of a page, with the page's change count when it was drawn.
struct ScreenPreview {
    uint16_t pageId = 0;
    wxBitmap bitmap;
    int changeCount = 0;
};

using ScreenPreviewTraits = quor::FieldTraitsColumns<std::shared_ptr<ScreenPreview>>;

/// Lists the pages of a setup in the order of their numbers. A `qwx::ModelTraitsRenderer` for this model
/// draws each page as a thumbnail with its name.
class ScreenPreviewModel final
    : public quor::DequeModel<std::shared_ptr<ScreenPreview>, ScreenPreviewTraits> {
  public:
    ScreenPreviewModel();
    ~ScreenPreviewModel() override;

    /// Sets the setup. Without one, there are no rows.
    void setSetup(const std::shared_ptr<Setup>& newSetup);
    /// Returns -1 if there is no such page.
    int rowFromPageId(uint16_t id) const;
    uint16_t pageIdAt(int row) const { return rows().at(row)->pageId; }
    /// Returns an up-to-date picture of the row's page with this height. Invalid if the page is missing or
    /// the height is 0.
    const wxBitmap& render(int row, int height);

  private:
    ScreenPage* pageOf(const ScreenPreview& preview) const;
    void rebuild();
    void onPageChanged(uint16_t id);
    void drawRow(ScreenPreview& preview, const quor::FieldTraitsDrawParams& params);
    const wxBitmap& render(ScreenPreview& preview, int height);

    std::shared_ptr<Setup> setup;
    std::unique_ptr<ScreenImage> image; // null until it is needed
};
