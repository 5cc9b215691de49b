#pragma once

#include <wx/bitmap.h>
#include <wx/font.h>

#include "framework/models/variant.h"
#include "widgets/graphics/icon.h"

namespace qwx {

/// Pictures and fonts as values, such as models answer.
quor::Variant toVariant(const wxBitmap& bitmap);
quor::Variant toVariant(const wxFont& font);
quor::Variant toVariant(const Icon& icon);

/// What a value holds. For one of another kind these are invalid or empty, except that a bitmap makes an
/// icon.
wxBitmap toBitmap(const quor::Variant& value);
wxFont toFont(const quor::Variant& value);
Icon toIcon(const quor::Variant& value);

} // namespace qwx
