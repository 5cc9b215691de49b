/*
 * Works out where a stored item differs from the item made from the readable XML elements, keeps
 * that difference in a small store of its own, and writes, reads and applies it. A rest has one of
 * two forms. Without `replaced`, `others` holds what to set and the three `missing` lists name
 * what to delete. With `replaced`, both sides of a difference are kept, and what only `replaced`
 * has is to be deleted. Only the second form can yield to edits, and yieldTo() has to run before
 * applyTo(), which overwrites the values it looks at.
 */
#include "exchange/xml/stored_rest.h"

#include <algorithm>

#include "framework/base/numbers.h"
#include "framework/base/string_list.h"
#include "framework/serial/archive/archive.h"
#include "setup/model/setup_item.h"
#include "setup/store/ids.h"
#include "setup/store/item_xml.h"
#include "setup/store/reference_labels.h"

using Numbers = std::vector<uint16_t>;

namespace {

bool isListed(const Numbers& numbers, uint16_t number) {
    return std::ranges::find(numbers, number) != numbers.end();
}

// Merges two lists into one that is sorted and free of duplicates: {5, 2} and {2, 9} give {2, 5,
// 9}. The sort has to come first, because `unique` only drops equal neighbours.
Numbers inOrder(Numbers numbers, const Numbers& more = {}) {
    numbers.insert(numbers.end(), more.begin(), more.end());
    std::ranges::sort(numbers);
    numbers.erase(std::ranges::unique(numbers).begin(), numbers.end());
    return numbers;
}

Numbers childTids(const SetupItemAdaptor& item) {
    return Velmora5::getTypeList(item.storeItem());
}

uint16_t referenceNumberOf(const SetupItemAdaptor& reference) {
    return reference.getValueOr<uint16_t>(VID_RID, 0);
}

/// Returns the children. References are sorted by their numbers, as their order has no meaning.
std::vector<SetupItemAdaptor> childrenInOrder(const SetupItemAdaptor& item, uint16_t tid) {
    std::vector<SetupItemAdaptor> children;
    for (const Velmora5::ItemHandle child : Velmora5::ItemIterator(item.storeItem(), tid))
        children.emplace_back(child);
    // The stable sort keeps references with equal numbers in store order. Children of other types
    // aren't sorted, because they are matched by index.
    if (tid == TID_REFERENCE) std::ranges::stable_sort(children, {}, referenceNumberOf);
    return children;
}

// A value that both items lack counts as different too, so callers ask only for VIDs that at least
// one of them has.
bool hasSameValue(uint16_t vid, const SetupItemAdaptor& item, const SetupItemAdaptor& other) {
    return item.hasValue(vid) && other.hasValue(vid) &&
           VM5_isValueEqual(vid, item.storeItem(), other.storeItem());
}

/// False for the labels of references, which are written anew when the XML is read. Only references that wait
/// for their channel need them.
bool isInXml(uint16_t vid, const SetupItemAdaptor& item) {
    return item.getTid() != TID_REFERENCE || !ReferenceLabels::isLabel(vid) ||
           item.getBool(VID_LIMITS_WAIT, false) || !item.getParent().getReference(referenceNumberOf(item));
}

/// Compares what the XML tells, or all values.
bool holdsSame(const SetupItemAdaptor& item, const SetupItemAdaptor& other, bool isForXml = true);

bool hasSameChildren(uint16_t tid, const SetupItemAdaptor& item, const SetupItemAdaptor& other,
                     bool isForXml = true) {
    return std::ranges::equal(childrenInOrder(item, tid), childrenInOrder(other, tid),
                              [&](const SetupItemAdaptor& child, const SetupItemAdaptor& match) {
                                  return holdsSame(child, match, isForXml);
                              });
}

bool holdsSame(const SetupItemAdaptor& item, const SetupItemAdaptor& other, bool isForXml) {
    // With `isForXml`, a difference in a value that neither item would write is ignored.
    // assignItem() and assignChildren() pass false, as there even unwritten labels have to match.
    const auto isSame = [&](uint16_t vid) {
        return hasSameValue(vid, item, other) || (isForXml && !isInXml(vid, item) && !isInXml(vid, other));
    };
    return std::ranges::all_of(inOrder(item.getValueList(), other.getValueList()), isSame) &&
           std::ranges::all_of(inOrder(childTids(item), childTids(other)),
                               [&](uint16_t tid) { return hasSameChildren(tid, item, other, isForXml); });
}

/// Appends a copy in which values and children are sorted, so that equal items give equal texts.
void appendInOrder(SetupItemAdaptor parent, const SetupItemAdaptor& item) {
    const SetupItemAdaptor copy = parent.appendItem(item.getTid());
    for (const uint16_t vid : inOrder(item.getValueList()))
        if (isInXml(vid, item)) VM5_copyValue(vid, item.storeItem(), copy.storeItem());
    for (const uint16_t tid : inOrder(childTids(item)))
        for (const SetupItemAdaptor& child : childrenInOrder(item, tid)) appendInOrder(copy, child);
}

void assignChildren(SetupItem& item, const SetupItemAdaptor& source, uint16_t tid) {
    if (hasSameChildren(tid, item.storeItem(), source, false)) return;
    // References belong together by number and not by index, so all of them are removed and copied
    // anew. Other children are reused: with three in the item and two in `source`, the last is
    // removed and the first two are assigned.
    const uint32_t kept = tid == TID_REFERENCE ? 0 : source.itemCount(tid);
    while (item.itemCount(tid) > kept) item.removeItemAt(tid, item.itemCount(tid) - 1);
    for (uint32_t index = 0; index < source.itemCount(tid); ++index) {
        if (const auto child = item.itemAt(tid, index))
            assignItem(*child, source.getItem(tid, index));
        else
            item.appendCopyOf(source.getItem(tid, index));
    }
}

bool isBlank(const SetupItemAdaptor& item) {
    return item.getValueList().empty() && childTids(item).empty();
}

// ---- Where two items differ: `others` has the stored contents, `replaced` those of the readable elements

bool isSameReference(const SetupItemAdaptor& reference, const SetupItemAdaptor& other) {
    // Two absent references are the same, and an absent one differs from a present one.
    // holdsSame() is only reached when both exist.
    return bool(reference) == bool(other) && (!reference || holdsSame(reference, other));
}

void appendOtherReferences(const SetupItemAdaptor& target, const SetupItemAdaptor& item,
                           const SetupItemAdaptor& other) {
    for (const SetupItemAdaptor& reference : childrenInOrder(item, TID_REFERENCE))
        if (!isSameReference(reference, other.findReferenceItem(referenceNumberOf(reference))))
            appendInOrder(target, reference);
}

// Puts both versions of a difference side by side. If a value is 10 in `item` and 20 in `made`,
// `others` gets 10 and `replaced` 20. If only `made` has it, only `replaced` gets it, which
// replace() takes as a deletion.
void separate(const SetupItemAdaptor& item, const SetupItemAdaptor& made, SetupItemAdaptor others,
              SetupItemAdaptor replaced, const LeftOut& leftOut) {
    for (const uint16_t vid : inOrder(item.getValueList(), made.getValueList())) {
        if (isListed(leftOut.vids, vid) || hasSameValue(vid, item, made)) continue;
        if (item.hasValue(vid)) VM5_copyValue(vid, item.storeItem(), others.storeItem());
        if (made.hasValue(vid)) VM5_copyValue(vid, made.storeItem(), replaced.storeItem());
    }
    appendOtherReferences(others, item, made);
    appendOtherReferences(replaced, made, item);
    for (const uint16_t tid : inOrder(childTids(item), childTids(made))) {
        if (tid == TID_REFERENCE || isListed(leftOut.tids, tid) || hasSameChildren(tid, item, made)) continue;
        // Both sides get as many children as their source has, even where a pair is equal, because
        // leaveOutEdited() and replace() go by index and count. With one child in `item` and three
        // in `made`, `others` gets one and `replaced` three, the last two of them empty.
        const uint32_t count = item.itemCount(tid), former = made.itemCount(tid);
        for (uint32_t index = 0; index < std::max(count, former); ++index) {
            // A child without a counterpart is copied whole. Nested pairs are separated with an
            // empty LeftOut, so the exclusions hold for the top item only.
            if (index >= former)
                appendInOrder(others, item.getItem(tid, index));
            else if (const SetupItemAdaptor place = replaced.appendItem(tid); index < count)
                separate(item.getItem(tid, index), made.getItem(tid, index), others.appendItem(tid), place,
                         {});
        }
    }
}

Numbers referenceNumbers(const SetupItemAdaptor& others, const SetupItemAdaptor& replaced) {
    Numbers numbers;
    for (const SetupItemAdaptor& item : {others, replaced})
        for (const SetupItemAdaptor& reference : item.childRange(TID_REFERENCE))
            numbers.push_back(referenceNumberOf(reference));
    return inOrder(numbers);
}

// `item` has the contents as they are now. What still equals `replaced` is unedited and stays in
// the rest; what differs was edited and is taken out of it.
void leaveOutEdited(SetupItemAdaptor others, SetupItemAdaptor replaced, const SetupItemAdaptor& item) {
    for (const uint16_t vid : inOrder(others.getValueList(), replaced.getValueList())) {
        // If `replaced` has 20 and the item still has 20, the difference stays; if the item has
        // 25, it goes. A value that `replaced` lacks stays in the rest only while the item lacks
        // it too.
        if (replaced.hasValue(vid) ? hasSameValue(vid, replaced, item) : !item.hasValue(vid)) continue;
        // Both sides have to go: a value left in `replaced` alone would make replace() delete the
        // edited one.
        others.deleteValue(vid);
        replaced.deleteValue(vid);
    }
    for (const uint16_t number : referenceNumbers(others, replaced)) {
        if (isSameReference(replaced.findReferenceItem(number), item.findReferenceItem(number))) continue;
        others.findReferenceItem(number).remove();
        replaced.findReferenceItem(number).remove();
    }
    for (const uint16_t tid : inOrder(childTids(others), childTids(replaced))) {
        if (tid == TID_REFERENCE) continue;
        const uint32_t former = replaced.itemCount(tid);
        if (item.itemCount(tid) != former) { // it isn't known which children are new
            others.setItemCount(tid, 0);
            replaced.setItemCount(tid, 0);
        }
        // Children of `others` from index `former` on have nothing to be compared with, so they
        // stay in the rest. After a reset above, the count is zero and the loop doesn't run.
        for (uint32_t index = 0; index < std::min<uint32_t>(others.itemCount(tid), former); ++index)
            leaveOutEdited(others.getItem(tid, index), replaced.getItem(tid, index),
                           item.getItem(tid, index));
    }
}

void replace(SetupItem& item, const SetupItemAdaptor& others, const SetupItemAdaptor& replaced) {
    for (const uint16_t vid : replaced.getValueList())
        if (!others.hasValue(vid)) item.deleteValue(vid);
    item.copyValuesFrom(others);
    for (const uint16_t number : referenceNumbers(others, replaced)) {
        if (const auto former = item.findReferenceItem(number)) former->remove();
        if (const SetupItemAdaptor reference = others.findReferenceItem(number)) item.appendCopyOf(reference);
    }
    for (const uint16_t tid : inOrder(childTids(others), childTids(replaced))) {
        if (tid == TID_REFERENCE) continue;
        const uint32_t count = others.itemCount(tid);
        while (item.itemCount(tid) > count) item.removeItemAt(tid, item.itemCount(tid) - 1);
        for (uint32_t index = 0; index < count; ++index) {
            // With a counterpart in `replaced`, `source` holds only differences, so it is applied
            // by the same method. Without one it is a full copy, and the child has to be made
            // equal to it or appended.
            const SetupItemAdaptor source = others.getItem(tid, index), former = replaced.getItem(tid, index);
            const auto child = item.itemAt(tid, index);
            if (child && former)
                replace(*child, source, former);
            else if (child)
                assignItem(*child, source);
            else
                item.appendCopyOf(source);
        }
    }
}

// ---- The XML element "stored"

std::string textOf(const SetupItemAdaptor& item) {
    std::string text = Velmora5::storeItemToXml(item.storeItem());
    // write() puts two of these texts one after the other, and an XML declaration may stand only
    // at the very start. The search begins at 1 to skip the declaration's own bracket.
    if (text.starts_with("<?")) text.erase(0, text.find('<', 1));
    while (text.ends_with('\n') || text.ends_with('\r')) text.pop_back();
    return text;
}

void writeNumbers(quor::Archive& archive, std::string_view attribute, const Numbers& numbers) {
    quor::StringList texts;
    for (const uint16_t number : numbers) texts.push_back(quor::formatInteger(number));
    quor::String text = quor::join(texts, " ");
    if (!numbers.empty()) archive.serializeAttribute(attribute, text);
}

Numbers readNumbers(quor::Archive& archive, std::string_view attribute) {
    quor::String text;
    archive.serializeAttribute(attribute, text);
    Numbers numbers;
    for (const quor::String& word : quor::split(text, " "))
        if (!word.empty()) numbers.push_back(quor::requireNumber<uint16_t>(word));
    return numbers;
}

} // namespace

