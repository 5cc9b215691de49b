/*
 * Presents the LED states stored in a condition as a table with a row for each rule-editable LED
 * and a column for each value. A row is a position in layout.ruleEditable and is turned into an
 * LED index before a state is looked up. Reading accepts a missing state as zeros, while the
 * setters go through defineState(), which adds the state first. Cells, form properties and the
 * archive all end in these same paths, so a rule added there holds for each of them. The property
 * sets are kept by row and refreshed when the model reports a change.
 */
#include "features/leds/led_states_model.h"

#include "features/leds/led_channel_policy.h"
#include "features/leds/led_rule_items.h"
#include "framework/serial/archive/archive.h"
#include "setup/channels/setup_channel.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/item_references.h"
#include "widgets/grid/colour_cell_renderer.h"
#include "widgets/properties/integer_policies.h"

using quor::ModelIndex;
using quor::String;
using quor::translate;
using quor::ValueRole;

namespace {

// The order must match LEDStatesModel::Column, because a column's number is the index here. The
// channel's vid is 0 since the channel is stored as the reference RID_INPUT, so valueAt() and
// setValueAt() must not be called for that column.
constexpr struct {
    const char* title;
    const char* name;
    const char* label;
    const char* description;
    uint16_t vid;
} stateColumns[] = {
    {"Colour", "colour", "Colour", "", VID_FILL_COLOUR},
    {"Colour Channel", "channel", "Channel", "Channel for Direct Drive colour", 0},
    {"Flash Colour", "flash_colour", "Flash Colour", "", VID_FLASH_COLOUR},
    {"Flash Rate [ms]", "flash_rate", "Flash Rate [ms]", "", VID_MILLISECS},
};

bool isStateColumn(int column) {
    return column >= 0 && column < int(std::size(stateColumns));
}

bool holdsColour(int column) {
    return column == LEDStatesModel::ColourColumn || column == LEDStatesModel::FlashColourColumn;
}

// Needs a column that passed isStateColumn(), as the index isn't checked here. The name stays
// untranslated, unlike the label and the description.
std::shared_ptr<const PropInfo> statePropertyInfo(int column) {
    const auto& texts = stateColumns[column];
    return std::make_shared<PropInfo>(
        quor::PropertyDescription(texts.name, translate(texts.label), translate(texts.description)),
        PropCategory{translate("General"), "general", {}});
}

} // namespace

// An invalid condition counts as one without states. The state is found by its VID_IDNUM, so its
// position among the condition's items doesn't matter.
quor::RCPtr<SetupItem> findLedState(const SetupItem& condition, uint16_t led) {
    return condition.isValid() ? condition.findLocal<uint16_t>(TID_STATE, VID_IDNUM, led) : nullptr;
}

// The colours are built from the layout, so `layout` has to stay declared before `colours`.
LEDStatesModel::LEDStatesModel(Item item)
    : LEDConditionTable(std::move(item)),
      layout(ledLayoutFor(*condition())),
      colours(std::make_shared<LEDColourModel>(layout)) {
    // Only rows whose properties were requested have an entry in `sets`, so the others cost
    // nothing here.
    changed.connect(this, [this] {
        for (auto& [row, set] : sets) set.refresh();
    });
}

// ---- LEDs and their states

const DisplayLED* LEDStatesModel::ledRecord(int row) const {
    // ruleEditable holds positions in layout.items: with {4, 6}, row 1 gives item 6. Other methods
    // use the null result as their check of the row.
    return row >= 0 && row < rowCount() ? &layout.items.at(layout.ruleEditable[row]) : nullptr;
}

int LEDStatesModel::firstDrivenRow() const {
    // The mask belongs to the condition's parent, not to the condition itself. A result of 0 can
    // mean that the first row matched or that no row did.
    const auto mask = condition()->getParent()->getValueOr<uint64_t>(VID_BITMASK_64, 0);
    for (int row = 0; row < rowCount(); ++row)
        if (mask & ledBit(ledRecord(row)->index)) return row;
    return 0;
}

LEDStatesModel::Item LEDStatesModel::stateOfRow(int row) const {
    const DisplayLED* const led = ledRecord(row);
    return led ? findLedState(*condition(), led->index) : nullptr;
}

// Returns null for UINT16_MAX and for an invalid condition. An existing state is returned before
// the undo scope opens, so the scope covers only a real addition.
LEDStatesModel::Item LEDStatesModel::defineState(uint16_t led) {
    if (led == UINT16_MAX || !condition()->isValid()) return nullptr;
    if (const Item state = findLedState(*condition(), led)) return state;
    const String name = led < layout.items.size() ? layout.items[led].name.text() : String();
    const SetupUndoScope scope(*condition(), translate("Define LED %0").arg(name));
    const Item state = condition()->appendItem(TID_STATE);
    state->insertValueT<uint16_t>(VID_IDNUM, led);
    state->insertValueT<uint16_t>(VID_FILL_COLOUR, 0);
    return state;
}

