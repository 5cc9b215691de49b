/*
 * Edits the entries of a text sensor, which pair a value with a text, and lists them as table
 * rows. BitStringItem is a handle to either one entry or the sensor itself; a setter called on the
 * sensor first appends an entry. BitStringRows shows the entries plus a last row that stands for
 * the sensor, so typing into that row adds an entry. Setters go through changeInStep, which keeps
 * the match mode, and in simple mode prioritize renumbers the entries by falling value after a new
 * value or text. BitStringModel picks the columns of the simple or the advanced form.
 */
#include "features/channels/editor/bit_string_model.h"

#include <algorithm>
#include <limits>

#include "framework/base/numbers.h"
#include "framework/base/translate.h"
#include "framework/models/row_places.h"
#include "framework/services/help_ids.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/panels/cell_property.h"
#include "setup/sensors/sensor_items.h"
#include "widgets/inputs/number_validators.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/properties/cell_editors.h"
#include "widgets/properties/string_policies.h"

using quor::translate;

// ---- An entry

bool BitStringItem::isEntry() const {
    return held && held->isValid() && held->getTid() == TID_GROUP;
}

bool BitStringItem::isSensor() const {
    return held && held->isValid() && held->getTid() != TID_GROUP;
}

BitStringItem BitStringItem::sensor() const {
    // An entry's sensor is its parent. An invalid or empty handle gives an empty one, which the
    // callers test for.
    return isEntry() ? BitStringItem(held->getParent()) : isSensor() ? *this : BitStringItem();
}

uint64_t BitStringItem::value() const {
    return isEntry() ? getSensorBitmask(*held) : 0;
}

uint16_t BitStringItem::priority() const {
    return isEntry() ? held->getValueOr<uint16_t>(VID_PRIORITY, 0) : 0;
}

quor::String BitStringItem::text() const {
    return isEntry() ? held->getString(VID_VARSTR) : quor::String();
}

void BitStringItem::ensureEntry() {
    // The handle itself changes from the sensor to the new entry, so a second setter on it doesn't
    // append again.
    if (isSensor()) *this = append();
}

/// Also deletes masks of other widths, which could be read instead of the new value.
void BitStringItem::setValue(uint64_t value) {
    sensor().changeInStep("Set Text Sensor Item Value", [&] {
        // Read before the change, because without a stored mode it is derived from the order of
        // the values, which the new entry or value can upset.
        const bool isSimple = matchOnValue();
        ensureEntry();
        held->deleteValue(VID_BITMASK);
        held->deleteValue(VID_BITMASK_64);
        // Holds the low 32 bits; a larger value is also stored whole. For 0x100000005, this is 5,
        // and the 64-bit value has the full number.
        held->changeValueT<uint32_t>(VID_LONG_BITMASK, uint32_t(value));
        if (value > std::numeric_limits<uint32_t>::max()) held->insertValueT<uint64_t>(VID_BITMASK_64, value);
        if (isSimple) prioritize();
    });
}

void BitStringItem::setPriority(uint16_t priority) {
    sensor().changeInStep("Set Text Sensor Item Priority", [&] {
        ensureEntry();
        held->changeValueT<uint16_t>(VID_PRIORITY, priority);
    });
}

void BitStringItem::setText(const quor::String& text) {
    sensor().changeInStep("Set Text Sensor Item Text", [&] {
        const bool isSimple = matchOnValue();
        ensureEntry();
        held->changeString(VID_VARSTR, text);
        if (isSimple) prioritize();
    });
}

// ---- The sensor

std::vector<BitStringItem> BitStringItem::entries() const {
    std::vector<BitStringItem> all;
    const auto owner = sensor().held;
    for (uint32_t index = 0; owner && index < owner->itemCount(TID_GROUP); ++index)
        all.emplace_back(owner->itemAt(TID_GROUP, index));
    return all;
}

