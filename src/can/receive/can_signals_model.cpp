/*
 * Builds the table of received CAN signals: the texts, sort keys, editors and colours of its
 * columns, the order of its rows and the warnings about signals that share bits. The functions in
 * the unnamed namespace take a column, add to it and pass it on, so the order in which they are
 * nested matters. setMessages fills `messages` and `places`, in which the filter, the sorting and
 * the warnings look up a row by its item. `overlapping` is filled later, message by message, when
 * a cell first asks for it.
 */
#include "can/receive/can_signals_model.h"

#include <algorithm>
#include <tuple>

#include "can/layout/can_cell_colours.h"
#include "can/layout/row_columns.h"
#include "can/receive/can_multiplex_spin_box.h"
#include "can/receive/can_signal_properties.h"
#include "framework/base/exception.h"
#include "framework/base/name_order.h"
#include "framework/base/numbers.h"
#include "framework/base/translate.h"
#include "maths/unit_selector.h"
#include "maths/units_editor.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/setup_channel.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/pickers/channel_filter_list_picker.h"
#include "setup/pickers/channel_scaling_picker.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/variant_graphics.h"
#include "widgets/inputs/number_validators.h"

using quor::String;
using quor::translate;
using quor::ValueRole;
using quor::Variant;

namespace {

using SignalColumn = ItemListModel::Column;
using SignalRow = ItemListModel::Row;
using SignalCell = quor::FieldTraitsEditorParams;

constexpr int narrowestFilterPicker = 30;
constexpr quor::ColourRgba wrongColour{238, 0, 0};

/// Makes a column with the width of the sample, or of the title if there is no sample.
SignalColumn titledColumn(const char* title, const char* helpKey, const char* sample = nullptr) {
    SignalColumn column;
    column.text = translate(title);
    column.helpId = String("CanSignalsModel/%0").arg(helpKey);
    // The extra letter makes a column without a sample slightly wider than its title.
    column.sizeText = sample ? String(sample) : String(column.text + "X");
    return column;
}

template <class Text, class MakeEditor>
SignalColumn editedColumn(SignalColumn column, Text text, MakeEditor makeEditor) {
    column.textGetter = ofRow<CanSetupSignal>(text);
    editCells<CanSetupSignal>(column, makeEditor);
    return column;
}

template <class Key>
SignalColumn sortedBy(SignalColumn column, Key key) {
    // std::invoke lets the key be a member function or a lambda. It is called with a signal made
    // from the row at that moment, so the sort key follows changes in the setup.
    column.roleGetters[ValueRole::SortKey] = [key](const SignalRow& item) {
        return Variant(std::invoke(key, CanSetupSignal(item)));
    };
    return column;
}

// Asks only whether the layout is hidden, while layoutColumn asks hasLayout. The conversion and
// request rate cells use this test because they don't show a place in the frame.
bool isNotSecret(const CanSetupSignal& signal) {
    return !signal.hidesLayout();
}

/// Hides the cells of a column in the rows for which the test returns false. These rows all have the same
/// sort key, so that their order doesn't reveal the hidden values.
template <class Test>
SignalColumn hiddenUnless(Test isOpen, SignalColumn column) {
    const auto isShown = ofRow<CanSetupSignal>(isOpen);
    // The present getter is captured by value before it is replaced. Capturing the column instead
    // would make the new getter call itself.
    column.textGetter = [isShown, text = column.textGetter](const SignalRow& item) {
        return isShown(item) ? text(item) : String("-");
    };
    // Covers a sort key only if the column already has one. So sortedBy has to be applied before
    // this function; a key added afterwards would still order the rows by their hidden values.
    if (const auto key = column.roleGetters.find(ValueRole::SortKey); key != column.roleGetters.end())
        key->second = [isShown, get = key->second](const SignalRow& item) {
            // The largest int64_t puts the hidden rows together behind smaller keys, for example
            // behind start bits such as 0 or 63.
            return isShown(item) ? get(item) : Variant(std::numeric_limits<int64_t>::max());
        };
    // An editor would start with the value that the "-" covers, so editing is limited by the same
    // test.
    editOnlyWhere<CanSetupSignal>(column, isOpen);
    return column;
}

SignalColumn layoutColumn(SignalColumn column) {
    return hiddenUnless(&CanSetupSignal::hasLayout, std::move(column));
}

template <class Get, class Set>
SignalColumn textColumn(SignalColumn column, Get get, Set set) {
    return editedColumn(std::move(column), get, [=](const CanSetupSignal& signal, const SignalCell& cell) {
        // std::bind_front stores a copy of the signal, so the editor can still call the setter
        // after the reference given to this function has ended.
        return quor::createTextEdit(cell, std::invoke(get, signal), std::bind_front(set, signal));
    });
}

SignalColumn signalNameColumn(const char* title, const char* helpKey) {
    SignalColumn column = textColumn(titledColumn(title, helpKey, "Long-ish Channel Name 12345678"),
                                     &CanSetupSignal::name, &CanSetupSignal::setName);
    column.secondTextGetter = ofRow<CanSetupSignal>(&CanSetupSignal::toolTip);
    column.showsIcon = true;
    // Both icons are looked up once, when the column is made, and each cell then picks one of them
    // by whether the signal has a comment.
    column.roleGetters[ValueRole::Icon] = [plain = FindThemedPng("can-signal"),
                                           noted = FindThemedPng("can-signal-info")](const SignalRow& item) {
        return qwx::toVariant(CanSetupSignal(item).comment().empty() ? plain : noted);
    };
    return column;
}

template <class Get, class Set>
SignalColumn bitsColumn(SignalColumn column, Get get, Set set, int least, int mostClassic, int mostFd) {
    // Widening to int64_t gives the sort key the same type as the one that hiddenUnless uses for
    // hidden rows.
    const auto number = [get](const CanSetupSignal& signal) { return int64_t(std::invoke(get, signal)); };
    return layoutColumn(editedColumn(
        sortedBy(std::move(column), number),
        [get](const CanSetupSignal& signal) { return quor::formatInteger(std::invoke(get, signal)); },
        [=](const CanSetupSignal& signal, const SignalCell& cell) {
            // The upper limit depends on the signal's own message, as classic and FD frames can
            // stand in the same table. It is read when the editor is made.
            return quor::createSpinBox(cell, least, signal.isCanFd() ? mostFd : mostClassic,
                                       std::invoke(get, signal),
                                       [signal, set](int bits) { std::invoke(set, signal, uint16_t(bits)); });
        }));
}

// Makes a column that shows the policy's text for a value and edits it in a choice box. The
// lambdas copy the policy, so callers may pass a temporary. No sort key is set here;
// requestRateColumn adds its own.
template <class Value, class Get, class Set>
SignalColumn choiceColumn(SignalColumn column, const quor::ChoicePolicy<Value>& policy, Get get, Set set) {
    return editedColumn(
        std::move(column),
        [=](const CanSetupSignal& signal) { return policy.toText(std::invoke(get, signal)); },
        [=](const CanSetupSignal& signal, const SignalCell& cell) {
            return quor::createChoiceBox(cell, policy, std::invoke(get, signal),
                                         std::bind_front(set, signal));
        });
}

// Makes a column for a decimal number. The number itself is the sort key, since sorting by text
// would put 10 before 9.
template <class Get, class Set>
SignalColumn scalingColumn(SignalColumn column, Get get, Set set) {
    return editedColumn(
        sortedBy(std::move(column), get),
        [get](const CanSetupSignal& signal) { return quor::formatDouble(std::invoke(get, signal)); },
        [=](const CanSetupSignal& signal, const SignalCell& cell) {
            return quor::createDoubleEdit(cell, std::invoke(get, signal), std::bind_front(set, signal));
        });
}

template <class Get, class Set>
SignalColumn checkColumn(SignalColumn column, Get get, Set set) {
    column.flags = quor::ModelFlag::CheckBox;
    column.bindCheck(
        [get](const SignalRow& item) { return Variant(int(std::invoke(get, CanSetupSignal(item)))); },
        [set](const SignalRow& item, const Variant& state) {
            const CanSetupSignal signal(item);
            // A check box is changed through this function and not through a cell editor, so
            // read-only signals have to be turned away here. The setter isn't called for them.
            if (signal.isReadOnly()) return false;
            std::invoke(set, signal, state.toBool());
            return true;
        });
    return sortedBy(std::move(column), get);
}

SignalColumn multiplexColumn() {
    SignalColumn column = editedColumn(
        titledColumn("Multiplex", "Multiplex", "Multiplexor 1234"), ofSignal(&CanSignalMultiplexing::text),
        [](const CanSetupSignal& signal, const SignalCell& cell) {
            auto* const box =
                new CanMultiplexSpinBox(cell.parent, signal.multiplexing().value(), wxBORDER_THEME);
            // Holds the value from before the edit and the setter, and is copied into both
            // handlers below, because the box lives on after this function returns.
            const quor::CellWriter<CanMultiplexor> writer(
                cell, signal.multiplexing().value(),
                std::bind_front(ofSignal(&CanSignalMultiplexing::set), signal));
            // A change in the box is passed to write, while entering it is passed to confirm.
            box->valueChanged.connect([writer](CanMultiplexor value) { writer.write(value); });
            box->entered.connect([writer](CanMultiplexor value) { writer.confirm(value); });
            box->selectAll();
            return box;
        });
    column.secondTextGetter = ofRow<CanSetupSignal>(ofSignal(&CanSignalMultiplexing::toolTip));
    // Uses the same multiplexRank as rankSignals, so this column sorts signals as the default
    // order does within one CAN ID. The key is added inside layoutColumn, which can then cover it
    // for hidden layouts.
    return layoutColumn(sortedBy(std::move(column), [](const CanSetupSignal& signal) {
        return multiplexRank(signal.multiplexing().value());
    }));
}

SignalColumn conversionColumn() {
    return hiddenUnless(
        isNotSecret, editedColumn(
                         titledColumn("Conversion", "Conversion", "Function Table XXX"),
                         [](const CanSetupSignal& signal) {
                             return ChannelScalingPicker::conversionText(channelOfItem(signal.channelItem()));
                         },
                         [](const CanSetupSignal& signal, const SignalCell& cell) {
                             // The picker gets the channel itself instead of a value and a setter,
                             // unlike the cells made with textColumn or choiceColumn.
                             return new ChannelScalingPicker(cell.parent, channelOfItem(signal.channelItem()),
                                                             translate("CAN Signal Conversion"));
                         }));
}

SignalColumn baseUnitsColumn() {
    return editedColumn(
        titledColumn("Base Units", "BaseUnits", "aaaaaaa:bbbbbb"), ofSignal(&CanSignalScaling::unitsText),
        [](const CanSetupSignal& signal, const SignalCell& cell) {
            // No undo step is needed here: setUnits makes its own, and makes none if the units
            // stay the same.
            return qtr::createUnitsEdit(cell, signal.scaling().units(),
                                        signal.channelItem()->getSetup().getUnitSystem(),
                                        std::bind_front(ofSignal(&CanSignalScaling::setUnits), signal));
        });
}

SignalColumn signalFilterColumn() {
    return editedColumn(
        titledColumn("Filter / Timeout", "Filter", "Input Timeout Fallback XXXX"),
        ofSignal(&CanSignalScaling::filterText), [](const CanSetupSignal& signal, const SignalCell& cell) {
            auto* const picker = new ChannelFilterListPicker(cell.parent, signal.scaling().filters());
            // Only the width gets a minimum; -1 leaves the height to wxWidgets.
            picker->SetMinSize({narrowestFilterPicker, -1});
            return picker;
        });
}

SignalColumn requestRateColumn() {
    const quor::ChoicePolicy<ObdiiRate> rates(
        quor::ChoiceList<ObdiiRate>{{translate("Fast"), ObdiiRate::Fast},
                                    {translate("Medium"), ObdiiRate::Medium},
                                    {translate("Slow"), ObdiiRate::Slow},
                                    {translate("Very Slow"), ObdiiRate::VerySlow}});
    SignalColumn column = choiceColumn(titledColumn("Request Rate", "OBDIIRequestRate"), rates,
                                       ofSignal(&CanSignalObdii::rate), ofSignal(&CanSignalObdii::setRate));
    // Limits the editing only. Unlike the columns made with hiddenUnless, this one still shows its
    // text for signals that hide their layout.
    editOnlyWhere<CanSetupSignal>(column, isNotSecret);
    // Sorts by the number of the enum value, so the order doesn't change with the language of the
    // texts.
    return sortedBy(std::move(column),
                    [](const CanSetupSignal& signal) { return int(signal.obdii().rate()); });
}

SignalColumn initialValueColumn() {
    SignalColumn column = editedColumn(
        titledColumn("Initial Value", "InitialValue", "99999999"),
        [](const CanSetupSignal& signal) {
            const CanSignalTiming timing = signal.timing();
            const std::optional<double> value = timing.shownInitialValue();
            // A present value is shown with its unit. Without one, initialValueText supplies the
            // "-".
            return value ? textWithUnit(*value, timing.initialValueKind()) : timing.initialValueText();
        },
        [](const CanSetupSignal& signal, const SignalCell& cell) {
            const CanSignalTiming timing = signal.timing();
            // The editor starts with the number alone, without the unit that the cell shows.
            // setInitialValueText compares the text with this same form to find out whether it was
            // changed.
            wxWindow* const edit =
                quor::createTextEdit(cell, timing.initialValueText(),
                                     std::bind_front(&CanSignalTiming::setInitialValueText, timing));
            // The kind is asked for through a function with its own copy of the timing, so it is
            // read from the setup when it is needed.
            qwx::setNumberKind(*edit, [timing] { return timing.initialValueKind(); });
            return edit;
        });
    return sortedBy(std::move(column), [](const CanSetupSignal& signal) {
        // Signals without an initial value sort before those with one, and apart from a real 0. It
        // has to be lowest(), as min() is the smallest positive double.
        return signal.timing().shownInitialValue().value_or(std::numeric_limits<double>::lowest());
    });
}

/// Adds the names of the signals that share bits with the given one. Two signals are called aliases if one of
/// them has all bits of the other.
void addOverlaps(quor::StringList& lines, const CanMessageLayout& layout, int field) {
    const std::vector<int> others = layout.overlapsOf(field);
    // Goes through the others twice, so that partial overlaps are listed before aliases. Bits 0 to
    // 7 and 4 to 11 overlap in part, while bits 0 to 7 and 0 to 3 are aliases, as the first signal
    // has all bits of the second.
    for (const bool isCrossed : {true, false}) {
        const String title = translate(isCrossed ? "Overlaps in part with:" : "Aliases:");
        bool isFirst = true;
        for (const int other : others) {
            if (layout.cross(field, other) != isCrossed) continue;
            // The title is added just before the first name of its group, so a group without names
            // gets no title.
            if (std::exchange(isFirst, false)) lines.push_back(title);
            lines.push_back(layout.fields[other].name);
        }
    }
}

} // namespace