// A missing state reads as 0, so that showing a row doesn't add an item. A colour is normalised
// with the row's own list, so the result can differ from the stored code.
uint16_t LEDStatesModel::valueAt(int row, int column) const {
    const Item state = stateOfRow(row);
    const uint16_t value = state ? state->getValueOr<uint16_t>(stateColumns[column].vid, 0) : 0;
    return holdsColour(column) ? coloursForRow(row)->normalizeCode(value) : value;
}

// Needs a row with an LED and a valid condition, since the results of ledRecord() and
// defineState() are used unchecked. A state is added even if the value is 0.
void LEDStatesModel::setValueAt(int row, int column, uint16_t value) {
    const uint16_t stored = holdsColour(column) ? coloursForRow(row)->normalizeCode(value) : value;
    defineState(ledRecord(row)->index)->changeValueT<uint16_t>(stateColumns[column].vid, stored);
}

LEDStatesModel::Item LEDStatesModel::channelOfRow(int row) const {
    const Item state = stateOfRow(row);
    return state ? state->getReference(RID_INPUT) : nullptr;
}

std::optional<LostChannel> LEDStatesModel::lostChannelOfRow(int row) const {
    const Item state = stateOfRow(row);
    return state ? findLostChannel(*state, RID_INPUT) : std::nullopt;
}

// Clears only rows that are selected in all columns and have a state. If row 2 is selected in all
// four columns and row 3 in just one, only row 2 is cleared. The state items stay in the condition
// with their values reset.
bool LEDStatesModel::eraseSelection(const quor::ModelSelection& selection) {
    std::vector<int> rows = selection.rows();
    std::erase_if(rows, [&](int row) {
        for (int column = 0; column < columnCount(); ++column)
            if (!selection.contains({row, column})) return true;
        return !stateOfRow(row);
    });
    // Returning before the scope opens keeps a selection with nothing to clear out of the undo
    // history.
    if (rows.empty()) return false;
    const SetupUndoScope scope(*condition(), translate("Clear LEDs"));
    for (const int row : rows) {
        stateOfRow(row)->setReference(RID_INPUT, nullptr);
        for (const int column : {ColourColumn, FlashColourColumn, FlashRateColumn})
            setValueAt(row, column, 0);
    }
    return true;
}

// ---- Colours

std::shared_ptr<LEDColourModel> LEDStatesModel::coloursForRow(int row) const {
    const DisplayLED* const led = ledRecord(row);
    if (!led || !led->fixedColour) return colours;
    // LEDs with the same fixed colour share one list, which is made on first use. The cache is
    // mutable because const methods such as getText() come through here.
    std::shared_ptr<LEDColourModel>& list = singleColours[*led->fixedColour];
    if (!list) {
        list = std::make_shared<LEDColourModel>();
        list->addColour({translate("OFF"), 0, {}});
        list->addColour({translate("ON"), *led->fixedColour, colours->rgbaOfCode(*led->fixedColour)});
    }
    return list;
}

// Compares each stored colour with the normalised one that the table shows, and writes only where
// they differ. Rows without a state are skipped, as setValueAt() would add one.
void LEDStatesModel::normaliseSingleColours() {
    SetupUndoScope scope(condition()->getSetup(), SetupUndoScope::Mode::Dormant);
    for (int row = 0; row < rowCount(); ++row) {
        const Item state = stateOfRow(row);
        for (const int column : {ColourColumn, FlashColourColumn}) {
            const uint16_t shown = valueAt(row, column);
            if (!state || state->getValueOr<uint16_t>(stateColumns[column].vid, 0) == shown) continue;
            // Called just before a write, so that nothing is amended when all colours are already
            // right.
            scope.amend();
            setValueAt(row, column, shown);
        }
    }
}

std::optional<quor::ColourRgba> LEDStatesModel::cellColour(const ModelIndex& index) const {
    if (!holdsColour(index.column())) return std::nullopt;
    return coloursForRow(index.row())->rgbaOfCode(valueAt(index.row(), index.column()));
}

quor::RCPtr<qwx::IGridCellRenderer> LEDStatesModel::renderer() const {
    return new qwx::ColourGridCellRenderer(
        [model = quor::GuardedPtr<const LEDStatesModel>(this)](const qwx::GridCellRenderInfo& info) {
            return model ? model->cellColour({info.row, info.column}) : std::nullopt;
        });
}

// ---- Properties

