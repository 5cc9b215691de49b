/*
 * Edits the settings of one CAN port. The constructor creates the controls, fills them from the
 * ports manager and then starts a search for channels in the background. The result of the search
 * refills the list of ports and leaves the other fields as the user has them. `entries` runs
 * parallel to the rows of that list and turns the selected row back into an ID. Confirming parses
 * the fields, hands the settings to the manager and saves them; after a mistake or an exception
 * the dialog stays open.
 */
#include "can/ports/can_port_configuration_dialog.h"

#include "can/ports/can_port_id_model.h"
#include "can/ports/can_ports_manager.h"
#include "can/ports/can_timing_texts.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "framework/models/settings.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/combo_box.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/sizer_chain.h"

using quor::CanPortID;
using quor::String;
using quor::translate;
using quor::withHelpId;

// `index` counts from 0 but the title from 1, so index 0 is shown as CAN1.
CanPortConfigurationDialog::CanPortConfigurationDialog(wxWindow* parent, CanPortsManager& ports, size_t index)
    : Dialog(parent, translate("CAN%0 Configuration").arg(index + 1),
             wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER),
      ports(ports),
      index(index) {
    // In wxWidgets the Tab key follows the order of creation, so the controls are created here in
    // the order in which `layOut` shows them.
    physicalPort = withHelpId("CanPortsWindow/physicalPort", new qwx::ComboBox(this));
    auto* const refresh =
        withHelpId("CanPortsWindow/refresh", new qwx::Button(this, FindThemedPng("refresh")));
    nominalBitRate = withHelpId("CanPortsWindow/nominalBitrate", new qwx::ComboBox(this, 0));
    nominalBitRate->appendItems(
        {"10000", "20000", "50000", "100000", "125000", "250000", "500000", "1000000"});
    dataBitRate = withHelpId("CanPortsWindow/dataBitrate", new qwx::ComboBox(this, 0));
    // 0 is a valid choice here: `isSupportedTiming` exempts it from the rule that the data rate
    // must not be below the nominal one.
    dataBitRate->appendItems({"0", "500000", "1000000", "2000000", "4000000", "5000000", "8000000"});
    samplePoint = withHelpId("CanPortsWindow/samplePoint", new qwx::TextEdit(this));
    dataSamplePoint = withHelpId("CanPortsWindow/dataSamplePoint", new qwx::TextEdit(this));
    forwardRx = withHelpId("CanPortsWindow/forwardRx", new qwx::CheckBox(this));
    forwardTx = withHelpId("CanPortsWindow/forwardTx", new qwx::CheckBox(this));
    matchSetup = withHelpId("CanPortsWindow/matchSetup", new qwx::CheckBox(this));
    followSimulator = withHelpId("CanPortsWindow/followSimulator", new qwx::CheckBox(this));

    refresh->clicked.connect(this, &CanPortConfigurationDialog::refreshPhysicalPorts);
    // Needs the controls created above. It shows the stored port at once, without waiting for the
    // search.
    showSettings(ports.portSettings(index));
    layOut(refresh);
    physicalPort->SetFocus();
    // Comes after `showSettings`, because the result keeps the port that is selected when it
    // arrives.
    refreshPhysicalPorts();
}

// Arranges the controls that the constructor has created; only labels, the note and the two
// closing buttons are created here.
void CanPortConfigurationDialog::layOut(wxWindow* refresh) {
    auto table = qwx::SizerChain::flex(0, 2);
    // Fills one row of the two-column table. `wxDefaultCoord` leaves the height to the control.
    const auto addRow = [&](const char* labelKey, wxWindow* control) {
        control->SetMinSize({150, wxDefaultCoord});
        table.add(withHelpId(labelKey, new qwx::Label(this)), 0, wxALIGN_CENTER_VERTICAL).add(control);
    };
    physicalPort->SetMinSize({280, wxDefaultCoord});
    auto* const note = new qwx::Label(this, quor::unsupportedCanAdaptersText());
    note->SetFont(GetFont().Smaller());
    // The port list shares its cell with the refresh button. The empty spacer fills the first
    // column of the next row, so that the note stands below the list and not below the label.
    // Columns count from 0, so it is the controls' column that grows.
    table.add(withHelpId("CanPortsWindow/physicalLabel", new qwx::Label(this)), 0, wxALIGN_CENTER_VERTICAL)
        .add(qwx::SizerChain::horizontal()
                 .add(physicalPort, 1, wxALIGN_CENTER_VERTICAL)
                 .add(refresh, 0, wxALIGN_CENTER_VERTICAL),
             0, wxEXPAND)
        .addSpacer(0)
        .add(note)
        .growColumn(1);
    addRow("CanPortsWindow/nominalLabel", nominalBitRate);
    addRow("CanPortsWindow/dataLabel", dataBitRate);
    addRow("CanPortsWindow/sampleLabel", samplePoint);
    addRow("CanPortsWindow/dataSampleLabel", dataSamplePoint);

    auto* const apply = withHelpId("CanPortsWindow/apply", qwx::createOkButton(this));
    auto buttons = qwx::SizerChain::horizontal();
    // The spacer has proportion 1 and takes the free width, which pushes the buttons to the right.
    buttons.addSpacer(0, 1).add(apply).add(
        withHelpId("CanPortsWindow/configurationCancel", qwx::createCancelButton(this)));
    auto content = qwx::SizerChain::vertical();
    content.add(table, 0, wxEXPAND).add(forwardRx).add(forwardTx).add(matchSetup).add(followSimulator);
    // The same trick vertically: when the dialog grows, the free height goes above the buttons.
    content.addSpacer(0, 1).add(buttons, 0, wxEXPAND);
    setConfirmedByFields();
    setContent(content, wxDefaultSize);
}