CanSignalsModel::CanSignalsModel(CanSignalMode mode)
    : idColumn(*this, {.get = ofRow<CanSetupSignal>([](const CanSetupSignal& signal) {
                           // A signal with a hidden layout gives no ID here, so the column has
                           // nothing to show for it.
                           return signal.hasLayout() ? std::optional(signal.canId()) : std::nullopt;
                       }),
                       .set = [](const Row& item, quor::CanId id) { CanSetupSignal(item).setCanId(id); },
                       .isReadOnly = ofRow<CanSetupSignal>(&CanSetupSignal::isReadOnly)}) {
    waitsForRefresh = true;
    // Items that setMessages hasn't entered in `places` are left out, so the table has no rows
    // before the first call.
    filter = [this](const SetupItem& item) {
        const auto place = places.find(&item);
        return place != places.end() && place->second.isListed;
    };
    if (mode != CanSignalMode::Obdii) // OBD-II signals keep their order in the setup
        arrange = [this](SetupItems& listed) {
            // places.at throws for an unknown item, so this must only get items that pass the
            // filter above. The ranks come from rankSignals.
            std::ranges::sort(listed, {}, [this](const Row& item) { return places.at(item.get()).rank; });
        };
    eraseOneName = eraseSeveralName = translate("Delete CAN signals");
    for (const int id : defaultColumns(mode).shownIds()) traits().columns.push_back(makeColumn(id));
}

