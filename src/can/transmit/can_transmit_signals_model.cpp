/*
 * Turns a message's sent signals into table rows whose cells read, and where allowed change, the
 * signal itself. A column is put together in two steps: plainColumn supplies texts, sort keys and
 * editors, then makeColumn adds the heading and the colours. The getters run later, when the table
 * asks for a cell, so they hold copies of what they need. The names in the identifier column and
 * the overlap colour are not worked out there: they come from the map that setMessage fills, so it
 * has to run again after a change or those cells show old results.
 */
#include "can/transmit/can_transmit_signals_model.h"

#include "can/layout/can_cell_colours.h"
#include "can/layout/can_message_layout.h"
#include "can/layout/row_columns.h"
#include "can/transmit/can_transmit_signal_properties.h"
#include "framework/base/exception.h"
#include "framework/base/numbers.h"
#include "framework/base/translate.h"
#include "maths/unit_selector.h"
#include "maths/units_editor.h"
#include "setup/model/setup.h"
#include "setup/pickers/channel_cell_editor.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/variant_graphics.h"
#include "widgets/inputs/text_edit.h"

using quor::String;
using quor::translate;
using quor::ValueRole;
using quor::Variant;
using quor::units::UnitID;

namespace {

using Sent = CanTransmitSignal;
using SentColumn = ItemListModel::Column;
using SentRow = ItemListModel::Row;
using SentCell = quor::FieldTraitsEditorParams;

// The base of the other column builders, which add sort keys, icons or edit limits to the result.
// `text` may be a lambda, a function or a member function such as &Sent::unitsText, as it is
// handed on to ofRow unchanged.
template <class Text, class MakeEditor>
SentColumn sentColumn(Text text, MakeEditor makeEditor) {
    SentColumn column;
    column.textGetter = ofRow<Sent>(text);
    editCells<Sent>(column, makeEditor);
    return column;
}

template <class MakeEditor>
SentColumn sentNumberColumn(uint16_t (Sent::*get)() const, MakeEditor makeEditor) {
    SentColumn column =
        sentColumn([get](const Sent& signal) { return quor::formatInteger((signal.*get)()); }, makeEditor);
    // As texts, "10" would come before "9", so the sort key is the number. An int holds any
    // uint16_t without loss.
    column.roleGetters[ValueRole::SortKey] =
        ofRow<Sent>([get](const Sent& signal) { return Variant(int((signal.*get)())); });
    return column;
}

// Serves four columns: `scaling` picks the DBC or the inverse scaling, `part` picks its factor or
// offset, and `set` writes the same value back. The three must match, or an edit would change a
// different value from the one shown.
SentColumn sentScaleColumn(CanScaling (Sent::*scaling)() const, double CanScaling::* part,
                           void (Sent::*set)(double) const) {
    // Rounds only the cell's text: 1.23456789 is shown as 1.23457. The editor and the sort key get
    // the full value, so opening a cell loses no digits.
    constexpr int shownDigits = 6;
    const auto get = [=](const Sent& signal) { return (signal.*scaling)().*part; };
    SentColumn column =
        sentColumn([get](const Sent& signal) { return quor::formatDouble(get(signal), 'g', shownDigits); },
                   [=](const Sent& signal, const SentCell& cell) {
                       // bind_front keeps its own copy of the signal, so the setter still works
                       // after this lambda has returned, when the user finishes the edit.
                       return quor::createDoubleEdit(cell, get(signal), std::bind_front(set, signal));
                   });
    column.roleGetters[ValueRole::SortKey] =
        ofRow<Sent>([get](const Sent& signal) { return Variant(get(signal)); });
    return column;
}

// The order of the tests matters. A lost channel is named first, so that the user sees what is
// missing. A type that needs a channel takes the second branch even if none is set. What remains
// are values without a channel, shown as the type's name in braces, for example "{Hour}".
String sentChannelText(const Sent& signal) {
    if (const std::optional<LostChannel> lost = signal.lostSourceChannel()) return lostChannelText(lost);
    if (signal.sourceChannel() || signal.typeInfo().isFedByChannel())
        return signal.sourceChannelDisplayName();
    return String("{%0}").arg(canTransmitTypeName(signal.type()));
}

SentColumn sentChannelColumn() {
    SentColumn column = sentColumn(sentChannelText, [](const Sent& signal, const SentCell& cell) {
        return createChannelEdit(cell, signal.item()->getSetup(), signal.sourceChannel(),
                                 std::bind_front(&Sent::setSourceChannel, signal),
                                 {.filter = canTransmitSourceFilter, .lost = signal.lostSourceChannel()});
    });
    column.showsIcon = true;
    // The icon is found once, when the column is made, and the getter keeps it; otherwise it would
    // be looked up for each cell that is drawn.
    column.roleGetters[ValueRole::Icon] = [icon = FindThemedPng("can-signal")](const SentRow&) {
        return qwx::toVariant(icon);
    };
    return column;
}

// In a DBC message, length, encoding and byte order belong to the signal, so a type name such as
// "Unsigned Int16 LE" could contradict them. Such a signal is shown as "Channel", unless
// isNamedByEncoding() is true.
SentColumn sentTypeColumn() {
    return sentColumn(
        [](const Sent& signal) {
            return signal.isDbcSignal() && !signal.isNamedByEncoding() ? translate("Channel")
                                                                       : canTransmitTypeName(signal.type());
        },
        [](const Sent& signal, const SentCell& cell) {
            // Preselects chosenTypeOf() and not type(), because the stored type of a DBC signal
            // may not be among the choices offered.
            return quor::createChoiceBox(cell, canTransmitTypeChoices(signal.isDbcSignal()),
                                         chosenTypeOf(signal), std::bind_front(&Sent::changeType, signal));
        });
}

// The position counts bits in a DBC message and bytes otherwise. The upper limit is read when the
// editor opens; as the box keeps the number between 0 and that limit, the cast to uint16_t cuts
// nothing off.
wxWindow* createPositionEditor(const Sent& signal, const SentCell& cell) {
    return quor::createSpinBox(cell, 0, signal.lastPosition(), signal.position(),
                               [signal](int position) { signal.setPosition(uint16_t(position)); });
}

wxWindow* createBitLengthEditor(const Sent& signal, const SentCell& cell) {
    return quor::createSpinBox(cell, 1, Sent::mostBits, signal.bitLength(),
                               [signal](int length) { signal.setBitLength(uint16_t(length)); });
}

// Other lengths can't be edited here: a byte-aligned signal has the size of its type, and a
// float's length goes with its encoding.
SentColumn sentBitLengthColumn() {
    SentColumn column = sentNumberColumn(&Sent::bitLength, createBitLengthEditor);
    editOnlyWhere<Sent>(column, [](const Sent& signal) { return signal.isDbcSignal() && !signal.isFloat(); });
    return column;
}

SentColumn sentEncodingColumn() {
    quor::ChoicePolicy<CanDataType> choices = canTransmitEncodingChoices();
    // Sorts before the lambdas below copy the list, so the cell texts and the choice box use the
    // same sorted copy.
    std::ranges::sort(choices.choices, {}, [](const auto& choice) { return choice.second; });
    SentColumn column = sentColumn(
        [choices](const Sent& signal) {
            // Both a byte-aligned signal and a data type without a text among the choices end up
            // as "-", so the cell is never blank.
            const String text = signal.isDbcSignal() ? choices.toText(signal.dbcDataType()) : String();
            return text.empty() ? String("-") : text;
        },
        [choices](const Sent& signal, const SentCell& cell) {
            return quor::createChoiceBox(cell, choices, signal.dbcDataType(),
                                         std::bind_front(&Sent::setDbcDataType, signal));
        });
    editOnlyWhere<Sent>(column, &Sent::isDbcSignal);
    return column;
}

// Unlike the encoding, the byte order is also shown for byte-aligned signals, but it can be
// changed only in DBC messages.
SentColumn sentByteOrderColumn() {
    const quor::ChoicePolicy<quor::CanEndian> choices = canTransmitByteOrderChoices();
    SentColumn column =
        sentColumn([choices](const Sent& signal) { return choices.toText(signal.byteOrder()); },
                   [choices](const Sent& signal, const SentCell& cell) {
                       return quor::createChoiceBox(cell, choices, signal.byteOrder(),
                                                    std::bind_front(&Sent::setByteOrder, signal));
                   });
    editOnlyWhere<Sent>(column, &Sent::isDbcSignal);
    return column;
}

wxWindow* createConversionEditor(const Sent& signal, const SentCell& cell) {
    return qtr::createUnitsEdit(cell, signal.units(), signal.item()->getSetup().getUnitSystem(),
                                std::bind_front(&Sent::setUnits, signal));
}

// The signal stores its export units as text, so they are parsed for the editor and turned back
// into text when the user has chosen.
wxWindow* createExportUnitsEditor(const Sent& signal, const SentCell& cell) {
    return qtr::createUnitsEdit(cell, UnitID::fromText(signal.exportUnits()),
                                signal.item()->getSetup().getUnitSystem(),
                                [signal](const UnitID& units) { signal.setExportUnits(units.toText()); });
}

// Edits the identifier stored in the signal, which may be empty, while the cell shows the name
// that setMessage took from the message. The two can therefore differ when the editor opens.
wxWindow* createIdentifierEditor(const Sent& signal, const SentCell& cell) {
    wxWindow* const editor =
        quor::createTextEdit(cell, signal.identifier(), std::bind_front(&Sent::setIdentifier, signal));
    dynamic_cast<qwx::TextEdit&>(*editor).setValidator(new CanTransmitIdentifierValidator);
    return editor;
}

// Grey marks what the user didn't set or can't change. A read-only signal is grey in all columns.
// An identifier is grey if the signal has none of its own, as the name shown then comes from the
// message; a channel cell is grey if the type takes no channel, as with "{Hour}".
bool isSentCellGrey(const Sent& signal, int id) {
    return signal.isReadOnly() ||
           (id == CanTransmitSignalsModel::Identifier && signal.identifier().empty()) ||
           (id == CanTransmitSignalsModel::Channel && !signal.typeInfo().isFedByChannel());
}

} // namespace

