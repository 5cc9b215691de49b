/*
 * Edits how a display's page is selected, where its button states come from and which CAN port is
 * used. `offer` shows the controls that suit the display type, `showValues` then fills them from
 * the setup, and `apply` writes the visible ones back together. Handlers that change a control
 * before they write ask `mayWrite` first. The radio buttons hold the choice between sources, so
 * editing an input also selects the button beside it.
 */
#include "features/panels/page_select_setup_panel.h"

#include <wx/sizer.h>

#include "features/panels/event_manager_item.h"
#include "features/panels/page_select_channel.h"
#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "setup/pickers/channel_picker.h"
#include "setup/pickers/kept_units_label.h"
#include "setup/store/can_identifiers.h"
#include "widgets/inputs/can_id_edit.h"
#include "widgets/inputs/radio_button.h"
#include "widgets/windows/window_nesting.h"

using quor::String;
using quor::translate;
using qwx::RadioButton;
using qwx::SizerChain;

namespace {

// An uncertain firmware variant takes precedence: the hint then promises neither numbering,
// whatever `isOneBased` says.
String pageNumberingHint(bool isUncertain, bool isOneBased) {
    if (isUncertain)
        return translate(
            "Page numbering depends on the installed firmware variant.\n"
            "Check whether its page 1 requires a channel value of 0 or 1.");
    if (isOneBased)
        return translate(
            "Select a channel to be used for page selection.\nThe value matches the page number.");
    return translate(
        "Select a channel to be used for page selection.\n0 selects page 1, 1 selects page 2, and so on.");
}

// An empty result means that the identifier isn't used, even though the edit still shows one.
std::optional<quor::CanId> chosenCanId(const RadioButton& isUsed, const qwx::CanIdEdit& edit) {
    return isUsed.GetValue() ? std::optional(edit.value()) : std::nullopt;
}

/// Returns a standard identifier if the user replaced the extended default by a small number.
quor::CanId withTypedKind(quor::CanId typed, quor::CanId shownBefore) {
    // Only typing over extended 0x118 changes the kind. With 0x118 shown, a typed 0x200 becomes a
    // standard identifier, while 0x12345 doesn't fit into 11 bits and stays as typed. With any
    // other identifier shown before, the typed kind is kept.
    const bool isTypedOver = shownBefore == quor::CanId::extended(0x118);
    return isTypedOver && typed.number() <= quor::CanId::standardMask ? quor::CanId::standard(typed.number())
                                                                      : typed;
}

} // namespace

// Each `wxRB_GROUP` starts a new radio group, and the buttons created after it join that group.
// The creation order therefore decides which buttons exclude each other. It follows the order of
// the members in the class, not the order of this list.
PageSelectSetupPanel::PageSelectSetupPanel(wxWindow* parent)
    : DeviceSetupPanel(parent, "PageSelectSetupPanel"),
      info(controls.make<qwx::Label>("labelInfo", pageNumberingHint(false, true))),
      byAnalogue(controls.make<RadioButton>("pageSelectUseAnalogue", String(), wxRB_GROUP)),
      byChannel(controls.make<RadioButton>("pageSelectUseChannel")),
      channel(createPicker("channelPageSelect")),
      units(new KeptUnitsLabel(body())),
      byCan(controls.make<RadioButton>("pageSelectUseCanID")),
      pageId(controls.make<qwx::CanIdEdit>("pageSelectCanID")),
      zeroBased(controls.make<RadioButton>("pageSelectZeroBased", String(), wxRB_GROUP)),
      oneBased(controls.make<RadioButton>("pageSelectOneBased")),
      buttonsByInput(new RadioButton(body(), translate("Digital input"), wxRB_GROUP)),
      buttonsByCan(controls.make<RadioButton>("buttonSourceUseCanID")),
      buttonId(controls.make<qwx::CanIdEdit>("buttonSourceCanID")),
      firstPort(controls.make<RadioButton>("useCan1", String(), wxRB_GROUP)),
      secondPort(controls.make<RadioButton>("useCan2")) {
    layOut();
    bindControls();
}

