#pragma once

#include <wx/image.h>

namespace qwx {

/// Returns the image in another size. The result is that of `wxImage::Scale` in high quality, but reducing
/// opaque images is many times faster.
wxImage resizeImage(const wxImage& image, wxSize size);

} // namespace qwx
