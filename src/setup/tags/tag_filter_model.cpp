/*
 * Keeps the rows of a filter list with their check marks and counts, and converts them to and from
 * a TagFilter. Two fixed rows come first, and the tags follow in sorted order, which `ensureTag`
 * preserves by inserting at the place that `findPlace` returns. Check marks and counts are changed
 * inside the shared row objects, so the methods that replace them in bulk call `notifyChanged` at
 * the end, while the counting methods leave that to their caller.
 */
#include "setup/tags/tag_filter_model.h"

#include <algorithm>
#include <ranges>

#include <wx/dc.h>

#include "framework/base/characters.h"
#include "framework/base/translate.h"
#include "setup/tags/tag_list.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/variant_graphics.h"
#include "widgets/grid/model_traits_renderer.h"

using quor::RCPtr;
using quor::String;

namespace {

using Kind = TagFilterItem::Kind;
using Row = RCPtr<TagFilterItem>;

// Must match the rows that the constructor appends. `findPlace` skips them, as they aren't part of
// the sorted range.
constexpr int fixedRowCount = 2; // "Untagged" and "Favourites"

const String& nameOf(const Row& row) {
    return row->name;
}

/// Compares tags, ignoring the case of the letters A to Z.
bool isBefore(const String& left, const String& right) {
    return std::ranges::lexicographical_compare(left.view(), right.view(), {}, quor::lowerAscii<wchar_t>,
                                                quor::lowerAscii<wchar_t>);
}

String iconName(Kind kind) {
    switch (kind) {
        case Kind::Untagged:
            return "radio-unchecked";
        case Kind::Favourites:
            return "star-filled";
        case Kind::Tag:
            break;
    }
    return "label";
}

/// Draws the name and the count. Returns false if the count is 0, so that the cell is drawn as usual.
bool drawWithCount(const Row& row, const quor::FieldTraitsDrawParams& params) {
    using Renderer = qwx::IGridCellRenderer;
    constexpr int margin = 3;
    if (row->count == 0) return false;

    qwx::GridCellRenderInfo& info = params.info;
    params.renderer.prepare(info);
    params.renderer.drawParts(info, Renderer::Paddings | Renderer::Background);
    const String count = quor::toString(row->count);
    const wxSize size = info.dc->GetTextExtent(count);
    // Leaves room for the count at the right, and stops at 0 in a narrow cell. With a content
    // width of 100 and a count 14 wide, 100 - 14 - 3 = 83 remain for the name.
    info.content.width = std::max(0, info.content.width - size.x - margin);
    params.renderer.drawParts(info, Renderer::Text);

    // The former text colour comes back when this object goes out of scope.
    const wxDCTextColourChanger grey(*info.dc, wxColour(119, 119, 119));
    // Aligned to the right edge of the whole cell, as only `info.content` was narrowed above.
    info.dc->DrawText(count, info.cell.x + info.cell.width - size.x - margin,
                      info.cell.y + (info.cell.height - size.y) / 2);
    return true;
}

} // namespace

TagFilterItemTraits::TagFilterItemTraits() {
    Column& column = columns.emplace_back();
    column.flags = quor::ModelFlag::CheckBox;
    column.textGetter = nameOf;
    column.showsIcon = true;
    column.roleGetters[quor::ValueRole::Icon] = [](const Row& row) {
        return qwx::toVariant(FindThemedPng(iconName(row->kind)));
    };
    column.bindCheck([](const Row& row) { return quor::Variant(row->isChecked); },
                     [](const Row& row, const quor::Variant& value) {
                         row->isChecked = value.toBool();
                         return true;
                     });
    column.drawCell = drawWithCount;
}

TagFilterModel::TagFilterModel()
    : untagged(new TagFilterItem(quor::translate("Untagged"), Kind::Untagged)),
      favourites(new TagFilterItem(quor::translate("Favourites"), Kind::Favourites)) {
    append(untagged);
    append(favourites);
}

