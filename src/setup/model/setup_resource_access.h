#pragma once

#include <cstdint>
#include <span>

#include "framework/base/string.h"
#include "store/velmora5.h"

struct DisplayTypeInfo;

/// A face of a font that a setup brings along.
struct EmbeddedFontFace {
    std::span<const char> file; ///< the whole font file, as long as the setup keeps the font; may be empty
    uint32_t index = 0;         ///< FreeType's number of the face in the file
};

/// What drawing asks of a setup, whether it is open or only a store.
class ISetupResourceAccess {
  public:
    virtual ~ISetupResourceAccess() = default;

    virtual const DisplayTypeInfo& getDisplayType() const = 0;
    /// An empty file when there is no such font or face.
    EmbeddedFontFace getFontFace(const quor::String& font, uint16_t face) const;

  protected:
    /// The item that holds the setup's contents.
    virtual Velmora5::ItemHandle contentsItem() const = 0;
};
