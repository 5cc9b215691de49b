/*
 * Builds the table of the requests of one port and the editors for its cells. The columns hold no
 * request data: text getters wrap the row's item in a `CanRequestItem` and read it afresh, and
 * editors keep a copy of such a wrapper and call its setters, which also make the undo steps. The
 * rate and the answered identifier share one column, as only one of them is in effect. Choosing to
 * answer a frame needs an identifier as well, so this choice closes the cell's box and then opens
 * a dialog.
 */
#include "can/receive/can_request_model.h"

#include <limits>

#include <wx/weakref.h>

#include "can/receive/can_request_item.h"
#include "framework/base/product.h"
#include "framework/base/translate.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/frames/dialog.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/smart_colour.h"
#include "widgets/graphics/variant_graphics.h"
#include "widgets/inputs/can_id_edit.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/app.h"
#include "widgets/windows/run_guarded.h"

using quor::CanId;
using quor::String;
using quor::translate;
using quor::ValueRole;
using quor::Variant;

namespace {

// Rates are stored as uint16_t, so negative numbers can't be mistaken for one.
constexpr int respondChoice = -1;
// Matches no entry of `whenChoices`. It is the shown value while a request answers a frame,
// because the stored rate has no effect then.
constexpr int noWhenChoice = -2;
constexpr int whenChoices[] = {0, 20, 50, 100, 500, 1000, respondChoice};

// The request changes only after OK. If it answers no frame yet, the field starts with a default
// identifier.
void askForRespondToId(wxWindow* parent, const CanRequestItem& request) {
    qwx::Dialog dialog(parent, quor::product::name, wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER);
    // The dialog is the parent window and deletes its children, so the pointer needs no delete.
    auto* const edit = new qwx::CanIdEdit(&dialog, request.respondToId().value_or(CanId()));
    auto buttons = qwx::SizerChain::horizontal();
    buttons.addSpacer(0, 1).add(qwx::createOkButton(&dialog)).add(qwx::createCancelButton(&dialog));
    auto content = qwx::SizerChain::vertical();
    content.add(new qwx::Label(&dialog, translate("Enter a CAN ID to respond to:")));
    content.add(edit, 0, wxEXPAND).addSpacer(0, 1).add(buttons, 0, wxEXPAND);
    dialog.setConfirmedByFields();
    dialog.setContent(content, wxDefaultSize);
    edit->SetFocus();
    edit->selectAll();
    if (dialog.ShowModal() == wxID_OK) runGuarded(nullptr, [&] { request.setRespondToId(edit->value()); });
}

/// Closes the cell's box and asks for the identifier, once the box has handled its event.
void askAfterEdit(const quor::FieldTraitsEditorParams& cell, const CanRequestItem& request) {
    // The posted call runs later, when the grid may be destroyed or the request removed. The weak
    // reference becomes null with its window. It is tested again before the dialog opens, as
    // ending the edit may have changed things.
    qwx::App::postToMainThread(cell.model,
                               [grid = wxWeakRef<wxWindow>(cell.parent), host = cell.host, request] {
                                   if (grid && host) host->endEdit(false);
                                   if (grid && request) askForRespondToId(grid, request);
                               });
}

} // namespace

CanRequestModel::CanRequestModel()
    : idColumn(*this, {.get = [](const Row& item) { return CanRequestItem(item).canId(); },
                       .set = [](const Row& item, CanId id) { CanRequestItem(item).setCanId(id); }}) {
    // Captures `this` rather than the port, so a later `setPort` works without a new filter.
    filter = [this](const SetupItem& item) { return CanRequestItem::isOnPort(item, port); };
    eraseOneName = eraseSeveralName = translate("Delete CAN items");
    addNameColumn();
    addWhenColumn();
    traits().columns.push_back(idColumn.make("CanRequestModel/ID", Id));
    addLengthColumn();
    // The byte columns get the numbers from `FirstByte` to `FirstByte` + 7, so `FirstByte` has to
    // stay the last entry of `ColumnId`.
    for (unsigned number = 0; number < CanRequestItem::largestDlc; ++number) addByteColumn(number);
}

// A request is more than its item: `erase` also removes its monitor gauge, and works through the
// unified channel.
void CanRequestModel::eraseItem(SetupItem& item) {
    CanRequestItem(&item).erase();
}

CanRequestModel::Column& CanRequestModel::addColumn(int id, const String& title, const String& helpKey,
                                                    const String& sizeText) {
    // The function with four parameters hides the one of the base class, which therefore needs its
    // qualified name here.
    Column& column = ItemListModel::addColumn(title);
    column.columnId = id;
    column.helpId = helpKey;
    column.sizeText = sizeText;
    return column;
}