void CanSignalsModel::eraseItem(SetupItem& item) {
    const CanSetupSignal signal(&item);
    // Read-only signals are passed over without an error.
    if (!signal.isReadOnly()) signal.erase();
}

// ---- Columns

ColumnChoice CanSignalsModel::defaultColumns(CanSignalMode mode) {
    if (mode == CanSignalMode::Obdii) return {{{ObdiiName}, {RequestRate}}};
    ColumnChoice choice;
    // The order of this list is the order of the columns. The FD column is offered only in the
    // mode for CAN FD.
    for (const int id : {Name, Id, CanFd, StartBit, Length, ValueType, ByteOrder, Multiplex, Conversion,
                         Scalar, Offset, Reciprocal, BaseUnits, InitialValue, Filter})
        if (id != CanFd || mode == CanSignalMode::CanFd) choice.entries.push_back({id});
    return choice;
}

// Makes the part of a column that is specific to its id. makeColumn adds what the columns have in
// common, so callers should use that one.
CanSignalsModel::Column CanSignalsModel::plainColumn(int id) {
    using Signal = CanSetupSignal;
    using Bits = quor::CanBitField;
    switch (id) {
        case Name:
            return signalNameColumn("Signal", "Signal");
        case Id:
            return idColumn.make("CanSignalsModel/ID", Id);
        case StartBit:
            // Start bits count from 0, so the last one is one less than the number of bits: 63 for
            // the 8 bytes of a classic frame and 511 for the 64 bytes of an FD frame.
            return bitsColumn(titledColumn("Start Bit", "StartBit"), ofSignal(&CanSignalPlace::bitOffset),
                              ofSignal(&CanSignalPlace::setBitOffset), 0, 8 * Bits::classicBytes - 1,
                              8 * Bits::fdBytes - 1);
        case Length:
            return bitsColumn(titledColumn("Length", "Length"), ofSignal(&CanSignalPlace::bitLength),
                              ofSignal(&CanSignalPlace::setBitLength), 1, CanSignalPlace::mostBits,
                              CanSignalPlace::mostBits);
        case ValueType:
            return layoutColumn(choiceColumn(titledColumn("Value Type", "ValueType", "Unsigned Integer"),
                                             canValueTypeChoices(), ofSignal(&CanSignalPlace::dbcDataType),
                                             ofSignal(&CanSignalPlace::setDbcDataType)));
        case ByteOrder:
            return layoutColumn(choiceColumn(titledColumn("Byte Order", "ByteOrder", "Motorola BE"),
                                             canByteOrderChoices(), ofSignal(&CanSignalPlace::byteOrder),
                                             ofSignal(&CanSignalPlace::setByteOrder)));
        case Multiplex:
            return multiplexColumn();
        case Conversion:
            return conversionColumn();
        case Scalar:
            return scalingColumn(titledColumn("Scalar", "Scalar", "99999999"),
                                 ofSignal(&CanSignalScaling::multiplier),
                                 ofSignal(&CanSignalScaling::setMultiplier));
        case Offset:
            return scalingColumn(titledColumn("Offset", "Offset", "99999999"),
                                 ofSignal(&CanSignalScaling::offset), ofSignal(&CanSignalScaling::setOffset));
        case Reciprocal:
            return checkColumn(titledColumn("Reciprocal", "Reciprocal"),
                               ofSignal(&CanSignalScaling::isReciprocal),
                               ofSignal(&CanSignalScaling::setReciprocal));
        case BaseUnits:
            return baseUnitsColumn();
        case ObdiiName:
            return signalNameColumn("OBDII Signal", "OBDIISignal");
        case RequestRate:
            return requestRateColumn();
        case InitialValue:
            return initialValueColumn();
        case Filter:
            return signalFilterColumn();
        case CanFd:
            return checkColumn(titledColumn("FD", "CanFD"), &Signal::isCanFd,
                               [](const Signal& signal, bool isFd) {
                                   // The frame type belongs to the message, so ticking one signal
                                   // changes the whole message. Signals without a visible layout
                                   // are left as they are.
                                   if (signal.hasLayout()) signal.setMessageCanFd(isFd);
                               });
    }
    // Reached only by an id that has no case above. A new column needs a case here and, to be
    // shown by default, an entry in defaultColumns.
    throw quor::InternalException("Unknown CAN receive signal column");
}