CanTransmitSignalsModel::CanTransmitSignalsModel() {
    eraseOneName = eraseSeveralName = translate("Delete CAN transmit signals");
    // Makes only the columns that are shown by default; the others can be made later with
    // makeColumn.
    for (const int id : defaultColumns(CanTransmitFormat::ByteAligned).shownIds())
        traits().columns.push_back(makeColumn(id, CanTransmitFormat::ByteAligned));
}

// Read-only signals are skipped without a message, so erasing a mixed selection removes just the
// ones that may be changed.
void CanTransmitSignalsModel::eraseItem(SetupItem& item) {
    const Sent signal(&item);
    if (!signal.isReadOnly()) signal.remove();
}

// ---- Columns

ColumnChoice CanTransmitSignalsModel::defaultColumns(CanTransmitFormat format) {
    // Names the `false` in the lists below: such a column is available, but not shown at first.
    // The order of the entries is the order of the columns, and is independent of the stored
    // column numbers.
    constexpr bool hidden = false;
    if (format == CanTransmitFormat::Dbc)
        return {{{Channel},
                 {Identifier},
                 {Summary},
                 {Type},
                 {Position},
                 {BitLength},
                 {Encoding, hidden},
                 {ByteOrder, hidden},
                 {DbcScalar},
                 {DbcOffset},
                 {ExportUnits},
                 {Units, hidden},
                 {Scalar, hidden},
                 {Offset, hidden}}};
    // Bit length, encoding and byte order are not even offered here, since the type settles all
    // three in a byte-aligned message.
    return {{{Channel},
             {Identifier},
             {Summary},
             {Type},
             {Position},
             {Scalar},
             {Offset},
             {Units},
             {ExportUnits},
             {DbcScalar, hidden},
             {DbcOffset, hidden}}};
}