quor::RCPtr<quor::Property> LEDStatesModel::createProperty(int row, int column) {
    // The accessors below keep the row number and look the state up at each call, so a property
    // made before its state exists still works afterwards.
    if (!ledRecord(row) || !isStateColumn(column)) return nullptr;
    const auto info = statePropertyInfo(column);
    if (column == ChannelColumn) {
        using Channel = LEDChannelPolicy::Value;
        return makeProperty(
            info,
            [this, row] { return Channel(channelOfRow(row) ? channelOfItem(channelOfRow(row)) : nullptr); },
            [this, row](const Channel& chosen) {
                defineState(ledRecord(row)->index)
                    ->setReference(RID_INPUT, chosen ? chosen->item() : nullptr);
            },
            LEDChannelPolicy(condition()->getSetup(),
                             {[this, row] { return lostChannelOfRow(row).value_or(LostChannel()).name; },
                              [this, row](const String& name) {
                                  setReferenceByName(*defineState(ledRecord(row)->index), RID_INPUT,
                                                     TID_OUTPUT, name);
                              }}));
    }
    const auto get = [this, row, column] { return valueAt(row, column); };
    const auto set = [this, row, column](uint16_t value) { setValueAt(row, column, value); };
    if (holdsColour(column)) return makeProperty(info, get, set, LEDColourPropertyPolicy(coloursForRow(row)));
    return makeProperty(info, get, set, quor::BoundedIntPolicy::fullRange<uint16_t>());
}

Properties& LEDStatesModel::rowProperties(int row) {
    // The properties are built only on the first request for a row. Elements of a std::map don't
    // move, so returned references stay valid when other rows are added. A row without an LED gets
    // an empty set.
    const auto [place, isNew] = sets.try_emplace(row);
    for (int column = 0; isNew && ledRecord(row) && column < columnCount(); ++column)
        place->second.addProperty(statePropertyInfo(column), createProperty(row, column));
    return place->second;
}

void LEDStatesModel::serialize(quor::Archive& archive) {
    if (archive.isLoading()) {
        for (quor::ArchiveSection element("led", archive); element.next();) {
            uint16_t led = UINT16_MAX;
            archive.serializeAttribute("id", led);
            // Defined before the values are read, so that a state saved with nothing but default
            // values comes back too.
            defineState(led);
            // For an id without a row, the search ends at the row count, whose property set is
            // empty. With ruleEditable {4, 6}, id 6 gives row 1 and id 7 gives row 2.
            const auto row = std::ranges::find(layout.ruleEditable, led) - layout.ruleEditable.begin();
            rowProperties(int(row)).tree().serializeFlat(archive);
        }
        return;
    }
    for (int row = 0; row < rowCount(); ++row) {
        // Rows without a state are left out, so that loading doesn't add states for them.
        if (!stateOfRow(row)) continue;
        const quor::ArchiveScope element("led", archive);
        uint16_t led = ledRecord(row)->index;
        archive.serializeAttribute("id", led);
        rowProperties(row).tree().serializeFlat(archive);
    }
}

// ---- The table

String LEDStatesModel::getText(const ModelIndex& index, ValueRole role) const {
    const int row = index.row();
    if (role != ValueRole::Text || !ledRecord(row) || !isStateColumn(index.column())) return {};
    // Without this check, an invalid condition would show defaults such as "Off", because
    // valueAt() reads a missing state as 0.
    if (!condition()->isValid()) return {};
    if (index.column() == ChannelColumn)
        return channelOfRow(row) ? channelOfRow(row)->getString(VID_NAME)
                                 : lostChannelText(lostChannelOfRow(row));
    const uint16_t value = valueAt(row, index.column());
    if (holdsColour(index.column())) return coloursForRow(row)->entryOfCode(value).name;
    return value ? quor::toString(value) : translate("Off");
}

String LEDStatesModel::getHeaderText(int column, const ModelIndex&) const {
    return isStateColumn(column) ? translate(stateColumns[column].title) : String();
}

String LEDStatesModel::getRowText(int row, const ModelIndex&) const {
    return ledRecord(row) ? ledRecord(row)->name.text() : String();
}

quor::Variant LEDStatesModel::getRowHeaderValue(const ModelIndex& index, ValueRole role) const {
    const DisplayLED* const led = ledRecord(index.row());
    if (led && role == ValueRole::SecondText) return led->description.text();
    return Model::getRowHeaderValue(index, role);
}

int LEDStatesModel::rowCount(const ModelIndex& parent) const {
    // The table is flat, so a row has no rows below it.
    return parent.isNull() ? int(layout.ruleEditable.size()) : 0;
}

int LEDStatesModel::columnCount(const ModelIndex&) const {
    return int(std::size(stateColumns));
}
