#pragma once

#include <vector>

#include "graphics/fonts/font_faces_model.h"
#include "setup/store/setup_item_adaptor.h"

struct GaugeFont;

/// Lists the faces of embedded font files.
class EmbeddedFontFacesModel : public FontFacesModel {
  public:
    /// Replaces all rows. Each item is a face.
    void setFaces(std::vector<SetupItemAdaptor> items);

    /// Returns the item of a face; empty if there is no such row.
    SetupItemAdaptor faceAt(int row) const;
    /// Returns the embedded face of a font, or an empty item. A bitmap font finds its face by name and style.
    SetupItemAdaptor findFace(const GaugeFont& font) const { return faceAt(findFaceRow(font).value_or(-1)); }
    std::optional<int> findFaceRow(const GaugeFont& font) const;

  protected:
    wxFont sampleFont(int row) const override;

  private:
    std::vector<SetupItemAdaptor> faces;
};
