#pragma once

#include <string_view>

#include "framework/models/settings_properties.h"

namespace quor {
class Archive;
}

namespace qwx {

class AbstractGrid;

/// Remembers the widths of a grid's columns by their places. `quor::TaggedGridColumnWidths` remembers them by
/// what the columns hold. Nothing happens once the grid is gone.
class GridColumnsSetting final : public quor::SettingsPropertySerializeXml {
  public:
    GridColumnsSetting(AbstractGrid& grid, quor::String key);

    /// A text that can't be read changes nothing.
    void setValue(const quor::Variant& value) override;
};

/// Moves the widths in an element of their own. Columns without a stored width keep theirs.
void serializeGridColumns(std::string_view elementName, AbstractGrid& grid, quor::Archive& archive);

} // namespace qwx
