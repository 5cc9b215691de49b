/*
 * Puts an optional extra row for no channel in front of the rows of a filtered channel list. Once
 * connected by setSource, the model passes the list's changes and row moves on to its own
 * observers. With the extra row, list row n is row n + 1 here, so every lookup has to shift
 * between the two numberings.
 */
#include "setup/pickers/channel_picker_model.h"

#include <algorithm>

#include "framework/base/name_order.h"
#include "framework/base/translate.h"
#include "widgets/graphics/smart_colour.h"

using quor::ModelIndex;
using quor::ModelSortMode;
using quor::String;
using quor::ValueRole;

void ChannelPickerModel::setSource(ChannelFilterModel* newList) {
    if (list) {
        list->rowsMoved.disconnect(this);
        list->changed.disconnect(this);
    }
    list = newList;
    if (list) {
        list->rowsMoved.connect(this, &ChannelPickerModel::followRows);
        list->changed.connect(this, [this] { notifyChanged(); });
    }
    notifyChanged();
}

void ChannelPickerModel::followRows(const ModelIndex&, const std::function<int(int row)>& newRow) {
    tellMovedRows({}, [&](int row) {
        if (isNoneRow(row)) return row;
        // A negative result must stay negative: with the extra row, -1 + 1 would give 0, the row
        // for no channel. A channel that moves from list row 2 to 5 goes from row 3 to 6 here.
        const int listRow = newRow(sourceIndex(row).row());
        return listRow < 0 || !noneText ? listRow : listRow + 1;
    });
}

UnifiedChannel* ChannelPickerModel::channelAt(int row) const {
    return list && !isNoneRow(row) ? list->getChannel(sourceIndex(row).row()) : nullptr;
}

ModelIndex ChannelPickerModel::indexOf(Channel* channel) const {
    const ModelIndex index = list ? list->indexOf(channel) : ModelIndex();
    return index.isValid() && noneText ? ModelIndex(index.row() + 1, 0) : index;
}

String ChannelPickerModel::getText(const ModelIndex& index, ValueRole role) const {
    if (isNoneRow(index.row())) return role == ValueRole::Text ? *noneText : String();
    const UnifiedChannel* const channel = role == ValueRole::Name ? channelAt(index.row()) : nullptr;
    if (channel) return channel->name();
    return list ? list->getText(sourceIndex(index.row()), role) : String();
}

std::optional<quor::ColourRgba> ChannelPickerModel::getColour(const ModelIndex& index, ValueRole role) const {
    if (!isNoneRow(index.row())) return list ? list->getColour(sourceIndex(index.row()), role) : std::nullopt;
    if (role != ValueRole::TextColour) return std::nullopt;
    return qwx::toColourRgba(qwx::systemColour(wxSYS_COLOUR_GRAYTEXT));
}

String ChannelPickerModel::getHeaderText(int, const ModelIndex&) const {
    return quor::translate("Name");
}

int ChannelPickerModel::rowCount(const ModelIndex& parent) const {
    if (parent.isValid()) return 0;
    return (list ? list->rowCount() : 0) + (noneText ? 1 : 0);
}

void ChannelPickerModel::sort(const Model& source, std::vector<int>& rows, int, ModelSortMode mode) const {
    // `source` may be a proxy that hides some rows of this model.
    const int noneRow = noneText ? source.mapFromModel(this, {0, 0}).row() : -1;
    std::vector<String> names(rows.size());
    // Filled by row number, so `rows` must hold the numbers from 0 to its size minus one, in
    // whatever order.
    for (const int row : rows) names[row] = source.getText({row, 0});
    std::ranges::stable_sort(rows, [&](int left, int right) {
        // The extra row precedes the others in both sort directions, and compares false with
        // itself, as a strict weak ordering requires.
        if (left == noneRow || right == noneRow) return left == noneRow && right != noneRow;
        const int order = quor::compareNames(names[left], names[right]);
        // Descending turns the test round instead of reversing the result, so channels with equal
        // names keep their order in both modes.
        return mode == ModelSortMode::Descending ? order > 0 : order < 0;
    });
}
