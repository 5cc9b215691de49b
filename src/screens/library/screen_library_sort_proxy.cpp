/*
 * Sorts tiles by name, date or file path, and decides when a change of the source needs a new
 * sort. `setOrder` stores the mode and switches sorting on or off; the proxy then calls back into
 * `sort`, which compares the items behind the rows. Names ignore the page number before them, and
 * the other modes fall back on that number.
 */
#include "screens/library/screen_library_sort_proxy.h"

#include <algorithm>

#include "framework/base/name_order.h"
#include "screens/library/screen_library_model.h"

template <>
const quor::EnumTraits<ScreenLibrarySortMode>& quor::EnumTraits<ScreenLibrarySortMode>::instance() {
    using enum ScreenLibrarySortMode;
    static const EnumTraits traits(None, {{None, "None"},
                                          {NameAsc, "NameAsc"},
                                          {NameDesc, "NameDesc"},
                                          {DateAsc, "DateAsc"},
                                          {DateDesc, "DateDesc"},
                                          {FileNameAsc, "FileNameAsc"},
                                          {FileNameDesc, "FileNameDesc"}});
    return traits;
}

namespace {

/// Returns the name of a page without the number before it: "Race" for "3: Race".
quor::String nameWithoutNumber(const ScreenLibraryItem& tile) {
    quor::String name;
    const quor::String number = quor::formatInteger(tile.pageId()) + ": ";
    // Only the page's own number is removed: page 3 with the name "4: Race" keeps it whole.
    // Without this, the numbers would decide the order by name.
    return tile.name().StartsWith(number, &name) ? name : tile.name();
}

/// Returns a negative number if the left tile comes first.
int compareTiles(ScreenLibrarySortMode mode, const ScreenLibraryItem& left, const ScreenLibraryItem& right) {
    using enum ScreenLibrarySortMode;
    const int direction = mode == NameDesc || mode == DateDesc || mode == FileNameDesc ? -1 : 1;
    // Equal names return 0, and the stable sort then leaves them in the source's order, in both
    // directions.
    if (mode == NameAsc || mode == NameDesc)
        return direction * quor::compareNames(nameWithoutNumber(left), nameWithoutNumber(right));

    int order = 0;
    if (mode == DateAsc || mode == DateDesc) {
        // Gives -1, 0 or 1 without subtracting times: if the right tile is newer, 0 - 1 = -1 puts
        // the left one first.
        order = (left.modifiedTime() > right.modifiedTime()) - (left.modifiedTime() < right.modifiedTime());
    } else if (left.sourcePath() != right.sourcePath()) {
        order = quor::compareNames(left.sourcePath(), right.sourcePath());
        // Keeps two different paths apart even if `compareNames` finds them equal, so that the
        // pages of two files don't mix.
        if (order == 0) order = left.sourcePath().Cmp(right.sourcePath());
    }
    // The direction doesn't apply to page numbers: pages 2 and 5 of one file give 2 - 5 = -3 in
    // descending order too.
    return order != 0 ? direction * order : left.pageId() - right.pageId();
}

} // namespace

void ScreenLibrarySortProxy::setOrder(ScreenLibrarySortMode newOrder) {
    // Set before `setSorted`, as sorting reads it. With `None`, the tiles keep the source's order.
    chosenOrder = newOrder;
    setSorted(newOrder != ScreenLibrarySortMode::None);
}

// The column and direction are ignored, as `chosenOrder` already holds both the key and the
// direction.
void ScreenLibrarySortProxy::sort(const quor::Model& unsorted, std::vector<int>& order, int,
                                  quor::ModelSortMode) const {
    std::vector<const ScreenLibraryItem*> items;
    // The items are stored by position but read by row number below, so `order` must arrive as 0,
    // 1, 2 and so on.
    for (const int row : order) items.push_back(model.itemAt(unsorted.rootIndexAt(row, 0).row()).get());
    std::ranges::stable_sort(order, [&](int left, int right) {
        // Rows without an item come first and count as equal to each other, which keeps the
        // comparison consistent for the sort.
        if (!items[left] || !items[right]) return !items[left] && items[right];
        return compareTiles(chosenOrder, *items[left], *items[right]) < 0;
    });
}

/// Doesn't sort again when pages of files change, as only their pictures can change.
void ScreenLibrarySortProxy::onSourceChanged(const quor::ModelSelection& selection,
                                             const quor::Model* sender) {
    const auto isOfFile = [this](const quor::ModelIndex& index) {
        return !model.infoAt(delegateFor()->mapToRoot(index).row()).imageHash.empty();
    };
    // Calls the base of the sorting proxy to pass the change on without a sort. An empty selection
    // means that everything may have changed, so it does sort.
    if (!selection.isEmpty() && std::ranges::all_of(selection, isOfFile))
        ModelProxy::onSourceChanged(selection, sender);
    else
        ModelProxySort::onSourceChanged(selection, sender);
}