// Passes no list of available ports, as no search has finished yet. The stored port therefore
// appears under its plain name, without a remark that it is missing.
void CanPortConfigurationDialog::showSettings(const CanPortSettings& settings) {
    fillPhysicalPorts(settings.interface, std::nullopt);
    // The order is nominal rate, data rate, nominal sample point, data sample point.
    // `applyConfiguration` relies on the same order.
    const CanTimingTexts texts = formatCanTiming(settings.timing);
    nominalBitRate->setValue(texts[0]);
    dataBitRate->setValue(texts[1]);
    samplePoint->setText(texts[2]);
    dataSamplePoint->setText(texts[3]);
    forwardRx->SetValue(settings.rx);
    forwardTx->SetValue(settings.tx);
    matchSetup->SetValue(settings.matchSetup);
    followSimulator->SetValue(settings.followSimulator);
}

// Searches through `lister`, because `listCanPorts` may take seconds and would block the dialog.
// Earlier jobs are discarded first, so that repeated clicks don't queue up searches. The selection
// is read when the result arrives, not when the search starts, so a choice made meanwhile is kept.
void CanPortConfigurationDialog::refreshPhysicalPorts() {
    lister.discardJobs();
    lister.post(
        this, [] { return quor::listCanPorts(); },
        [this](const std::vector<CanPortID>& available) { fillPhysicalPorts(chosenInterface(), available); },
        [this](const quor::Exception& error) { showErrorMessageBox(error.message(), this); });
}

/// Lists the available ports, and selects the chosen one, which is listed even if it is unplugged.
void CanPortConfigurationDialog::fillPhysicalPorts(CanPortID chosen,
                                                   const std::optional<std::vector<CanPortID>>& available) {
    // Both must be emptied and filled together, since row n of the control stands for
    // `entries[n]`.
    physicalPort->clear();
    entries.clear();
    const auto add = [&](const CanPortID& port, const String& text) {
        entries.push_back(port);
        physicalPort->Append(text);
        // The names aren't compared, so a channel stays selected even if its adapter now reports
        // another name.
        if (port.isSameChannel(chosen)) physicalPort->setSelection(int(entries.size()) - 1);
    };
    // An ID of type `None` may still carry other values. With `dev` 0 it would differ from the
    // default ID, whose `dev` is -1, and would get a second row instead of selecting "None".
    if (chosen.isNone()) chosen = {};
    add({}, translate("None"));
    for (const CanPortID& port : available.value_or(std::vector<CanPortID>())) add(port, port.name);
    // "None" is already in `entries`, so this adds real channels only. If PCAN channels 1 and 2
    // are found and 3 is chosen, the rows are None, 1, 2 and 3, and row 3 is selected with the
    // remark.
    if (std::ranges::none_of(entries, [&](const CanPortID& port) { return port.isSameChannel(chosen); }))
        add(chosen,
            available ? translate("%0 (not currently detected)").arg(chosen.name).text() : chosen.name);
}

CanPortID CanPortConfigurationDialog::chosenInterface() const {
    // Without a selection wxWidgets returns -1, which becomes the largest `size_t`. The one
    // comparison below thus covers this case too and yields an ID of type `None`.
    const auto row = size_t(physicalPort->GetSelection());
    return row < entries.size() ? entries[row] : CanPortID();
}

// Closes the dialog only if the settings were applied. Exceptions are caught here, so that the
// user sees the reason and can correct the input, which is still in the fields.
void CanPortConfigurationDialog::accept() {
    String reason;
    try {
        if (applyConfiguration()) Dialog::accept();
        return;
    } catch (const std::exception& error) {
        reason = error.what();
    } catch (...) {
        reason = translate("The CAN configuration could not be applied because of an unexpected error.");
    }
    // Reached only after an exception, as the `try` block otherwise returns. A wrong timing has
    // already been reported by `applyConfiguration`.
    showErrorMessageBox(reason, this);
}

/// Returns false if the timing is wrong, after telling the user.
bool CanPortConfigurationDialog::applyConfiguration() {
    const auto timing = parseCanTiming(
        {nominalBitRate->GetValue(), dataBitRate->GetValue(), samplePoint->text(), dataSamplePoint->text()});
    // The result holds either a mistake or a timing, so `std::get` further down can't fail once
    // this branch has returned.
    if (const auto* mistake = std::get_if<CanTimingMistake>(&timing)) {
        showErrorMessageBox(mistake->message, this);
        // Must have the order of the texts given to `parseCanTiming`, because `mistake->field` is
        // used as an index into it.
        wxWindow* const fields[] = {nominalBitRate, dataBitRate, samplePoint, dataSamplePoint};
        fields[mistake->field]->SetFocus();
        return false;
    }
    // The dialog has no control for `captureEnabled`. The present value is passed on, as
    // `configure` would otherwise get the default, true.
    ports.configure(index, {.interface = chosenInterface(),
                            .timing = std::get<quor::CanBitTiming>(timing),
                            .tx = forwardTx->GetValue(),
                            .rx = forwardRx->GetValue(),
                            .matchSetup = matchSetup->GetValue(),
                            .followSimulator = followSimulator->GetValue(),
                            .captureEnabled = ports.portSettings(index).captureEnabled});
    // Comes after `configure`, so settings that make it throw aren't saved.
    ports.saveSettings(quor::appSettings());
    return true;
}
