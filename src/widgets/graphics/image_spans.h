#pragma once

#include <agg_color_rgba.h>
#include <agg_trans_affine.h>
#include <wx/image.h>

namespace qwx {

/// Provides the colours of an image that is scaled, turned or sheared, so that AGG can fill shapes with it.
/// Pixels are weighted by their opacity, so that transparent ones don't darken their neighbours.
class ImageSpans {
  public:
    /// `toImage` maps pixels of the target to those of the image.
    ImageSpans(const wxImage& image, const agg::trans_affine& toImage, double opacity);

    void prepare() {}
    void generate(agg::rgba8* span, int x, int y, unsigned length) const;

  private:
    agg::rgba8 colourAt(double x, double y) const;

    const unsigned char* const colours;
    const unsigned char* const alphas; // null for an opaque image
    const int width;
    const int height;
    const agg::trans_affine toImage;
    const double opacity;
};

} // namespace qwx