CanSignalsModel::Column CanSignalsModel::makeColumn(int id) {
    Column column = plainColumn(id);
    // Has to be set before addWarnings, which reads it to tell the ID column from the two bit
    // columns.
    column.columnId = id;
    const bool needsScalar = id == Scalar || id == Offset || id == Reciprocal;
    column.colourGetters[ValueRole::TextColour] =
        ofRow<CanSetupSignal>([needsScalar](const CanSetupSignal& signal) {
            const Row sensor = signal.scaling().sensor();
            // The three scaling columns are also grey if the sensor isn't a plain scalar, or if
            // there is none and the cells show just the fallback values.
            const bool isGrey =
                signal.isReadOnly() || (needsScalar && !(sensor && sensor->getTid() == TID_SCALAR));
            return greyTextIf(isGrey);
        });
    if (id == Id || id == StartBit || id == Length) addWarnings(column);
    return column;
}

// Adds the warning text and background to a column. The getters keep a pointer to this model, so
// they must not be used after it is gone.
void CanSignalsModel::addWarnings(Column& column) const {
    column.secondTextGetter = [this](const Row& item) { return warningText(item); };
    const bool isPlace = column.columnId != Id;
    column.colourGetters[ValueRole::BackgroundColour] =
        [this, isPlace](const Row& item) -> std::optional<quor::ColourRgba> {
        const CanSetupSignal signal(item);
        // Errors come before overlaps, so a cell with both gets the error colour. A signal beyond
        // the end of its frame is marked in the bit columns only, as its ID isn't the cause.
        if (signal.isReservedId() || (isPlace && signal.exceedsFrame())) return wrongColour;
        return hasAliases(item) ? std::optional(overlapBackground()) : std::nullopt;
    };
}

