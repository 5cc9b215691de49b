#pragma once

#include <concepts>
#include <functional>
#include <map>
#include <memory>
#include <string_view>
#include <utility>

#include "framework/base/guarded_object.h"
#include "framework/base/string.h"

namespace quor {

class Archive;
class Model;
class SettingsProperty;

/// Gives TaggedGridColumnWidths access to the columns of a grid.
class GridColumns {
  public:
    virtual ~GridColumns() = default;
    /// Null when the grid shows nothing.
    virtual Model* model() const = 0;
    virtual int columnCount() const = 0;
    virtual double columnWidth(int column) const = 0;
    /// The grid may use a larger width if it has a minimum.
    virtual void setColumnWidth(int column, double width) = 0;
};

/// Remembers the widths of a grid's columns, even if their order changes. A column is identified by its id,
/// or by its title if it has no id. One object may be used for several grids.
class TaggedGridColumnWidths : public GuardedObject {
  public:
    void storeColumnWidth(const GridColumns& grid, int column);
    void storeAll(const GridColumns& grid);
    void applyColumnWidth(GridColumns& grid, int column) const;
    void applyAll(GridColumns& grid) const;

    /// Stores the grid's widths in an element of this name, or loads them and applies them to the grid.
    /// Throws a BadStringConversion if a stored width is no number.
    void serialize(std::string_view elementName, GridColumns& grid, Archive& archive);
    /// Like `serialize`, but in the archive's current element, and without reading the grid's widths first.
    void serializeWidths(GridColumns& grid, Archive& archive);

    /// Returns a setting that stores the widths. It does nothing once this object or the grid is gone.
    template <std::derived_from<GuardedObject> Grid>
    std::shared_ptr<SettingsProperty> settings(String key, Grid* grid) {
        const auto exchange = [self = GuardedPtr(this)](GridColumns& columns, Archive& archive) {
            if (self) self->serialize(element, columns, archive);
        };
        return makeSetting(std::move(key), Guard(grid), *grid, exchange);
    }
    /// Returns the same setting for a grid that has no TaggedGridColumnWidths object.
    template <std::derived_from<GuardedObject> Grid>
    static std::shared_ptr<SettingsProperty> settingsStatic(String key, Grid* grid) {
        const auto exchange = [](GridColumns& columns, Archive& archive) {
            TaggedGridColumnWidths().serialize(element, columns, archive);
        };
        return makeSetting(std::move(key), Guard(grid), *grid, exchange);
    }

  private:
    static constexpr std::string_view element = "tagged_cols";

    static std::shared_ptr<SettingsProperty> makeSetting(
        String key, Guard guard, GridColumns& grid, std::function<void(GridColumns&, Archive&)> exchange);
    void load(GridColumns& grid, const String& entries);

    std::map<String, double> widths; // the keys are the ids or titles as JSON texts
};

} // namespace quor
