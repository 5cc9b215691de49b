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

/// What a grid tells of its columns to those who remember their widths.
class GridColumns {
  public:
    virtual ~GridColumns() = default;
    /// Null when the grid shows nothing.
    virtual Model* model() const = 0;
    virtual int columnCount() const = 0;
    virtual double columnWidth(int column) const = 0;
    /// The grid may have a least width.
    virtual void setColumnWidth(int column, double width) = 0;
};

/// Remembers how wide a grid's columns are, whatever their places: by the id that the model gives a column,
/// or else by its title. One object may serve several grids, and never forgets a column.
class TaggedGridColumnWidths : public GuardedObject {
  public:
    void storeColumnWidth(const GridColumns& grid, int column);
    void storeAll(const GridColumns& grid);
    void applyColumnWidth(GridColumns& grid, int column) const;
    void applyAll(GridColumns& grid) const;

    /// Moves the widths in an element of their own. The grid's widths are taken first when storing, and set
    /// when loading. An entry that can't be read throws a BadStringConversion.
    void serialize(std::string_view elementName, GridColumns& grid, Archive& archive);
    /// The same in the current element, without taking the grid's widths first.
    void serializeWidths(GridColumns& grid, Archive& archive);

    /// Keeps the widths in the settings, for as long as both this object and the grid live.
    template <std::derived_from<GuardedObject> Grid>
    std::shared_ptr<SettingsProperty> settings(String key, Grid* grid) {
        const auto exchange = [self = GuardedPtr(this)](GridColumns& columns, Archive& archive) {
            if (self) self->serialize(element, columns, archive);
        };
        return makeSetting(std::move(key), Guard(grid), *grid, exchange);
    }
    /// The same for a grid whose widths nobody remembers meanwhile.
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

    std::map<String, double> widths; // by the JSON text of what identifies the column
};

} // namespace quor