// ---- Messages

void CanSignalsModel::setMessages(std::vector<CanMessage> newMessages, bool showsPredefined) {
    // `places` holds indexes into `messages`, and `overlapping` holds results for them, so all
    // three have to be renewed together.
    messages = std::move(newMessages);
    places.clear();
    overlapping.clear();
    for (size_t message = 0; message < messages.size(); ++message) {
        // Counts all signals of the message, even those that aren't listed, because the number is
        // used as an index into the fields of the message's layout. Skipping predefined signals
        // here would shift the indexes of those after them.
        int field = 0;
        for (const CanSetupSignal& signal : messages[message].signals)
            places[signal.channelItem().get()] = {message, field++,
                                                  showsPredefined || !signal.isPredefined()};
    }
    // Without `arrange`, as for OBD-II signals, the ranks would not be used.
    if (arrange) rankSignals();
}

/// Ranks the signals by their places in the frames. Signals without a visible place come last.
void CanSignalsModel::rankSignals() {
    struct Rank {
        std::tuple<bool, uint32_t, int64_t, int> place;
        String name;
        const SetupItem* item;
    };
    std::vector<Rank> ranks;
    for (const CanMessage& message : messages)
        for (const CanSetupSignal& signal : message.signals) {
            // Starts as a signal without a visible place. As true sorts after false, it comes
            // behind those with a place, and the equal zeros leave only the name to order it, so
            // its position doesn't reveal its ID or bits.
            Rank& rank = ranks.emplace_back(Rank{{true, 0, 0, 0}, signal.name(), signal.channelItem().get()});
            if (signal.hasLayout())
                rank.place = {false, signal.canId().bits(), multiplexRank(signal.multiplexing().value()),
                              int(signal.place().bitOffset())};
        }
    // Compares CAN ID, multiplexing and start bit, then the name. With the same ID and
    // multiplexing, bit 8 comes before bit 16. Being stable, the sort keeps the order of the
    // messages if the names are equal too.
    std::ranges::stable_sort(ranks, [](const Rank& left, const Rank& right) {
        if (left.place != right.place) return left.place < right.place;
        return quor::compareNames(left.name, right.name) < 0;
    });
    // setMessages has already made an entry for each of these items, so this only fills in the
    // rank.
    for (size_t rank = 0; rank < ranks.size(); ++rank) places[ranks[rank].item].rank = rank;
}