// `others` is created inside `store`, which works because `store` is declared first and so
// initialized first. `replaced` stays empty here, and write(), yieldTo() and applyTo() choose
// their way by that.
StoredRest::StoredRest(const SetupItemAdaptor& item, const SetupItemAdaptor& made, const LeftOut& leftOut)
    : others(Velmora5::appendItem(store.root(), item.getTid())) {
    compareValues(item, made, leftOut);
    compareChildren(item, made, leftOut);
    compareReferences(item, made);
}

StoredRest StoredRest::withReplaced(const SetupItemAdaptor& item, const SetupItemAdaptor& made,
                                    const LeftOut& leftOut) {
    if (!made) return {item, made, leftOut};
    StoredRest rest(item.getTid());
    rest.replaced = Velmora5::appendItem(rest.store.root(), item.getTid());
    separate(item, made, rest.others, rest.replaced, leftOut);
    return rest;
}

StoredRest::StoredRest(quor::Archive& archive)
    : missingVids(readNumbers(archive, "without_values")),
      missingTids(readNumbers(archive, "without_items")),
      missingReferences(readNumbers(archive, "without_references")) {
    const std::string text = archive.readUtf8().value_or(std::string());
    if (text.find('<') == std::string::npos) return;
    Velmora5::readItemXml(store.root(), text);
    // Both items have the same TID, so the first type finds them. Their order is the one in which
    // write() puts them out: `others`, then `replaced`.
    if (const Numbers tids = Velmora5::getTypeList(store.root()); !tids.empty()) {
        others = Velmora5::getItemAt(store.root(), tids.front(), 0);
        replaced = Velmora5::getItemAt(store.root(), tids.front(), 1);
    }
}