void PageSelectSetupPanel::layOut() {
    // Aligns all inputs in one column.
    const int width = std::max(byAnalogue->GetBestSize().x, buttonsByInput->GetBestSize().x);
    // Returns the open row instead of adding it to the page, so that the channel's row can still
    // take the label with the units.
    const auto rowOf = [width](RadioButton* choice, wxWindow* input, int proportion) {
        choice->SetMinSize({width, -1});
        auto row = SizerChain::horizontal();
        row.add(choice, 0, wxALIGN_CENTRE_VERTICAL).add(input, proportion, wxALIGN_CENTRE_VERTICAL);
        return row;
    };
    auto buttons = SizerChain::vertical();
    buttons.add(controls.divider("buttonSourceDivider"), 0, wxEXPAND).add(buttonsByInput);
    // The section is kept as a sizer so that `offer` can show or hide the divider and both choices
    // with one call.
    buttonSection = buttons.add(rowOf(buttonsByCan, buttonId, 0)).build();
    auto ports = SizerChain::vertical();
    ports.add(controls.divider("canChannelDivider"), 0, wxEXPAND);
    portSection = ports.add(SizerChain::horizontal().add(firstPort).add(secondPort)).build();

    auto page = SizerChain::vertical();
    page.add(new qwx::LabelDivider(body(), translate("Page-select source")), 0, wxEXPAND)
        .add(info, 0, wxEXPAND);
    page.add(byAnalogue)
        .add(rowOf(byChannel, channel, 1).add(units, 0, wxALIGN_CENTRE_VERTICAL), 0, wxEXPAND)
        .add(rowOf(byCan, pageId, 0));
    page.add(zeroBased).add(oneBased).add(buttonSection, 0, wxEXPAND).add(portSection, 0, wxEXPAND);
    controls.setContent(page);
}

// `byChannel` has its own handler because selecting it may first require a dialog. The other
// buttons can be applied at once.
void PageSelectSetupPanel::bindControls() {
    for (RadioButton* const choice :
         {byAnalogue, byCan, zeroBased, oneBased, buttonsByInput, buttonsByCan, firstPort, secondPort})
        choice->clicked.connect(this, &PageSelectSetupPanel::apply);
    byChannel->clicked.connect(this, &PageSelectSetupPanel::chooseChannel);

    // Selects the button that belongs to the edited input, as `apply` ignores an identifier whose
    // button isn't selected. With a null `choice`, as after clearing the channel, the selection
    // stays as it is.
    const auto applyWith = [this](RadioButton* choice) {
        if (!mayWrite()) return;
        if (choice) choice->SetValue(true);
        apply();
    };
    channel->channelChanged.connect(this, [=, this] { applyWith(channel->channel() ? byChannel : nullptr); });
    pageId->valueChanged.connect(this, [=, this](quor::CanId typed) {
        if (!mayWrite()) return;
        // `shownPageId` still holds the identifier from before the edit, since only `showValues`
        // updates it. The corrected value must be in the edit before `apply` reads it.
        pageId->setValue(withTypedKind(typed, shownPageId));
        applyWith(byCan);
    });
    buttonId->valueChanged.connect(this, [=, this] { applyWith(buttonsByCan); });
}

// `byChannel` is offered if at least one of the two other sources is. If it is hidden, the channel
// is the only source, and `apply` relies on that.
void PageSelectSetupPanel::offer(const DisplayTypeInfo& display) {
    byAnalogue->Show(display.hasPageSelectA2D);
    byChannel->Show(display.hasPageSelectA2D || display.hasPageSelectLegacyCAN);
    qwx::showAll({byCan, pageId}, display.hasPageSelectLegacyCAN);
    qwx::showAll({zeroBased, oneBased}, display.hasSelectablePageNumbering);
    buttonSection->ShowItems(display.hasButtonSourceCAN);
    portSection->ShowItems(display.hasPageSelectLegacyCAN || display.hasButtonSourceCAN);
    // Clears identifiers left from another setup, because `showValues` overwrites an edit only if
    // the setup has an identifier.
    pageId->setValue({});
    buttonId->setValue({});
}