std::vector<BitStringItem> BitStringItem::entriesByPriority() const {
    std::vector<BitStringItem> all = entries();
    // Stable, so entries of equal priority stay in the order of the setup.
    std::ranges::stable_sort(all, {}, &BitStringItem::priority);
    return all;
}

bool BitStringItem::canSimplify() const {
    // Values must not rise as priorities rise: 100, 60, 20 passes, and so do equal neighbours, but
    // 20, 60 fails. They are compared unsigned, so -1 counts as the largest.
    return std::ranges::is_sorted(entriesByPriority(), std::greater(), &BitStringItem::value);
}

bool BitStringItem::matchOnValue() const {
    const auto owner = sensor().held;
    // A stored mode wins; otherwise the order of the entries decides, and a sensor without entries
    // is simple.
    return owner && owner->hasValue(VID_KEY_ID) ? owner->getBool(VID_KEY_ID, true) : canSimplify();
}

void BitStringItem::setMatchOnValue(bool isSimple) const {
    const auto owner = sensor().held;
    if (!owner) return;
    const SetupUndoScope scope(*owner, translate("Set Text Sensor Match Mode: %0").arg(isSimple));
    owner->changeValueT<bool>(VID_KEY_ID, isSimple);
}

void BitStringItem::changeInStep(const char* stepName, const std::function<void()>& change) const {
    const BitStringItem owner = sensor();
    if (!owner.held) return;
    runAsStep(owner.held->getSetup(), translate(stepName), [&] {
        const bool wasSimple = owner.matchOnValue();
        change();
        // Stores the mode if the change would flip a derived one. Take one entry with value 20 and
        // priority 1, and append one with value 0 and priority 0: by priority the values are now
        // 0, 20, which no longer counts as simple, so true is stored.
        if (owner.matchOnValue() != wasSimple) owner.setMatchOnValue(wasSimple);
    });
}

void BitStringItem::prioritize() const {
    std::vector<BitStringItem> all = entriesByPriority();
    // The entries are sorted by priority, so a first one above 0 means that none is 0, and equal
    // priorities would be neighbours.
    const bool areNumbered =
        all.empty() || (all.front().priority() != 0 &&
                        std::ranges::adjacent_find(all, {}, &BitStringItem::priority) == all.end());
    if (areNumbered && canSimplify()) return;
    changeInStep("Prioritize Text Sensor", [&] {
        // Values 50, 100 and 20 with priorities 0, 1 and 2 become 100, 50, 20 with priorities 1,
        // 2, 3. Entries of equal value keep their former order.
        std::ranges::stable_sort(all, std::greater(), &BitStringItem::value);
        uint16_t priority = 0;
        for (const BitStringItem& entry : all) entry.held->changeValueT<uint16_t>(VID_PRIORITY, ++priority);
    });
}

BitStringItem BitStringItem::append() const {
    quor::RCPtr<SetupItem> entry;
    changeInStep("Append to Text Sensor", [&] {
        entry = sensor().held->appendItem(TID_GROUP);
        entry->insertValueT<uint32_t>(VID_LONG_BITMASK, 0);
        // Zero counts as unnumbered, so the next prioritize renumbers the sensor's entries.
        entry->insertValueT<uint16_t>(VID_PRIORITY, 0);
        entry->setString(VID_VARSTR, {});
    });
    return BitStringItem(entry);
}

BitStringItem BitStringItem::appendEntry(const quor::String& text, uint32_t value) const {
    BitStringItem entry;
    changeInStep("Append to Text Sensor", [&] {
        entry = append();
        entry.setValue(value);
        entry.setText(text);
    });
    return entry;
}

// ---- The rows

BitStringRows::~BitStringRows() {
    if (shown.item()) shown.item()->removeListener(this);
}

void BitStringRows::setSensor(const quor::RCPtr<SetupItem>& item) {
    if (item == shown.item()) return;
    if (shown.item()) shown.item()->removeListener(this);
    shown = BitStringItem(item);
    if (item) item->addListener(this);
    // onNodeEvent compares with this list, so it must match the new sensor before the first event.
    known = entries();
    notifyChanged();
}

