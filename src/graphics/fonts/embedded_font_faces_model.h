#pragma once

#include <memory>
#include <vector>

#include "graphics/fonts/font_faces_model.h"
#include "setup/store/setup_item_adaptor.h"

class Setup;
struct GaugeFont;

/// The faces of the font files in a setup, as they were at the last `refresh`.
class EmbeddedFontFacesModel : public FontFacesModel {
  public:
    /// Refreshes. The setup may be null.
    void setSetup(std::shared_ptr<Setup> newSetup);
    void refresh();

    /// Empty when there is no such row.
    SetupItemAdaptor faceAt(int row) const;
    /// The face of a vector font; for a bitmap font, the face that is installed under its name and style.
    /// Empty when there is none, or it has been erased since.
    SetupItemAdaptor findFace(const GaugeFont& font) const { return faceAt(findFaceRow(font).value_or(-1)); }
    std::optional<int> findFaceRow(const GaugeFont& font) const;

  protected:
    wxFont sampleFont(int row) const override;

  private:
    std::shared_ptr<Setup> setup;
    std::vector<SetupItemAdaptor> faces;
};
