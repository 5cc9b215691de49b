#pragma once

#include "widgets/graphics/icon.h"

namespace quor {
class Archive;
}

namespace qwx {

/// Stores or loads an icon in the current element of an XML archive. The program's pictures are stored by
/// name, so that they suit the theme when they are loaded. For pictures from a file, the path is stored. All
/// others are stored as a whole.
///
/// If the element has no icon, loading doesn't change `icon`. Throws quor::Exception for an ICO or SVG
/// picture that can't be read. For other unreadable pictures, the icon is empty.
void serialize(quor::Archive& archive, Icon& icon);

} // namespace qwx