bool PageSelectSetupPanel::showNode(const quor::RCPtr<SetupNode>& node) {
    if (!getSetup() || !node) return false;
    const EventManagerItem manager(*getSetup());
    return node.get() == manager.item().get() ||
           manager.hasInputNode(node, pageSelectReference(getSetup()->getDisplayType()));
}

void PageSelectSetupPanel::showValues(Setup& setup) {
    const EventManagerItem manager(setup);
    const quor::RCPtr<SetupItem> selector = pageSelectChannel(manager.item());
    channel->setChannelItem(selector, lostPageSelectChannel(manager.item()));
    units->showInput(manager.item(), pageSelectReference(setup.getDisplayType()));
    showNumbering(setup.getDisplayType(), isPageSelectOneBased(manager.item()));
    // The numbering describes a channel's values, so it can't be chosen without a channel.
    for (RadioButton* const numbering : {zeroBased, oneBased}) numbering->Enable(bool(selector));

    // While `byCan` is hidden, a visible radio button must be selected.
    const std::optional<quor::CanId> pages = byCan->IsShown() ? manager.canId(pageSelectCanId) : std::nullopt;
    if (pages) pageId->setValue(*pages);
    // Must follow `setValue`. If the setup has no identifier, this is the value that the edit
    // already showed.
    shownPageId = pageId->value();
    // A missing channel still counts as the chosen source, so that the loss stays visible.
    const bool usesChannel = selector || channel->showsMissingChannel();
    (pages ? byCan : usesChannel ? byChannel : byAnalogue)->SetValue(true);

    const std::optional<quor::CanId> buttons = manager.canId(externalButtonsCanId);
    if (buttons) buttonId->setValue(*buttons);
    (buttons ? buttonsByCan : buttonsByInput)->SetValue(true);
    (manager.canPort() == 2 ? secondPort : firstPort)->SetValue(true);
}

void PageSelectSetupPanel::showNumbering(const DisplayTypeInfo& display, bool isOneBased) {
    (isOneBased ? oneBased : zeroBased)->SetValue(true);
    const String hint = pageNumberingHint(isPageNumberingUncertain(display), isOneBased);
    if (info->GetLabel() == hint) return;
    info->SetLabel(hint);
    layOutAgain();
}

void PageSelectSetupPanel::chooseChannel() {
    // The dialog handles events while it is open, so the panel may be destroyed meanwhile. No
    // member may be used after it until the guard has been asked.
    const quor::Guard self(this);
    if (mayWrite() && !channel->channel()) channel->runSelectionDialog();
    if (!self.isAlive()) return;
    // If no channel is chosen, the former choice stays.
    if (channel->channel())
        apply();
    else
        updateNow();
}

void PageSelectSetupPanel::apply() {
    write(translate("Change page select setup"), [this](Setup& setup) {
        const EventManagerItem manager(setup);
        // A hidden `byChannel` means that there is no other source to choose, so its state doesn't
        // matter.
        const bool usesChannel = !byChannel->IsShown() || byChannel->GetValue();
        // While a missing channel is shown, the reference is left alone. Otherwise any other edit
        // on this page would overwrite it.
        if (!usesChannel || !channel->showsMissingChannel())
            setPageSelectChannel(
                manager.item(),
                usesChannel ? chosenItem(*channel, pageSelectChannel(manager.item())) : nullptr,
                oneBased->IsShown() ? oneBased->GetValue() : isPageSelectOneBased(manager.item()));
        // Hidden controls aren't written, so an edit leaves settings alone that the display
        // doesn't offer.
        if (byCan->IsShown()) manager.setCanId(pageSelectCanId, chosenCanId(*byCan, *pageId));
        if (buttonsByCan->IsShown())
            manager.setCanId(externalButtonsCanId, chosenCanId(*buttonsByCan, *buttonId));
        if (firstPort->IsShown()) manager.setCanPort(secondPort->GetValue() ? 2 : 1);
    });
}
