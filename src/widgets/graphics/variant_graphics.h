#pragma once

#include <wx/bitmap.h>
#include <wx/font.h>

#include "framework/models/variant.h"
#include "widgets/graphics/icon.h"

namespace qwx {

/// Return pictures and fonts as values, which models can provide.
quor::Variant toVariant(const wxBitmap& bitmap);
quor::Variant toVariant(const wxFont& font);
quor::Variant toVariant(const Icon& icon);

/// Return the content of a value, or an empty object if the value has another type. `toIcon` also accepts
/// bitmaps.
wxBitmap toBitmap(const quor::Variant& value);
wxFont toFont(const quor::Variant& value);
Icon toIcon(const quor::Variant& value);

} // namespace qwx
