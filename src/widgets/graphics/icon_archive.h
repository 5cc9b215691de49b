#pragma once

#include "widgets/graphics/icon.h"

namespace quor {
class Archive;
}

namespace qwx {

/// Moves an icon into or out of the current element of an XML archive. Pictures of the program are kept by
/// their name, so that they suit the theme of whoever loads them; all others are kept whole, except those
/// that were loaded from a file, of which the path is kept.
///
/// Loading leaves the icon alone when the element holds none. A picture that is there but can't be read
/// throws quor::Exception.
void serialize(quor::Archive& archive, Icon& icon);

} // namespace qwx
