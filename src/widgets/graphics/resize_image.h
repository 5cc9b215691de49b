#pragma once

#include <wx/image.h>

namespace qwx {

/// The image in another size: what `wxImage::Scale` makes of it in high quality, but for opaque images that
/// become smaller many times faster.
wxImage resizeImage(const wxImage& image, wxSize size);

} // namespace qwx