const CanMessage* CanSignalsModel::messageOf(const Row& item) const {
    const auto place = places.find(item.get());
    // Points into `messages`, so the result is valid only until the next setMessages. It is null
    // for an item that isn't in `places`.
    return place == places.end() ? nullptr : &messages[place->second.message];
}

bool CanSignalsModel::hasAliases(const Row& item) const {
    const CanMessage* const message = messageOf(item);
    if (!message) return false;
    const Place& place = places.at(item.get());
    std::vector<bool>& found = overlapping[place.message];
    // An empty list means that this message hasn't been examined yet. The result is kept for its
    // other rows, so the layout is compared once per message and not once per cell.
    if (found.empty()) found = message->layout().findOverlapping();
    return found[place.field];
}

String CanSignalsModel::warningText(const Row& item) const {
    const CanSetupSignal signal(item);
    // Only the first problem found is told: a reserved ID, then a place beyond the frame, then the
    // overlaps.
    if (signal.isReservedId())
        return translate("This signal has a CAN ID which is disallowed by the display.");
    if (signal.exceedsFrame())
        return translate("This signal lies beyond the %0 bytes of a frame.").arg(signal.place().frameBytes());
    quor::StringList lines;
    // messageOf can't be null here, because hasAliases is false for an item without a message.
    // Without overlaps the list stays empty, and so does the text.
    if (hasAliases(item)) addOverlaps(lines, messageOf(item)->layout(), places.at(item.get()).field);
    return quor::join(lines, "\n");
}
