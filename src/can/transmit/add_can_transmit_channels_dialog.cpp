/*
 * Shows a list of channels with the options for sending them, and turns both into a
 * `CanTransmitImport`. `addChannels` fills the `channels` model through a second dialog, and the
 * model's `changed` signal switches the OK button. `accept` tries out `result()` with
 * `planCanTransmitChannelImport` and keeps the dialog open as long as that gives a refusal. The
 * caller can then read the same `result()` after OK. The options depend on `setup`, `port` and
 * `target`, which are fixed when the dialog is made.
 */
#include "can/transmit/add_can_transmit_channels_dialog.h"

#include <unordered_set>

#include "can/transmit/add_can_transmit_signal_dialog.h"
#include "can/transmit/can_transmit_signal_properties.h"
#include "can/transmit/free_can_id.h"
#include "framework/base/translate.h"
#include "setup/channels/setup_channel.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/grid/header_view.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/can_id_edit.h"
#include "widgets/inputs/check_box.h"
#include "widgets/layout/sizer_chain.h"

using quor::translate;

namespace {

/// `byteOrder` replaces the byte order of these types.
constexpr std::pair<const char*, CanTransmitType> importedTypes[] = {
    {"Unsigned 8-bit", CanTransmitType::UInt8},     {"Signed 8-bit", CanTransmitType::Int8},
    {"Unsigned 16-bit", CanTransmitType::UInt16LE}, {"Signed 16-bit", CanTransmitType::Int16LE},
    {"Unsigned 32-bit", CanTransmitType::UInt32LE}, {"Signed 32-bit", CanTransmitType::Int32LE},
    {"Unsigned 64-bit", CanTransmitType::UInt64LE}, {"Signed 64-bit", CanTransmitType::Int64LE},
    {"Float 32-bit", CanTransmitType::FloatLE},     {"Double 64-bit", CanTransmitType::DoubleLE},
};

// Returns the window with its own type, so that a call can wrap the creation of a control and the
// result can still be stored or connected.
template <class Window>
Window* withChannelsHelp(const std::string& key, Window* window) {
    return quor::withHelpId("AddCanTransmitChannelsDialog/" + key, window);
}

} // namespace

AddCanTransmitChannelsDialog::AddCanTransmitChannelsDialog(wxWindow* parent, std::shared_ptr<Setup> openSetup,
                                                           uint32_t port, CanTransmitMsg target)
    : Dialog(parent, translate("Import CAN Transmit Channels"), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER),
      setup(std::move(openSetup)),
      port(port),
      target(std::move(target)) {
    auto content = qwx::SizerChain::vertical();
    content.add(createList(), 1, wxEXPAND);
    content.add(createOptions(), 0, wxEXPAND);
    qwx::Button* const ok = withChannelsHelp("ok", qwx::createOkButton(this));
    ok->Disable();
    // The list starts empty, so OK starts disabled. From then on each change of the model decides
    // anew, and removing the last row disables the button again.
    channels.changed.connect(ok, [this, ok] { ok->Enable(channels.rowCount() > 0); });
    auto buttons = qwx::SizerChain::horizontal();
    buttons.addSpacer(0, 1).add(ok).add(withChannelsHelp("cancel", qwx::createCancelButton(this)));
    setContent(content.add(buttons, 0, wxEXPAND), {650, 550}, "AddCanTransmitChannelsDialog/geometry");
}

/// Detaches the model from the grid, which is destroyed later.
AddCanTransmitChannelsDialog::~AddCanTransmitChannelsDialog() {
    editor.setModel(nullptr);
}

wxSizer* AddCanTransmitChannelsDialog::createList() {
    using Editor = qwx::GenericModelEditor;
    auto& column = channels.traits().columns.emplace_back();
    column.text = translate("Channel");
    // The rows hold items, not channels, so the name is looked up whenever a cell is drawn. An
    // item that is no longer valid, or that has no channel, gives an empty text.
    column.textGetter = [](const Item& item) {
        const SetupChannel* const channel = item->isValid() ? channelOfItem(item) : nullptr;
        return channel ? channel->displayName() : quor::String();
    };
    wxSizer* const list =
        editor.create(this, Editor::AddButton | Editor::RemoveButton | Editor::Header |
                                Editor::RemoveErasesSelection | Editor::ButtonsBelow | Editor::ButtonTexts);
    editor.setModel(&channels);
    editor.grid().setSelectionMode(qwx::SelectionMode::Rows);
    editor.grid().setSelectionPolicy(qwx::SelectionPolicy::Extended);
    withChannelsHelp("channels", &editor.grid());
    withChannelsHelp("channelsHeader", editor.header());
    withChannelsHelp("removeChannels", editor.button(Editor::Action::Remove));
    withChannelsHelp("addChannels", editor.button(Editor::Action::Add))
        ->clicked.connect(this, &AddCanTransmitChannelsDialog::addChannels);
    return list;
}