void StoredRest::compareValues(const SetupItemAdaptor& item, const SetupItemAdaptor& made,
                               const LeftOut& leftOut) {
    for (const uint16_t vid : inOrder(item.getValueList(), made.getValueList())) {
        if (isListed(leftOut.vids, vid) || hasSameValue(vid, item, made)) continue;
        if (item.hasValue(vid))
            VM5_copyValue(vid, item.storeItem(), others.storeItem());
        else
            missingVids.push_back(vid);
    }
}

void StoredRest::compareChildren(const SetupItemAdaptor& item, const SetupItemAdaptor& made,
                                 const LeftOut& leftOut) {
    for (const uint16_t tid : inOrder(childTids(item), childTids(made))) {
        if (tid == TID_REFERENCE || isListed(leftOut.tids, tid) || hasSameChildren(tid, item, made)) continue;
        if (item.itemCount(tid) == 0) missingTids.push_back(tid);
        // All children of a differing type are copied, not just those that differ, because
        // assignChildren() later matches them by index and removes the surplus.
        for (const SetupItemAdaptor& child : childrenInOrder(item, tid)) appendInOrder(others, child);
    }
}

void StoredRest::compareReferences(const SetupItemAdaptor& item, const SetupItemAdaptor& made) {
    for (const SetupItemAdaptor& reference : childrenInOrder(item, TID_REFERENCE))
        if (!made || !holdsSame(reference, made.findReferenceItem(referenceNumberOf(reference))))
            appendInOrder(others, reference);
    for (const SetupItemAdaptor& reference : childrenInOrder(made, TID_REFERENCE))
        if (!item.findReferenceItem(referenceNumberOf(reference)))
            missingReferences.push_back(referenceNumberOf(reference));
}