// The id is the index into the table, so a new ColumnId needs an entry at the same place. For
// example, id 2 in a DBC message gives the title "Start Bit" and the help key
// "CanTransmitSignalsModel/position". A null key gives an empty one, without the prefix.
CanTransmitSignalsModel::Heading CanTransmitSignalsModel::headingOf(int id, CanTransmitFormat format) {
    constexpr const char* number = "99999999999";
    constexpr const char* unit = "aaaaaaa:bbbbbb";
    const bool isDbc = format == CanTransmitFormat::Dbc;
    const struct {
        const char *title, *helpKey, *sample;
    } headings[] = {
        // in the order of the column ids
        {"Channel", "channel", "Long-ish Channel Name 12345678"},
        {"Type", "type", "Minutes and Seconds BE"},
        {isDbc ? "Start Bit" : "Byte Offset", "position", isDbc ? "Start BitX" : "Byte OffsetX"},
        {"Scalar (Inverse)", "Scalar", number},
        {"Offset (Inverse)", "Offset", number},
        {"Units Conversion", "Units", unit},
        {"DBC Scalar", "DbcScalar", number},
        {"DBC Offset", "DbcOffset", number},
        {"Bit Length", nullptr, "BitsXX"},
        {"Encoding", nullptr, "Unsigned Integer"},
        {"Byte Order", nullptr, "Little Endian"},
        {"Export Units", "ExportUnits", unit},
        {"Identifier", "Identifier", "Long_Signal_Identifier"},
        {"Summary", "Summary", "bit 511, 64 bits, unsigned, LE; x 0.01 + 100 [units]"},
    };
    // The table has 14 entries, so 0 to 13 pass, and 14 or a negative number throws. ids can come
    // from stored settings, so this can't be left to the compiler.
    if (id < 0 || id >= std::ssize(headings))
        throw quor::InternalException("Unknown CAN transmit signal column");
    const auto& [title, helpKey, sample] = headings[id];
    return {translate(title), helpKey ? String("CanTransmitSignalsModel/") + helpKey : String(), sample};
}