std::vector<quor::RCPtr<SetupItem>> BitStringRows::entries() const {
    std::vector<quor::RCPtr<SetupItem>> all;
    for (int row = 0; row < entryCount(); ++row)
        all.push_back(shown.item()->itemAt(TID_GROUP, uint32_t(row)));
    return all;
}

/// Tells views how rows have moved, so that the same rows stay selected.
void BitStringRows::onNodeEvent(const SetupNodeEvent&) {
    const std::vector<quor::RCPtr<SetupItem>> before = std::exchange(known, entries());
    const auto newRow = quor::placesOfRows(before, known, [](const auto& entry) { return entry.get(); });
    const bool staysEmpty = shown.isSensor() && shown.item()->getSetup().isReplaying();
    tellMovedRows({}, [&](int row) {
        // While the setup is replaying, the last, empty row stays the last one: if 3 entries
        // become 4, row 3 moves to row 4. Otherwise newRow decides.
        return staysEmpty && row == int(before.size()) ? int(known.size()) : newRow(row);
    });
    notifyChanged();
}

void BitStringRows::setAdvanced(bool isAdvanced) {
    if (!shown.isSensor()) return;
    const SetupUndoScope scope(*shown.item(), translate("Change advanced channel text mode"));
    shown.setMatchOnValue(!isAdvanced);
}

void BitStringRows::insertNew(const quor::ModelSelection&) {
    shown.append();
    rowsInserted.emit(quor::ModelIndex(), entryCount() - 1, entryCount() - 1);
}

int BitStringRows::entryCount() const {
    return shown.isSensor() ? int(shown.item()->itemCount(TID_GROUP)) : 0;
}

int BitStringRows::rowCount(const quor::ModelIndex& parent) const {
    return parent.isNull() && shown.isSensor() ? entryCount() + 1 : 0;
}

BitStringItem BitStringRows::rowAt(const quor::ModelIndex& index) const {
    if (index.row() < 0 || index.row() >= rowCount()) return {};
    // With 3 entries, rows 0 to 2 are entries, and row 3 is the sensor, whose setters append.
    return index.row() < entryCount() ? BitStringItem(shown.item()->itemAt(TID_GROUP, uint32_t(index.row())))
                                      : shown;
}

std::vector<int> BitStringRows::entryRows(const quor::ModelSelection& selection) const {
    std::vector<int> rows = selection.rows();
    std::erase_if(rows, [this](int row) { return row < 0 || row >= entryCount(); });
    return rows;
}

bool BitStringRows::eraseSelection(const quor::ModelSelection& selection) {
    std::vector<int> rows = entryRows(selection);
    if (rows.empty()) return false;
    // Removes from the bottom up, which relies on ascending rows. With rows 1 and 3, removing 1
    // first would shift row 3 to 2, and the wrong entry would go.
    std::ranges::reverse(rows);
    shown.changeInStep("Erase text sensor items", [&] {
        for (const int row : rows) shown.item()->removeItemAt(TID_GROUP, uint32_t(row));
    });
    return true;
}

bool BitStringRows::moveSelection(const quor::ModelSelection& selection, int direction) {
    std::vector<int> rows = entryRows(selection);
    const int step = direction < 0 ? -1 : 1;
    // Starts at the end that moves ahead. Moving rows 1 and 2 down takes 2 to 3 and then 1 to 2;
    // the other order would move the same entry twice. The front row also reaches the edge first,
    // so checking it is enough.
    if (step > 0) std::ranges::reverse(rows);
    if (rows.empty() || rows.front() + step < 0 || rows.front() + step >= entryCount()) return false;
    shown.changeInStep("Move text sensor items", [&] {
        for (const int row : rows)
            shown.item()->itemAt(TID_GROUP, uint32_t(row))->moveTo(uint32_t(row + step));
    });
    return true;
}

