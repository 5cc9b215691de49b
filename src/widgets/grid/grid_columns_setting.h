#pragma once

#include <string_view>

#include "framework/models/settings_properties.h"

namespace quor {
class Archive;
}

namespace qwx {

class AbstractGrid;

/// Stores the widths of a grid's columns by their positions. `quor::TaggedGridColumnWidths` stores them by
/// the columns' ids or titles. Does nothing once the grid has been destroyed.
class GridColumnsSetting final : public quor::SettingsPropertySerializeXml {
  public:
    GridColumnsSetting(AbstractGrid& grid, quor::String key);

    /// Ignores a text that can't be read.
    void setValue(const quor::Variant& value) override;
};

/// Stores or loads the widths in an element with this name. Columns without a stored width keep theirs.
void serializeGridColumns(std::string_view elementName, AbstractGrid& grid, quor::Archive& archive);

} // namespace qwx