CanTransmitSignalsModel::Column CanTransmitSignalsModel::plainColumn(int id) const {
    switch (id) {
        case Channel:
            return sentChannelColumn();
        case Type:
            return sentTypeColumn();
        case Position:
            return sentNumberColumn(&Sent::position, createPositionEditor);
        case Scalar:
            return sentScaleColumn(&Sent::inverseScaling, &CanScaling::factor, &Sent::setInverseScalar);
        case Offset:
            return sentScaleColumn(&Sent::inverseScaling, &CanScaling::offset, &Sent::setInverseOffset);
        case Units:
            return sentColumn(&Sent::unitsText, createConversionEditor);
        case DbcScalar:
            return sentScaleColumn(&Sent::scaling, &CanScaling::factor, &Sent::setDbcFactor);
        case DbcOffset:
            return sentScaleColumn(&Sent::scaling, &CanScaling::offset, &Sent::setDbcOffset);
        case BitLength:
            return sentBitLengthColumn();
        case Encoding:
            return sentEncodingColumn();
        case ByteOrder:
            return sentByteOrderColumn();
        case ExportUnits:
            return sentColumn(&Sent::exportUnitsText, createExportUnitsEditor);
        case Identifier:
            return sentColumn([this](const Sent& signal) { return standingOf(signal).dbcIdentifier; },
                              createIdentifierEditor);
        // This is Summary. An unknown id doesn't get here, because makeColumn calls headingOf
        // first, and that throws.
        default:
            return {.textGetter = ofRow<Sent>(&Sent::summary),
                    .flagsGetter = [](const SentRow&) { return quor::ModelFlag::ReadOnlyCell; }};
    }
}

// Two of the getters capture `this` to look up standings, so a column must not be used after its
// model is gone.
CanTransmitSignalsModel::Column CanTransmitSignalsModel::makeColumn(int id, CanTransmitFormat format) const {
    const Heading heading = headingOf(id, format);
    Column column = plainColumn(id);
    column.columnId = id;
    column.text = heading.title;
    column.helpId = heading.helpKey;
    column.sizeText = heading.sample;
    // These three can hold texts of any length that may not fit the column, so they keep their
    // second text.
    const bool isLong = id == Channel || id == Identifier || id == Summary;
    if (!isLong) column.secondTextGetter = ofRow<Sent>([](const Sent&) { return String(); }); // no tool tip
    column.colourGetters[ValueRole::TextColour] =
        ofRow<Sent>([id](const Sent& signal) { return greyTextIf(isSentCellGrey(signal, id)); });
    column.colourGetters[ValueRole::BackgroundColour] =
        ofRow<Sent>([this, id](const Sent& signal) { return backgroundOf(signal, id); });
    return column;
}

// The first match wins. A missing channel colours the whole row. Placement faults colour only the
// columns that describe the placement, and a signal that both doesn't fit and overlaps gets the
// fault colour. An empty result leaves the normal background.
std::optional<quor::ColourRgba> CanTransmitSignalsModel::backgroundOf(const Sent& signal, int id) const {
    if (signal.typeInfo().isFedByChannel() && !signal.sourceChannel()) return faultBackground();
    if (id != Type && id != Position && id != BitLength && id != Summary) return {};
    if (!signal.isPlacementValid()) return faultBackground();
    if (standingOf(signal).isOverlapping) return overlapBackground();
    return {};
}

// ---- The message

void CanTransmitSignalsModel::setMessage(const CanTransmitMsg& message) {
    // Starts afresh, so that signals which have left the message don't keep an entry.
    standings.clear();
    const std::vector<String> identifiers = message.dbcIdentifiers();
    const std::vector<bool> overlapping = message.layout().findOverlapping();
    // The identifiers and the overlap flags are matched to the signals by index alone, so both
    // lists must have one entry for each signal, in the order of signals().
    for (size_t index = 0; const Sent& signal : message.signals()) {
        standings[signal.item()] = {identifiers[index], overlapping[index]};
        ++index;
    }
}

// A signal that setMessage hasn't seen yet counts as unnamed and not overlapping, so the table can
// be drawn before the first call.
CanTransmitSignalsModel::Standing CanTransmitSignalsModel::standingOf(const Sent& signal) const {
    const auto found = standings.find(signal.item());
    return found == standings.end() ? Standing() : found->second;
}
