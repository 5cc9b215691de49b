/*
 * Defines the table of CAN transmit messages on one port: what each column shows, how it sorts and
 * how its cells are edited. Small helpers each add one ability to a column, and `plainColumn`
 * combines them for each kind of column. Their callbacks get the row's item wrapped as a
 * `CanTransmitMsg` and read or write the message through it. `buildColumns` puts the columns
 * together, with or without those for CAN FD, and adds what they have in common.
 */
#include "can/transmit/can_transmit_model.h"

#include "can/layout/can_cell_colours.h"
#include "can/layout/row_columns.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/model/can_port_items.h"
#include "setup/model/rate_code.h"
#include "setup/model/setup.h"

using quor::String;
using quor::translate;
using quor::ValueRole;
using quor::Variant;

namespace {

using MessageColumn = ItemListModel::Column;
using MessageRow = ItemListModel::Row;
using MessageCell = quor::FieldTraitsEditorParams;

// The title is translated, but the help key isn't, so help ids stay the same in each language. The
// sample is a typical text that sets the column's width.
MessageColumn messageColumn(const char* title, const char* helpKey, const char* sample) {
    MessageColumn column;
    column.text = translate(title);
    column.helpId = String("CanTransmitModel/%0").arg(helpKey);
    column.sizeText = sample;
    return column;
}

/// Sets the texts and the editor of a column. A protected message shows "-".
template <class Text, class MakeEditor>
MessageColumn withMessageEditor(MessageColumn column, Text text, MakeEditor makeEditor) {
    // `std::invoke` lets callers pass either a member function such as `&CanTransmitMsg::name` or
    // a lambda.
    column.textGetter = ofRow<CanTransmitMsg>([text](const CanTransmitMsg& message) {
        return message.isProtected() ? String("-") : String(std::invoke(text, message));
    });
    editCells<CanTransmitMsg>(column, makeEditor);
    return column;
}

// Gives the column a number to sort by instead of its text. As text, "100Hz" would come before
// "50Hz", and a length of "12" before "8".
MessageColumn withMessageOrder(MessageColumn column, int64_t (*key)(const CanTransmitMsg&)) {
    column.roleGetters[ValueRole::SortKey] =
        ofRow<CanTransmitMsg>([key](const CanTransmitMsg& message) { return Variant(key(message)); });
    return column;
}

MessageColumn withMessageBox(MessageColumn column, bool (CanTransmitMsg::*get)() const,
                             void (CanTransmitMsg::*set)(bool) const) {
    column.flags = quor::ModelFlag::CheckBox;
    // The same getter supplies the tick and the sort key, as 0 or 1, so sorting groups the ticked
    // messages together.
    const auto state = ofRow<CanTransmitMsg>(
        [get](const CanTransmitMsg& message) { return Variant(int((message.*get)())); });
    column.roleGetters[ValueRole::SortKey] = state;
    column.bindCheck(state, [set](const MessageRow& item, const Variant& value) {
        const CanTransmitMsg message(item);
        // A read-only message refuses the click: false is returned and nothing is written.
        if (message.isReadOnly()) return false;
        (message.*set)(value.toBool());
        return true;
    });
    return column;
}

MessageColumn bitRateSwitchColumn() {
    MessageColumn column =
        withMessageBox(messageColumn("BRS", "BRS", "X"), &CanTransmitMsg::isBrs, &CanTransmitMsg::setBrs);
    // The flags depend on the row, because bit rate switching exists only in CAN FD frames. Other
    // messages show a greyed box that can't be changed.
    column.flagsGetter = ofRow<CanTransmitMsg>([](const CanTransmitMsg& message) {
        using namespace quor::ModelFlag;
        return CheckBox | Selectable | (message.isCanFd() ? Editable | Enabled : Greyed | FixedCheck);
    });
    return column;
}

String transmitFormatText(CanTransmitFormat format) {
    return translate(format == CanTransmitFormat::Dbc ? "DBC" : "Byte Aligned");
}

wxWindow* createFormatEditor(const CanTransmitMsg& message, const MessageCell& cell) {
    quor::ChoiceList<CanTransmitFormat> formats;
    // Offers only the formats that this display can transmit. If there are none, the function
    // returns null instead of an empty list.
    for (const CanTransmitFormat format : {CanTransmitFormat::ByteAligned, CanTransmitFormat::Dbc})
        if (supportsCanTransmit(message.item()->getSetup().getDisplayType(), format))
            formats.emplace_back(transmitFormatText(format), format);
    if (formats.empty()) return nullptr;
    // `std::bind_front` stores a copy of `message`, so the callback doesn't depend on the
    // reference that was passed in. The rate and name editors work the same way.
    return quor::createChoiceBox(cell, quor::ChoicePolicy<CanTransmitFormat>(formats), message.format(),
                                 std::bind_front(&CanTransmitMsg::setFormat, message));
}

quor::ChoicePolicy<uint8_t> transmitRates(const CanTransmitMsg& message) {
    constexpr uint8_t fastestOffered = 1; // 500 Hz
    constexpr uint8_t slowestOffered = 9; // 1 Hz
    const uint32_t mostHertz = message.item()->getSetup().getDisplayType().maximumCanTransmitRate;
    quor::ChoiceList<uint8_t> rates;
    // Leaves out rates that are too fast for the display. With a maximum of 100 Hz, a period of 5
    // ms is dropped, since 1000 / 5 is 200, and one of 10 ms stays.
    for (uint8_t code = fastestOffered; code <= slowestOffered; ++code)
        if (1000 / ratePeriodMs(code) <= mostHertz) rates.emplace_back(rateText(code), code);
    return quor::ChoicePolicy<uint8_t>(rates);
}

wxWindow* createTransmitRateEditor(const CanTransmitMsg& message, const MessageCell& cell) {
    return quor::createChoiceBox(cell, transmitRates(message), message.rate(),
                                 std::bind_front(&CanTransmitMsg::setRate, message));
}

wxWindow* createDlcEditor(const CanTransmitMsg& message, const MessageCell& cell) {
    // The upper limit is the capacity of this message, so it is read anew for each editor.
    return quor::createSpinBox(cell, 0, message.capacity(), message.dlc(),
                               [message](int length) { message.setDlc(uint8_t(length)); });
}

wxWindow* createMessageNameEditor(const CanTransmitMsg& message, const MessageCell& cell) {
    return quor::createTextEdit(cell, message.name(), std::bind_front(&CanTransmitMsg::setName, message));
}

} // namespace

