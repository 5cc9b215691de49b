#pragma once

#include <cstdint>
#include <span>

#include "framework/base/string.h"
#include "store/velmora5.h"

struct DisplayTypeInfo;

/// A face of a font that is stored in a setup.
struct EmbeddedFontFace {
    std::span<const char> file; ///< the whole font file, valid until the setup removes the font; may be empty
    uint32_t index = 0;         ///< the number of the face in the file, as FreeType counts
};

/// The data of a setup that drawing needs. The setup can be open, or just a store.
class ISetupResourceAccess {
  public:
    virtual ~ISetupResourceAccess() = default;

    virtual const DisplayTypeInfo& getDisplayType() const = 0;
    /// Returns a face of an embedded font. The file is empty if there is no such font or face.
    EmbeddedFontFace getFontFace(const quor::String& font, uint16_t face) const;

  protected:
    /// Returns the item that holds the setup's contents.
    virtual Velmora5::ItemHandle contentsItem() const = 0;
};
