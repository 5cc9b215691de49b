/*
 * Keeps a list of numbers with their texts, and moves it between memory, setup items and archives.
 * `load` and `save` handle the item's pairs through `loadEntry` and `saveEntry`, which must agree
 * on which values are present. `load` sorts the entries by input, while `serialize` keeps the
 * order of the archive.
 */
#include "setup/sensors/function_string.h"

#include <algorithm>

#include "framework/serial/archive/archive.h"
#include "framework/serial/archive/tagged_number_xml.h"
#include "setup/store/ids.h"
#include "setup/store/setup_item_adaptor.h"

using quor::TaggedNumber;

namespace {

FunctionString::Entry loadEntry(const SetupItemAdaptor& item) {
    FunctionString::Entry entry;
    entry.text = item.getString(VID_FTO_STRING);
    // The double is preferred, as the word can't hold fractions, negative or large numbers.
    if (const auto input = item.getValueTP<double>(VID_FTI_DOUBLE))
        entry.input = *input;
    else if (const auto word = item.getValueTP<uint16_t>(VID_FTI_WORD))
        entry.input = *word;
    else
        entry.input = 0.0;
    // Without a stored value, the output keeps the tag None, which differs from an output of 0.
    if (const auto output = item.getValueTP<double>(VID_FTO_DOUBLE)) entry.output = *output;
    return entry;
}

void saveEntry(SetupItemAdaptor item, const FunctionString::Entry& entry) {
    // The word keeps just the lowest 16 bits: 70000 becomes 4464. `loadEntry` still gets 70000
    // from the double.
    item.changeValueT<uint16_t>(VID_FTI_WORD, static_cast<uint16_t>(entry.input.toInt64()));
    item.changeValueT<double>(VID_FTI_DOUBLE, entry.input.toDouble());
    if (entry.output.tag != TaggedNumber::None)
        item.changeValueT<double>(VID_FTO_DOUBLE, entry.output.toDouble());
    else
        item.deleteValue(VID_FTO_DOUBLE);
    item.changeString(VID_FTO_STRING, entry.text);
}

} // namespace

void FunctionString::sortEntries() {
    // Entries with equal inputs stay in their order.
    std::ranges::stable_sort(entries,
                             [](const Entry& left, const Entry& right) { return left.input < right.input; });
}

bool FunctionString::load(const SetupItemAdaptor& item) {
    // The error text is replaced even if the item has no entries and false is returned.
    errorText = item.getString(VID_FTO_STRING);
    if (item.itemCount(TID_FT_IOPAIR) == 0) return false;
    entries.clear();
    for (const SetupItemAdaptor entry : item.childRange(TID_FT_IOPAIR)) entries.push_back(loadEntry(entry));
    sortEntries();
    return true;
}

void FunctionString::save(SetupItemAdaptor item) const {
    item.setItemCount(TID_FT_IOPAIR, entries.size());
    if (!errorText.empty())
        item.changeString(VID_FTO_STRING, errorText);
    else
        item.deleteValue(VID_FTO_STRING);
    for (uint32_t index = 0; index < entries.size(); ++index)
        saveEntry(item.getItem(TID_FT_IOPAIR, index), entries[index]);
}

void FunctionString::serialize(quor::Archive& archive) {
    archive.serializeAttribute("error_text", errorText);
    if (archive.isLoading()) entries.clear();
    quor::ArchiveSection element("map", archive);
    // On saving, the index is checked before `next`, so no element is begun after the last entry.
    for (size_t index = 0; (archive.isLoading() || index < entries.size()) && element.next(); ++index) {
        if (archive.isLoading()) entries.emplace_back();
        // The reference is taken after `emplace_back`, which may move the entries.
        Entry& entry = entries[index];
        quor::serializeAttributes(archive, entry.input, "a", "a_t");
        quor::serializeAttributes(archive, entry.output, "b", "b_t");
        archive.serializeAttribute("text", entry.text);
    }
}