// ---- The columns

namespace {

using BitStringColumn = quor::FieldTraitsColumn<BitStringItem>;

/// The ids under which the columns' widths are saved.
enum BitStringColumnId { TextColumn, ValueColumn, MaskColumn, PriorityColumn };

BitStringColumn bitStringColumn(BitStringColumnId id, const char* helpKey, size_t letters) {
    BitStringColumn column;
    column.text = quor::helpId(helpKey).title;
    column.helpId = helpKey;
    column.columnId = id;
    column.sizeText = std::string(letters, 'A');
    return column;
}

BitStringColumn entryTextColumn() {
    BitStringColumn column = bitStringColumn(TextColumn, "BitStringModel/Text", 19);
    column.textGetter = &BitStringItem::text;
    column.editorFactory = [](const BitStringItem& row, const quor::FieldTraitsEditorParams& cell) {
        // Shared with the callback, so that further commits of one editor change the entry that
        // the first one appended.
        const auto entry = std::make_shared<BitStringItem>(row);
        return quor::createTextEdit(cell, row.text(),
                                    [entry](const quor::String& text) { entry->setText(text); });
    };
    return column;
}

/// Makes the column of values, which may be negative.
BitStringColumn entryValueColumn() {
    BitStringColumn column = bitStringColumn(ValueColumn, "BitStringModel/Value", 9);
    column.textGetter = [](const BitStringItem& row) {
        // The stored bits are read as signed, so 0xFFFFFFFFFFFFFFFF shows as -1. The sensor's row
        // stays blank rather than showing 0.
        return row.isEntry() ? quor::toString(int64_t(row.value())) : quor::String();
    };
    column.editorFactory = [text = column.textGetter](const BitStringItem& row,
                                                      const quor::FieldTraitsEditorParams& cell) {
        const auto entry = std::make_shared<BitStringItem>(row);
        wxWindow* const edit = quor::createTextEdit(cell, text(row), [entry](const quor::String& typed) {
            if (const auto number = quor::stringToInt64(typed)) entry->setValue(uint64_t(*number));
        });
        dynamic_cast<qwx::TextEdit&>(*edit).setValidator(new qwx::IntValidator);
        return edit;
    };
    return column;
}

template <class Read, class Written>
BitStringColumn entryNumberColumn(BitStringColumnId id, const char* helpKey,
                                  Read (BitStringItem::*get)() const, void (BitStringItem::*set)(Written)) {
    BitStringColumn column = bitStringColumn(id, helpKey, 9);
    column.textGetter = [get](const BitStringItem& row) {
        return row.isEntry() ? quor::toString(uint64_t((row.*get)())) : quor::String();
    };
    column.editorFactory = [get, set](const BitStringItem& row, quor::FieldTraitsEditorParams cell) {
        cell.addRow = row.isSensor();
        // A number too large for the field is capped instead of wrapping: 70000 as a priority
        // becomes 65535, not 4464.
        return quor::createUIntEdit(
            cell, (row.*get)(), [set, entry = std::make_shared<BitStringItem>(row)](uint64_t number) {
                (*entry.*set)(Written(std::min<uint64_t>(number, std::numeric_limits<Written>::max())));
            });
    };
    return column;
}

} // namespace

BitStringModel::BitStringModel(Form form) {
    using Item = BitStringItem;
    traits().closeAfterEdit = true;
    // The simple form leaves out priorities, because in simple mode prioritize derives them from
    // the values; the advanced form shows the value unsigned, as a mask.
    if (form == Form::Simple) {
        traits().columns = {entryValueColumn(), entryTextColumn()};
    } else {
        traits().columns = {
            entryNumberColumn(MaskColumn, "BitStringModel/Mask", &Item::value, &Item::setValue),
            entryNumberColumn(PriorityColumn, "BitStringModel/Priority", &Item::priority, &Item::setPriority),
            entryTextColumn()};
    }
}