wxSizer* AddCanTransmitChannelsDialog::createOptions() {
    auto table = qwx::SizerChain::flex(0, 2);
    // Adds a label and its control as one row of the two columns. Each key makes two help ids:
    // "dataType" also gives "dataTypeLabel".
    const auto addRow = [&](const std::string& key, wxWindow* control) {
        table.add(withChannelsHelp(key + "Label", new qwx::Label(this)), 0, wxALIGN_CENTRE_VERTICAL);
        table.add(withChannelsHelp(key, control), 0, wxEXPAND);
    };
    dataType = new qwx::DataBoundComboBox<CanTransmitType>(this);
    for (const auto& [text, type] : importedTypes) dataType->appendItem(translate(text), type);
    // The type selected at first depends on the display and the port, so `setup` and `port` must
    // be set before this runs.
    dataType->selectValue(usualCanTransmitType(setup->getDisplayType(), port));
    addRow("dataType", dataType);

    byteOrder = new qwx::DataBoundComboBox<quor::CanEndian>(this);
    byteOrder->appendItems(
        {{translate("Intel"), quor::CanEndian::Little}, {translate("Motorola"), quor::CanEndian::Big}});
    byteOrder->setSelection(0);
    addRow("byteOrder", byteOrder);

    canFd = withChannelsHelp("canFD", new qwx::CheckBox(this));
    canFd->SetValue(target.isCanFd());
    // The box can be changed only if the display has CAN FD and the target doesn't use it yet. For
    // a target that is already CAN FD, the box is ticked and stays so.
    canFd->Enable(setup->getDisplayType().hasCANFD && !target.isCanFd());
    // The spacer fills the label column, so that the box lines up with the controls above it.
    table.addSpacer(0).add(canFd);

    // A target already has its id. Without one, the field proposes a free id of this port; with
    // one, `startingId` stays null, which `result` has to check.
    if (!target) {
        startingId = new qwx::CanIdEdit(this, freeCanId(*setup, port));
        addRow("startingId", startingId);
    }
    return table.growColumn(1).build();
}

void AddCanTransmitChannelsDialog::addChannels() {
    // The picker offers channels by the same filter with which `canTransmitSourcesOf` later finds
    // their items.
    ChannelSelectionDialog dialog(
        this, setup->part<UnifiedChannelModel>().getChannelFilterModel(canTransmitSourceFilter),
        {.isMultiple = true});
    if (dialog.ShowModal() != wxID_OK) return;
    std::vector<Item> listed = channels.rows();
    // Starts with the rows that are already listed, so that an item is neither added a second time
    // nor taken twice from one selection. With A and B listed, choosing B and C gives A, B, C: old
    // rows keep their order and new ones follow.
    std::unordered_set<Item> known(listed.begin(), listed.end());
    for (const Item& item : canTransmitSourcesOf(dialog.selectedChannels()))
        if (known.insert(item).second) listed.push_back(item);
    channels.assign(std::move(listed));
}

// Only collects the current state of the controls, so it can be called at any time, as `accept`
// does before the dialog has ended.
CanTransmitImport AddCanTransmitChannelsDialog::result() const {
    CanTransmitImportOptions options{.type = dataType->value(),
                                     .byteOrder = byteOrder->value().value_or(quor::CanEndian::Little),
                                     .isCanFd = canFd->GetValue()};
    // With a target there is no such field, and the option keeps its default.
    if (startingId) options.startingId = startingId->value();
    return {port, channels.rows(), options, target};
}

void AddCanTransmitChannelsDialog::accept() {
    if (!Validate()) return; // takes over what the user is still typing
    // In a locked setup an empty list isn't refused here. It goes on to the planning call, whose
    // refusal, if there is one, is shown instead of the hint to select a channel.
    const bool isEmpty = channels.rowCount() == 0 && setup->getSetupKind() != Setup::Kind::Locked;
    const quor::String refusal = isEmpty ? translate("Select at least one channel to import.")
                                         : planCanTransmitChannelImport(*setup, result()).refusal;
    if (refusal.empty())
        endDialog(wxID_OK);
    else
        showAppMessageBox(refusal, wxOK, this);
}