CanTransmitModel::CanTransmitModel()
    : idColumn(*this, {.get = ofRow<CanTransmitMsg>([](const CanTransmitMsg& message) {
                           // A protected message gives no identifier, in the same way as the text
                           // columns show "-" for it.
                           return message.isProtected() ? std::nullopt : std::optional(message.canId());
                       }),
                       .set = [](const Row& item, quor::CanId id) { CanTransmitMsg(item).setCanId(id); },
                       .isReadOnly = ofRow<CanTransmitMsg>(&CanTransmitMsg::isReadOnly)}) {
    // Captures `this` and not the port's value, so each call tests against the port that is set at
    // that time.
    filter = [this](const SetupItem& item) {
        return CanTransmitMsg::isOnPort(item, port) && !isProtectedModelTransmit(item);
    };
    eraseOneName = eraseSeveralName = translate("Delete CAN transmit messages");
    // Starts without the CAN FD columns; they need a later call with true.
    buildColumns(false);
}

void CanTransmitModel::eraseItem(SetupItem& item) {
    const CanTransmitMsg message(&item);
    // Read-only messages are skipped without an error, so deleting a mixed selection leaves them
    // in place.
    if (!message.isReadOnly()) message.remove();
}

void CanTransmitModel::buildColumns(bool withCanFd) {
    hasCanFdColumns = withCanFd;
    // Starts from an empty list, so that a repeated call replaces the columns and doesn't add them
    // twice.
    traits().columns.clear();
    // This order is the order of the columns in the table.
    for (const ColumnId id : {Enable, Message, Format, Rate, Id, CanFd, Brs, Length, WaitForAll}) {
        const bool isOfCanFd = id == CanFd || id == Brs;
        if (isOfCanFd && !withCanFd) continue;
        Column& column = traits().columns.emplace_back(plainColumn(id));
        // The position alone doesn't identify a column: `Length` is at index 7 with the CAN FD
        // columns and at index 5 without them.
        column.columnId = id;
        if (isOfCanFd) column.alignment = quor::Alignment::Right;
        column.colourGetters[ValueRole::TextColour] = ofRow<CanTransmitMsg>(
            [](const CanTransmitMsg& message) { return greyTextIf(message.isReadOnly()); });
    }
}

CanTransmitModel::Column CanTransmitModel::plainColumn(ColumnId id) {
    using Msg = CanTransmitMsg;
    switch (id) {
        case Enable:
            return withMessageBox(messageColumn("Tx", "Enable", "XX"), &Msg::isEnabled, &Msg::setEnabled);
        case Message:
            return withMessageEditor(messageColumn("Message", "Message", "CAN Transmit 12"), &Msg::name,
                                     createMessageNameEditor);
        case Format: {
            Column column = withMessageEditor(
                messageColumn("Format", "Format", "Byte Aligned"),
                [](const Msg& message) { return transmitFormatText(message.format()); }, createFormatEditor);
            // The format can be changed only while the message has no signals. The import keeps to
            // the same order and sets the format before it adds any.
            editOnlyWhere<Msg>(column, [](const Msg& message) { return message.signalCount() == 0; });
            return column;
        }
        case Rate: // a greater code is a slower rate
            // The negative code makes ascending order run from slow to fast: code 9, which is 1
            // Hz, gives -9 and comes before code 1, which is 500 Hz and gives -1.
            return withMessageEditor(
                withMessageOrder(messageColumn("Rate", "Rate", "100Hz"),
                                 [](const Msg& message) { return -int64_t(message.rate()); }),
                [](const Msg& message) { return rateText(message.rate()); }, createTransmitRateEditor);
        case Id: {
            Column column = idColumn.make("CanTransmitModel/ID", Id);
            // The greatest 29-bit identifier, so that extended identifiers fit in the column.
            column.sizeText = "0x1FFFFFFF";
            return column;
        }
        case CanFd:
            return withMessageBox(messageColumn("FD", "CanFD", "X"), &Msg::isCanFd, &Msg::setCanFd);
        case Brs:
            return bitRateSwitchColumn();
        case Length:
            return withMessageEditor(
                withMessageOrder(messageColumn("Length", "Length", "64"),
                                 [](const Msg& message) { return int64_t(message.dlc()); }),
                [](const Msg& message) { return quor::formatInteger(int(message.dlc())); }, createDlcEditor);
        case WaitForAll:
            return withMessageBox(messageColumn("Wait For All", "WaitForAll", ""), &Msg::isWaitForAll,
                                  &Msg::setWaitForAll);
    }
    // Each case returns, so this is reached only by an id that has no case, such as a new one that
    // was added to the list in `buildColumns` but not here.
    throw quor::InternalException("Unknown CAN transmit message column");
}
