#pragma once

#include <vector>

#include "graphics/fonts/font_faces_model.h"
#include "setup/store/setup_item_adaptor.h"

struct GaugeFont;

/// The faces of embedded font files.
class EmbeddedFontFacesModel : public FontFacesModel {
  public:
    /// Takes the items of the faces.
    void setFaces(std::vector<SetupItemAdaptor> items);

    /// Empty when there is no such row.
    SetupItemAdaptor faceAt(int row) const;
    /// The face of a vector font; for a bitmap font, the face that is installed under its name and style.
    /// Empty when there is none, or it has been erased since.
    SetupItemAdaptor findFace(const GaugeFont& font) const { return faceAt(findFaceRow(font).value_or(-1)); }
    std::optional<int> findFaceRow(const GaugeFont& font) const;

  protected:
    wxFont sampleFont(int row) const override;

  private:
    std::vector<SetupItemAdaptor> faces;
};