void CanRequestModel::addNameColumn() {
    Column& column = addColumn(Name, translate("Name"), "CanRequestModel/Name", "Longish Channel Name");
    column.textGetter = [](const Row& item) { return CanRequestItem(item).name(); };
    column.showsIcon = true;
    // The icon is looked up once, when the column is made, and then serves all rows.
    column.roleGetters[ValueRole::Icon] = [icon = FindThemedPng("can-signal")](const Row&) {
        return qwx::toVariant(icon);
    };
    column.editorFactory = [](const Row& item, const auto& cell) {
        const CanRequestItem request(item);
        // The setter is called after the factory has returned, so the lambda holds its own copy of
        // `request`.
        return quor::createTextEdit(cell, request.name(),
                                    [request](const String& name) { request.setName(name); });
    };
}

void CanRequestModel::addWhenColumn() {
    Column& column = addColumn(When, translate("When"), "CanRequestModel/When", "Rsp: 0x00000000XXX");
    column.textGetter = [](const Row& item) -> String {
        const CanRequestItem request(item);
        // The answered identifier is checked first, since it overrides a rate that may still be
        // stored.
        if (const auto id = request.respondToId()) return translate("Rsp: %0").arg(canIdDisplayText(*id));
        return canRequestWhenText(request.rate());
    };
    column.roleGetters[ValueRole::SortKey] = [](const Row& item) {
        // Puts requests that answer a frame behind all others, in the order of their identifiers.
        // Rates end at 65535, so these keys start at 65536: identifier bits of 256 give 65792, for
        // example. The addition is done in int and doesn't wrap to 0.
        constexpr int64_t behindAllRates = std::numeric_limits<uint16_t>::max() + 1;
        const CanRequestItem request(item);
        const std::optional<CanId> id = request.respondToId();
        return Variant(id ? behindAllRates + id->bits() : int64_t(request.rate()));
    };
    column.editorFactory = [](const Row& item, const quor::FieldTraitsEditorParams& cell) {
        quor::ChoicePolicy<int> policy(quor::ChoicePolicy<int>::Choices{});
        // The entries get their texts from the function that also makes the cell's text, so both
        // read the same.
        for (const int choice : whenChoices) policy.choices.emplace_back(canRequestWhenText(choice), choice);
        const CanRequestItem request(item);
        const int shown = request.respondToId() ? noWhenChoice : request.rate();
        return quor::createChoiceBox(cell, policy, shown, [request, cell](int choice) {
            // The negative choice must branch off before the cast, which would turn -1 into the
            // rate 65535.
            if (choice == respondChoice)
                askAfterEdit(cell, request);
            else
                request.setRate(uint16_t(choice));
        });
    };
}

void CanRequestModel::addLengthColumn() {
    const String title = translate("Length");
    Column& column = addColumn(Length, title, "CanRequestModel/Length", title + "X");
    column.textGetter = [](const Row& item) { return quor::formatInteger(CanRequestItem(item).dlc()); };
    column.roleGetters[ValueRole::SortKey] = [](const Row& item) {
        // The plus turns the uint8_t into an int, so the variant gets a number and not a character
        // type.
        return Variant(+CanRequestItem(item).dlc());
    };
    column.editorFactory = [](const Row& item, const auto& cell) {
        const CanRequestItem request(item);
        return quor::createSpinBox(cell, 0, CanRequestItem::largestDlc, request.dlc(),
                                   [request](int length) { request.setDlc(uint8_t(length)); });
    };
}

// A byte is used if its number is less than the length. With a length of 3, bytes 0 to 2 have
// texts, while bytes 3 to 7 are empty, grey and read-only. Their stored bits remain, as `setDlc`
// doesn't touch the data, and show up again when the length grows.
void CanRequestModel::addByteColumn(unsigned number) {
    const String title = translate("Byte %0").arg(number);
    Column& column =
        addColumn(FirstByte + int(number), title, String("CanRequestModel/Byte%0").arg(number), title + "X");
    const auto isUsed = [number](const Row& item) { return CanRequestItem(item).isByteUsed(number); };
    // There is no sort key, as texts of two digits sort like their numbers.
    column.textGetter = [number, isUsed](const Row& item) {
        if (!isUsed(item)) return String();
        // The number is padded to two digits, so 10 becomes "0x0A". Only the digits are put in
        // upper case, not the "x".
        return "0x" + String(quor::formatInteger(CanRequestItem(item).byteAt(number), 2, 16, '0').Upper());
    };
    column.flagsGetter = [isUsed](const Row& item) {
        return isUsed(item) ? quor::ModelFlag::OrdinaryCell : quor::ModelFlag::ReadOnlyCell;
    };
    column.colourGetters[ValueRole::BackgroundColour] = [isUsed](const Row& item) {
        return isUsed(item) ? std::nullopt
                            : std::optional(qwx::toColourRgba(qwx::systemColour(wxSYS_COLOUR_GRAYTEXT)));
    };
    column.editorFactory = [number](const Row& item, const auto& cell) {
        const CanRequestItem request(item);
        // `setByte` reads the stored number again when it is called, so changes made to other
        // bytes while the editor was open are kept.
        return quor::createByteHexEdit(cell, request.byteAt(number),
                                       [request, number](uint8_t byte) { request.setByte(number, byte); });
    };
}