TagFilterModel::Place TagFilterModel::findPlace(const String& name) const {
    const auto tags = rows() | std::views::drop(fixedRowCount);
    // Names that differ only in case, such as "Rain" and "rain", are equal for `isBefore` and form
    // one range. The exact name is then searched within it, as case matters in names.
    const auto similar = std::ranges::equal_range(tags, name, isBefore, nameOf);
    const auto found = std::ranges::find(similar, name, nameOf);
    // The row is counted from the start of all rows, including the fixed ones: the first tag gets
    // row 2. A new "rain" goes before an existing "Rain".
    if (found == similar.end()) return {int(similar.begin() - rows().begin()), nullptr};
    return {int(found - rows().begin()), *found};
}

RCPtr<TagFilterItem> TagFilterModel::findTag(const String& name) const {
    return findPlace(name).item;
}

RCPtr<TagFilterItem> TagFilterModel::ensureTag(const String& name) {
    Place place = findPlace(name);
    if (!place.item) {
        place.item = new TagFilterItem(name, Kind::Tag);
        insertRow(place.row, place.item);
    }
    return place.item;
}

RCPtr<TagFilterItem> TagFilterModel::addTag(const String& name) {
    RCPtr<TagFilterItem> tag = ensureTag(name);
    ++tag->count;
    return tag;
}

void TagFilterModel::resetCounts() {
    // The rows stay even with a count of 0, so their check marks survive a recount.
    for (const Row& row : rows()) row->count = 0;
}

void TagFilterModel::countItem(const String& tagText, bool isFavourite) {
    const TagList tags(tagText);
    // A tag that is repeated in the text is counted once for the screen, as TagList has dropped
    // the duplicates.
    for (const String& name : tags.names()) addTag(name);
    if (isFavourite) ++favourites->count;
    // The same condition as in `TagFilter::matches`, so the count agrees with what the criterion
    // lets through.
    if (!isFavourite && tags.isEmpty()) ++untagged->count;
}

void TagFilterModel::assignTagsFrom(const TagFilterModel& source) {
    // Tags that the source doesn't have keep their row and end with a count of 0.
    resetCounts();
    for (const Row& row : source.rows())
        if (row->kind == Kind::Tag) ensureTag(row->name)->count = row->count;
    untagged->count = source.untagged->count;
    favourites->count = source.favourites->count;
    notifyChanged();
}

void TagFilterModel::applyFilter(const TagFilter& filter) {
    mode = filter.mode;
    enabled = filter.enabled;
    // The rows must exist before the check marks are set. Otherwise a tag that no screen has would
    // be lost from the filter, and `readFilter` wouldn't return it.
    for (const String& name : filter.tags) ensureTag(name);
    // This also compares the names of the fixed rows with the tags. The two lines below must come
    // after it, so that a tag called "Favourites" doesn't tick the fixed row.
    for (const Row& row : rows()) row->isChecked = filter.tags.contains(row->name);
    untagged->isChecked = filter.untagged;
    favourites->isChecked = filter.favourites;
    notifyChanged();
}

TagFilter TagFilterModel::readFilter() const {
    TagFilter filter{enabled, untagged->isChecked, favourites->isChecked, mode, {}};
    // The kind is checked because the fixed rows have names too, which must not get into the set
    // of tags.
    for (const Row& row : rows())
        if (row->kind == Kind::Tag && row->isChecked) filter.tags.insert(row->name);
    return filter;
}

void TagFilterModel::setEnabled(bool isOn) {
    if (std::exchange(enabled, isOn) != isOn) notifyChanged();
}

void TagFilterModel::setMode(TagFilterMode newMode) {
    if (std::exchange(mode, newMode) != newMode) notifyChanged();
}

void TagFilterModel::setAllChecked(bool areChecked) {
    for (const Row& row : rows()) row->isChecked = areChecked;
    notifyChanged();
}

int TagFilterModel::allCheckedState() const {
    // The fixed rows count as well: with three tags there are 5 rows, so 5 checked rows give 1,
    // and one to four give 2.
    const auto checked = std::ranges::count_if(rows(), [](const Row& row) { return row->isChecked; });
    if (checked == 0) return 0;
    return checked == rowCount() ? 1 : 2;
}
