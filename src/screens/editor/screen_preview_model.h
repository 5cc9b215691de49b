#pragma once

#include <memory>

#include <wx/bitmap.h>

#include "framework/models/random_access_model.h"

class ScreenImage;
class ScreenPage;
class Setup;

/// The small picture of a page, as it was at a count of its changes.
struct ScreenPreview {
    uint16_t pageId = 0;
    wxBitmap bitmap;
    int changeCount = 0;
};

using ScreenPreviewTraits = quor::FieldTraitsColumns<std::shared_ptr<ScreenPreview>>;

/// The pages of a setup in the order of their numbers, with their names as texts. A
/// `qwx::ModelTraitsRenderer` of it draws each as a thumbnail with its name, and renders only what has
/// changed.
class ScreenPreviewModel final
    : public quor::DequeModel<std::shared_ptr<ScreenPreview>, ScreenPreviewTraits> {
  public:
    ScreenPreviewModel();
    ~ScreenPreviewModel() override;

    /// Null leaves no rows.
    void setSetup(const std::shared_ptr<Setup>& newSetup);
    /// -1 when there is none.
    int rowFromPageId(uint16_t id) const;
    uint16_t pageIdAt(int row) const { return rows().at(row)->pageId; }
    /// The row's page as it is now, so many pixels high. Invalid without a page or a height.
    const wxBitmap& render(int row, int height);

  private:
    ScreenPage* pageOf(const ScreenPreview& preview) const;
    void rebuild();
    void onPageChanged(uint16_t id);
    void drawRow(ScreenPreview& preview, const quor::FieldTraitsDrawParams& params);
    const wxBitmap& render(ScreenPreview& preview, int height);

    std::shared_ptr<Setup> setup;
    std::unique_ptr<ScreenImage> image; // once it is needed
};