bool StoredRest::isEmpty() const {
    return isBlank(others) && isBlank(replaced) && missingVids.empty() && missingTids.empty() &&
           missingReferences.empty();
}

void StoredRest::write(quor::Archive& archive) const {
    writeNumbers(archive, "without_values", missingVids);
    writeNumbers(archive, "without_items", missingTids);
    writeNumbers(archive, "without_references", missingReferences);
    // With `replaced`, `others` is written even if it is blank: `replaced` may tell of deletions,
    // and it is recognized only as the second item when read.
    if (isBlank(others) && !replaced) return;
    archive.beginCData();
    archive.writeUtf8(textOf(others) + (replaced ? textOf(replaced) : std::string()));
    archive.endCData();
}

void StoredRest::yieldTo(const SetupItem& item) {
    if (replaced) leaveOutEdited(others, replaced, item.storeItem());
}

void StoredRest::applyTo(SetupItem& item) const {
    if (replaced) return replace(item, others, replaced);
    for (const uint16_t vid : missingVids) item.deleteValue(vid);
    for (const uint16_t tid : missingTids) item.deleteItems(tid);
    for (const uint16_t number : missingReferences)
        if (const auto reference = item.findReferenceItem(number)) reference->remove();
    if (!others) return;
    item.copyValuesFrom(others);
    for (const uint16_t tid : childTids(others))
        if (tid != TID_REFERENCE) assignChildren(item, others, tid);
    // `others` has only the references that differ. assignChildren() would remove all other
    // references of the item, so each is exchanged singly by its number.
    for (const SetupItemAdaptor& reference : others.childRange(TID_REFERENCE)) {
        if (const auto former = item.findReferenceItem(referenceNumberOf(reference))) former->remove();
        item.appendCopyOf(reference);
    }
}

void assignItem(SetupItem& item, const SetupItemAdaptor& source) {
    if (holdsSame(item.storeItem(), source, false)) return;
    item.deleteValuesExcept(source.getValueList());
    item.copyValuesFrom(source);
    // The item's own types are included, so that children of a type that `source` lacks are
    // removed: their `kept` is 0.
    for (const uint16_t tid : inOrder(item.getTypeList(), childTids(source)))
        assignChildren(item, source, tid);
}
