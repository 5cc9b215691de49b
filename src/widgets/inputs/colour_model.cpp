/*
 * Supplies colours to grids as models: several groups joined into one list, the recently shown
 * colours, and a sorted table of swatches. The two lists implement `colourAt` and `rowCount`, and
 * the search and the names in their base class build on these. The renderer finds a cell's colour
 * by mapping the grid's index back to the list, so it also works if the grid shows a sorting
 * proxy. The recent colours are one shared object, and adding to them notifies those who show
 * them.
 */
#include "widgets/inputs/colour_model.h"

#include <algorithm>
#include <tuple>

#include "widgets/graphics/colour_maths.h"
#include "widgets/grid/abstract_grid.h"
#include "widgets/grid/colour_cell_renderer.h"

namespace qwx {

using quor::ModelIndex;
using quor::ValueRole;

namespace {

constexpr std::size_t mostRecentColours = 10;
constexpr int swatchColumns = 16;

bool comesBefore(const IColourSource* left, const IColourSource* right) {
    const auto key = [](const IColourSource* source) {
        const HsvColour colour = rgbToHsv(toWxColour(source->colour()));
        // The order of the tuple decides. Greys have a saturation of 0 and so come first, and the
        // hue only separates colours of equal saturation and value.
        return std::tuple(colour.saturation, colour.value, colour.hue);
    };
    return key(left) < key(right);
}

} // namespace

ModelIndex ColourModel::indexOfColour(const SmartColour& colour) const {
    for (int row = 0; row < rowCount(); ++row)
        if (colourAt({row, 0}) == colour) return {row, 0};
    return {};
}

quor::String ColourModel::getText(const ModelIndex& index, ValueRole role) const {
    return role == ValueRole::Text ? colourAt(index).name() : quor::String();
}

quor::RCPtr<IGridCellRenderer> createColourRenderer(const ColourModel& model) {
    // The renderer may outlive the model, so it holds a guarded pointer and gives no colour once
    // the model is gone.
    const quor::GuardedPtr<const ColourModel> colours(&model);
    return new ColourGridCellRenderer(
        [colours](const GridCellRenderInfo& cell) -> std::optional<quor::ColourRgba> {
            const quor::Model* const shown = cell.grid->model();
            if (!colours || !shown) return {};
            const SmartColour colour = colours->colourAt(shown->mapToModel(cell.index(), colours.get()));
            return colour.isUnset() ? std::nullopt : std::optional(colour.colour());
        });
}

SmartColour GroupColourModel::colourAt(const ModelIndex& index) const {
    int row = index.row();
    for (const ColourGroup* const group : groups) {
        // With groups of 5 and 3 colours, row 6 fails the first test, becomes 1 and finds colour 1
        // of the second group. A negative row never passes the test and ends as an unset colour.
        if (row >= 0 && row < group->count()) return SmartColour(group->at(row));
        row -= group->count();
    }
    return {};
}

int GroupColourModel::rowCount(const ModelIndex& parent) const {
    int count = 0;
    for (const ColourGroup* const group : groups) count += group->count();
    return parent.isValid() ? 0 : count;
}

RecentColourModel& RecentColourModel::instance() {
    static auto& model = *new RecentColourModel; // needed until the program ends
    return model;
}

void RecentColourModel::add(const SmartColour& colour) {
    const auto known = std::ranges::find(colours, colour);
    if (known != colours.end()) {
        // Moves the entry to the front and keeps the order of the others: adding C to A B C D
        // gives C A B D.
        std::rotate(colours.begin(), known, known + 1);
    } else {
        colours.push_front(colour);
        if (colours.size() > mostRecentColours) colours.pop_back();
    }
    notifyChanged();
}

SmartColour RecentColourModel::colourAt(const ModelIndex& index) const {
    const bool exists = index.row() >= 0 && index.row() < rowCount();
    return exists ? colours[index.row()] : SmartColour();
}

int RecentColourModel::rowCount(const ModelIndex& parent) const {
    return parent.isValid() ? 0 : static_cast<int>(colours.size());
}

ColourSwatchModel::ColourSwatchModel() {
    const ColourGroup& named = ColourGroupStatic::instance();
    for (int index = 0; index < named.count(); ++index) sources.push_back(named.at(index));
    std::ranges::stable_sort(sources, comesBefore);
}

IColourSource* ColourSwatchModel::sourceAt(const ModelIndex& index) const {
    return isValid(index) ? sources[index.row() * swatchColumns + index.column()] : nullptr;
}

SmartColour ColourSwatchModel::colourAt(const ModelIndex& index) const {
    return SmartColour(sourceAt(index));
}

quor::String ColourSwatchModel::getText(const ModelIndex& index, ValueRole role) const {
    const IColourSource* const source = sourceAt(index);
    return source && role == ValueRole::SecondText ? source->name() : quor::String();
}

std::optional<quor::ColourRgba> ColourSwatchModel::getColour(const ModelIndex& index, ValueRole role) const {
    const IColourSource* const source = sourceAt(index);
    return source && role == ValueRole::BackgroundColour ? std::optional(source->colour()) : std::nullopt;
}

int ColourSwatchModel::rowCount(const ModelIndex& parent) const {
    // The integer division drops an incomplete last row, so that `sourceAt` finds a source for
    // each cell. 40 sources make 2 rows, and the last 8 of the sorted order are not shown.
    return parent.isValid() ? 0 : static_cast<int>(sources.size()) / swatchColumns;
}

int ColourSwatchModel::columnCount(const ModelIndex&) const {
    return swatchColumns;
}

} // namespace qwx
