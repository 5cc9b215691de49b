/*
 * Passes the items of a source on as the rows of a model, and turns the source's signals into
 * model notifications. While the cache delivers results, changed rows and resets are only noted;
 * `cacheUpdateEnd` then reports them together. The index of stored pictures is built on the first
 * search for duplicates and dropped when the source's list changes. `listed` is never null,
 * because a null source stands in for a missing one.
 */
#include "screens/library/screen_library_model.h"

#include "framework/base/translate.h"

ScreenLibraryModel::ScreenLibraryModel(std::shared_ptr<ScreenLibrarySource> source)
    : listed(std::make_shared<ScreenLibrarySourceNull>()) {
    setSource(std::move(source));
}

ScreenLibraryModel::~ScreenLibraryModel() {
    leaveSource();
}

void ScreenLibraryModel::leaveSource() {
    if (qwx::CacheContext* const cache = listed->cacheContext()) cache->removeListener(this);
    listed->changed.disconnect(this);
    listed->itemChanged.disconnect(this);
}

void ScreenLibraryModel::setSource(std::shared_ptr<ScreenLibrarySource> newSource) {
    beginRebuild();
    // Must run while `listed` is still the former source, since it disconnects from that one.
    leaveSource();
    listed = newSource ? std::move(newSource) : std::make_shared<ScreenLibrarySourceNull>();
    listed->changed.connect(this, &ScreenLibraryModel::onSourceChanged);
    listed->itemChanged.connect(this, &ScreenLibraryModel::onSourceItemChanged);
    if (qwx::CacheContext* const cache = listed->cacheContext()) cache->addListener(this);
    // The former cache may not tell this model any more when its update ends.
    isDeferring = isResetPending = false;
    // These rows belong to the former source and mean nothing in the new one.
    pendingRows.clear();
    firstRowsByImage.reset();
    endRebuild();
}

// ---- Changes

void ScreenLibraryModel::onSourceChanged() {
    firstRowsByImage.reset();
    // Also clears the flag when `cacheUpdateEnd` calls this, as `isDeferring` is false by then.
    isResetPending = isDeferring;
    if (isDeferring) return;
    beginRebuild();
    endRebuild();
}

void ScreenLibraryModel::onSourceItemChanged(int row) {
    if (isDeferring)
        pendingRows.insert(row);
    else
        notifyChangedSelection(quor::ModelSelection(quor::ModelIndex(row, 0)));
}

void ScreenLibraryModel::cacheUpdateEnd() {
    // Comes first, or the calls below would only collect the changes again.
    isDeferring = false;
    const std::set<int> rows = std::exchange(pendingRows, {});
    // A reset covers all rows, so the single ones are dropped.
    if (isResetPending) return onSourceChanged();
    const quor::Guard self(this);
    // A receiver of the notification may destroy this model; the guard then ends the loop before
    // members are used.
    for (const int row : rows)
        if (self.isAlive()) onSourceItemChanged(row);
}

// ---- Rows

const ScreenLibraryPageInfo& ScreenLibraryModel::infoAt(int row) const {
    // Static, so that the returned reference stays valid. A reference to an item's attributes
    // holds only as long as something else owns the item.
    static const ScreenLibraryPageInfo none;
    const ScreenLibraryItem::Pointer item = itemAt(row);
    return item ? item->info() : none;
}

int ScreenLibraryModel::findRow(const ScreenLibraryItem& item) const {
    if (const int row = listed->rowFromItem(&item); row >= 0) return row;
    // After a reload the source has new item objects, so page number and path identify the page
    // instead.
    for (int row = 0; row < listed->count(); ++row) {
        const ScreenLibraryItem::Pointer other = itemAt(row);
        if (other->pageId() == item.pageId() && other->sourcePath() == item.sourcePath()) return row;
    }
    return -1;
}

bool ScreenLibraryModel::isDuplicate(int row) const {
    // Otherwise all pages without a stored picture would count as copies of each other.
    if (infoAt(row).imageHash.empty()) return false;
    if (!firstRowsByImage) {
        firstRowsByImage.emplace();
        for (int each = 0; each < listed->count(); ++each)
            firstRowsByImage->try_emplace(infoAt(each).imageHash, each);
    }
    // `try_emplace` keeps the first row of a picture: with the hashes a, b, a, row 2 finds row 0
    // and is a duplicate, while row 0 finds itself.
    return firstRowsByImage->try_emplace(infoAt(row).imageHash, row).first->second != row;
}

quor::String ScreenLibraryModel::getText(const quor::ModelIndex& index, quor::ValueRole role) const {
    const ScreenLibraryItem::Pointer item = itemAt(index.row());
    if (item && role == quor::ValueRole::SecondText) return item->toolTip();
    return item && role == quor::ValueRole::Text && index.column() == 0 ? item->name() : quor::String();
}

int ScreenLibraryModel::rowCount(const quor::ModelIndex& parent) const {
    // The list is flat: a row has no children.
    return parent.isNull() ? listed->count() : 0;
}

quor::String ScreenLibraryModel::getHeaderText(int, const quor::ModelIndex&) const {
    return quor::translate("Screen");
}
