#pragma once

#include <deque>
#include <vector>

#include "framework/models/model.h"
#include "widgets/graphics/colour_groups.h"
#include "widgets/grid/cell_renderer.h"

namespace qwx {

/// A list of colours to choose from.
class ColourModel : public quor::Model {
  public:
    /// Returns an unset colour for an index outside of the list.
    virtual SmartColour colourAt(const quor::ModelIndex& index) const = 0;
    /// Returns the first row with an equal colour, or the invalid index.
    quor::ModelIndex indexOfColour(const SmartColour& colour) const;

    quor::String getText(const quor::ModelIndex& index,
                         quor::ValueRole role = quor::ValueRole::Text) const override;
    int getFlags(const quor::ModelIndex&) const override { return quor::ModelFlag::ReadOnlyCell; }
};

/// Returns a renderer that draws a swatch before each name.
quor::RCPtr<IGridCellRenderer> createColourRenderer(const ColourModel& model);

/// The colours of several groups, one group after the other.
class GroupColourModel final : public ColourModel {
  public:
    explicit GroupColourModel(std::vector<const ColourGroup*> groups) : groups(std::move(groups)) {}

    SmartColour colourAt(const quor::ModelIndex& index) const override;
    int rowCount(const quor::ModelIndex& parent = {}) const override;

  private:
    const std::vector<const ColourGroup*> groups;
};

/// The colours that colour pickers have shown since the program's start, the newest first.
class RecentColourModel final : public ColourModel {
  public:
    static RecentColourModel& instance();

    /// Adds a colour at the front, or moves it there.
    void add(const SmartColour& colour);

    SmartColour colourAt(const quor::ModelIndex& index) const override;
    int rowCount(const quor::ModelIndex& parent = {}) const override;

  private:
    std::deque<SmartColour> colours;
};

/// The named colours as a table of swatches, sorted from greys to full colours, and from dark to light.
class ColourSwatchModel final : public quor::Model {
  public:
    ColourSwatchModel();

    /// Returns an unset colour for an index outside of the table.
    SmartColour colourAt(const quor::ModelIndex& index) const;

    /// A swatch has no text. Its `SecondText` is the colour's name.
    quor::String getText(const quor::ModelIndex& index,
                         quor::ValueRole role = quor::ValueRole::Text) const override;
    std::optional<quor::ColourRgba> getColour(const quor::ModelIndex& index,
                                              quor::ValueRole role) const override;
    int getFlags(const quor::ModelIndex&) const override { return quor::ModelFlag::ReadOnlyCell; }
    /// Counts only complete rows.
    int rowCount(const quor::ModelIndex& parent = {}) const override;
    int columnCount(const quor::ModelIndex& parent = {}) const override;

  private:
    IColourSource* sourceAt(const quor::ModelIndex& index) const;

    std::vector<IColourSource*> sources;
};

} // namespace qwx
