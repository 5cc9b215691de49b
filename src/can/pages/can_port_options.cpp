/*
 * Shows how the chosen port receives, and writes what the user changes. The signals of the
 * controls lead to `editAsStep`, which asks the port panel for the present port and changes it in
 * one named step. The way back is `update`, which fills the controls from the port and then
 * enables and shows those that apply. Both ways share `mayWrite`: it is false while `update` fills
 * the controls, so that signals caused by the filling write nothing.
 */
#include "can/pages/can_port_options.h"

#include <algorithm>
#include <limits>

#include "can/pages/can_port_panel.h"
#include "can/receive/dudaz_z800.h"
#include "framework/base/translate.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/inputs/can_id_edit.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/radio_button.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"
#include "widgets/windows/window_nesting.h"

using quor::CanId;

namespace {

/// A mask of 29 bits that ignores the lowest 11 bits of an identifier.
const CanId suggestedAddressMask(0x3FFFF800);

// Runs parallel to `z800Options`, so both must keep the same order: the button at index 2 stands
// for data set 3.
constexpr uint8_t dataSetsOfOptions[] = {DudazZ800::noDataSet, 1, 3};

// The port must not be empty, since the setup is reached through its item.
DudazZ800 z800OfPort(const CanPortSetup& port) {
    return {port.item()->getSetup(), uint32_t(port.port())};
}

// An empty port counts as one without a data set, so callers needn't check for it.
uint8_t dataSetOfPort(const CanPortSetup& port) {
    return port ? z800OfPort(port).dataSetType() : DudazZ800::noDataSet;
}

} // namespace

// The radio buttons must be created one after the other: `wxRB_GROUP` on the first starts a group
// that the next two join, so that choosing one clears the others.
CanPortOptions::CanPortOptions(wxWindow* parent, const CanPortPanel& ports)
    : Panel(parent),
      modeLabel(new qwx::Label(this)),
      statusIdEdit(new qwx::CanIdEdit(this)),
      monitorAnyBox(new qwx::CheckBox(this)),
      monitorAllBox(new qwx::CheckBox(this)),
      timeoutEdit(new qwx::UIntEdit(this)),
      timeoutReset(new qwx::Button(this, FindThemedPng("delete"))),
      z800Options{new qwx::RadioButton(this, {}, wxRB_GROUP), new qwx::RadioButton(this),
                  new qwx::RadioButton(this)},
      z800IdEdit(new qwx::CanIdEdit(this)),
      maskBox(new qwx::CheckBox(this)),
      maskEdit(new qwx::CanIdEdit(this)),
      ports(ports) {
    statusIdEdit->allowNone();
    timeoutEdit->setRange(0, std::numeric_limits<uint32_t>::max());
    // An empty box stands for a timeout that isn't set, which differs from the value 0.
    timeoutEdit->setAllowEmpty(true);
    layOut();
    connectControls();
}

void CanPortOptions::layOut() {
    const auto keyed = [](const std::string& key, wxWindow* window) {
        quor::AssignHelpId("CanReceiveTab/" + key, window);
        return window;
    };
    statusRow = {keyed("txStatusIdLabel", new qwx::Label(this)), keyed("txStatusId", statusIdEdit)};
    timeoutRow = {keyed("noCanRxTimeout", new qwx::Label(this)), keyed("noCanRxTimeoutEdit", timeoutEdit),
                  keyed("noCanRxTimeoutReset", timeoutReset)};
    z800IdRow = {keyed("dudazZ800/idLabel", new qwx::Label(this)), keyed("dudazZ800/idEdit", z800IdEdit)};
    const std::vector z800Row = {keyed("dudazZ800/optionOff", z800Options[0]),
                                 keyed("dudazZ800/optionSet1", z800Options[1]),
                                 keyed("dudazZ800/optionSet3", z800Options[2]), z800IdRow[0], z800IdRow[1]};
    z800Rows = z800Row;
    // The divider goes last, because `z800Rows.back()` is placed as the heading above the row. It
    // is kept out of `z800Row`, whose windows stand side by side, but is hidden and disabled
    // together with them. The mask rows below are built in the same way.
    z800Rows.push_back(keyed("dudazZ800/box", new qwx::LabelDivider(this)));
    maskValueRow = {keyed("addressMask/label", new qwx::Label(this)), keyed("addressMask/edit", maskEdit)};
    const std::vector maskRow = {keyed("addressMask/enabled", maskBox), maskValueRow[0], maskValueRow[1]};
    maskRows = maskRow;
    maskRows.push_back(keyed("addressMask/box", new qwx::LabelDivider(this)));

    auto column = qwx::SizerChain::vertical();
    const auto addRow = [&column](const std::vector<wxWindow*>& windows) {
        auto row = qwx::SizerChain::horizontal();
        for (wxWindow* const window : windows) row.add(window, 0, wxALIGN_CENTRE_VERTICAL);
        column.add(row, 0, wxEXPAND);
    };
    column.add(keyed("portModeBox", new qwx::LabelDivider(this)), 0, wxEXPAND);
    column.add(keyed("portModeLabel", modeLabel));
    addRow(statusRow);
    column.add(keyed("monitorAnyCAN", monitorAnyBox)).add(keyed("monitorAllDefinedCAN", monitorAllBox));
    addRow(timeoutRow);
    column.add(z800Rows.back(), 0, wxEXPAND);
    addRow(z800Row);
    column.add(maskRows.back(), 0, wxEXPAND);
    addRow(maskRow);
    SetSizer(column.build());
}

void CanPortOptions::connectControls() {
    statusIdEdit->valueChanged.connect(this, [this](CanId id) {
        edit("Change CAN status Tx ID on %0", [id](const CanPortSetup& port) { port.setStatusTxId(id); });
    });
    monitorAnyBox->clicked.connect(this, [this](bool isOn) {
        edit("Change CAN monitor any on %0", [isOn](const CanPortSetup& port) { port.setMonitorAny(isOn); });
    });
    monitorAllBox->clicked.connect(this, [this](bool isOn) {
        edit("Change CAN monitor all defined on %0",
             [isOn](const CanPortSetup& port) { port.setMonitorAllDefined(isOn); });
    });
    timeoutEdit->committed.connect(this, [this](const quor::String& text) {
        // Tests the text, as the number alone wouldn't tell an empty box from a 0. Clearing the
        // box writes the same as the reset button, while typing 0 writes 0.
        const auto timeout = text.empty() ? std::nullopt : std::optional(uint32_t(timeoutEdit->value()));
        edit("Change CAN no Rx timeout on %0",
             [timeout](const CanPortSetup& port) { port.setNoRxTimeout(timeout); });
    });
    timeoutReset->clicked.connect(this, [this] {
        edit("Reset CAN no Rx timeout on %0", [](const CanPortSetup& port) { port.setNoRxTimeout({}); });
    });
    // The index is captured by value, because the handler runs long after the loop has ended.
    for (size_t option = 0; option < z800Options.size(); ++option)
        z800Options[option]->clicked.connect(this,
                                             [this, option] { chooseDataSet(dataSetsOfOptions[option]); });
    z800IdEdit->valueChanged.connect(this, &CanPortOptions::setDataSetId);
    // The box and the number together make one optional mask, so a change of either writes both.
    maskBox->clicked.connect(this, [this] { writeMask(); });
    maskEdit->valueChanged.connect(this, [this] { writeMask(); });
}

void CanPortOptions::chooseDataSet(uint8_t type) {
    const uint8_t former = dataSetOfPort(ports.port());
    // A click on the option that is already in force must not add an undo step.
    if (type == former) return;
    const bool removes = type == DudazZ800::noDataSet;
    // A removal is named after the former set, as there is no new one: going from set 1 to off
    // names 1, and going from set 1 to set 3 names 3.
    const quor::String step =
        quor::translate(removes ? "Remove Z800 Data Set %0 from %1" : "Change to Z800 Data Set %0 on %1")
            .arg(int(removes ? former : type))
            .arg(ports.portLabel());
    // The new set starts with its usual identifier, so one that was typed for the former set is
    // not carried over.
    editAsStep(step, [type](const CanPortSetup& port) {
        z800OfPort(port).setDataSet(type, DudazZ800::usualCanId(type));
    });
}

void CanPortOptions::setDataSetId(CanId typed) {
    // Larger numbers are limited, not cut to their low bits: 0x900 becomes 0x7FF and not 0x100.
    // The control then shows the number that is really written.
    const CanId id = CanId::standard(std::min(typed.number(), CanId::standardMask));
    z800IdEdit->setValue(id);
    edit("Change Z800 CAN ID on %0", [id](const CanPortSetup& port) { z800OfPort(port).setCanId(id); });
}

void CanPortOptions::writeMask() {
    const auto mask = maskBox->GetValue() ? std::optional(maskEdit->value()) : std::nullopt;
    // `mayWrite` is tested first, so that filling the controls never opens the question. Removing
    // the mask needs no question either, as it doesn't conflict with a data set.
    if (mayWrite && mask && dataSetOfPort(ports.port()) != DudazZ800::noDataSet) {
        // The panel may be destroyed while the message box is open, so no member may be used
        // before this check.
        const quor::Guard self(this);
        const int answer = AppMessageBox(
            quor::translate("Enabling address masking will remove Dudaz Z800 support.\nContinue?"),
            wxYES_NO | wxICON_QUESTION, this);
        if (!self.isAlive()) return;
        if (answer != wxID_YES) return maskBox->SetValue(false);
        // The removal is a step of its own. The first undo takes back the mask, and the second one
        // brings back the data set.
        edit("Remove Z800 Data Set on %0",
             [](const CanPortSetup& port) { z800OfPort(port).removeDataSet(); });
    }
    edit("Change CAN Address Mask on %0", [mask](const CanPortSetup& port) { port.setAddressMask(mask); });
}

void CanPortOptions::edit(const char* stepName, const std::function<void(const CanPortSetup&)>& change) {
    editAsStep(quor::translate(stepName).arg(ports.portLabel()), change);
}

void CanPortOptions::editAsStep(const quor::String& name,
                                const std::function<void(const CanPortSetup&)>& change) {
    const CanPortSetup port = ports.port();
    // All writes of this class pass here, so the callers needn't check for an empty port or for
    // missing permission.
    if (!mayWrite || !port) return;
    runGuarded(this, [&] { runAsStep(port.item()->getSetup(), name, [&] { change(port); }); });
}

void CanPortOptions::update(bool isEditable) {
    // Stays false until the last line. If something throws in between, the panel remains unable to
    // write.
    mayWrite = false;
    const CanPortSetup port = ports.port();
    modeLabel->SetLabel(quor::translate(port.isObdiiMode() ? "OBDII Mode" : "Normal Mode"));
    statusIdEdit->setValue(port.statusTxId());
    monitorAnyBox->SetValue(port.monitorAny());
    monitorAllBox->SetValue(port.monitorAllDefined());
    const std::optional<uint32_t> timeout = port.noRxTimeout();
    timeoutEdit->setText(timeout ? quor::formatInteger(*timeout) : quor::String());
    maskBox->SetValue(port.addressMask().has_value());
    // Without a mask the box still shows the suggestion, so `writeMask` has a value to write as
    // soon as the user ticks `maskBox`.
    maskEdit->setValue(port.addressMask().value_or(suggestedAddressMask));
    const uint8_t dataSet = dataSetOfPort(port);
    for (size_t option = 0; option < z800Options.size(); ++option)
        if (dataSetsOfOptions[option] == dataSet) z800Options[option]->SetValue(true);
    if (port) z800IdEdit->setValue(z800OfPort(port).canId());

    // Disabling the panel also disables its children, so the conditions below needn't ask for
    // `isEditable` again.
    Enable(isEditable);
    // A mask disables the data sets, but a data set leaves the mask enabled, because `writeMask`
    // can offer to remove the set.
    const bool offersDataSets = !port.isObdiiMode() && !maskBox->GetValue();
    qwx::enableAll(z800Rows, offersDataSets);
    qwx::enableAll(maskRows, !port.isObdiiMode());
    // Must follow the line above, as `maskRows` contains these windows too and would enable them
    // again.
    qwx::enableAll(maskValueRow, !port.isObdiiMode() && maskBox->GetValue());
    showControls(port);
    mayWrite = isEditable;
}

void CanPortOptions::showControls(const CanPortSetup& port) {
    const DisplayTypeInfo* const type = port ? &port.item()->getSetup().getDisplayType() : nullptr;
    // Implies that `type` isn't null, which the lines below rely on when they read from it.
    const bool isFirstPort = type && port.port() == 0;
    qwx::showAll(statusRow, type && type->hasCanStatusTxId);
    monitorAnyBox->Show(isFirstPort && type->monitorAnyCanMessage.canBeAvailable());
    monitorAllBox->Show(isFirstPort && type->monitorUsedCanChannels.canBeAvailable());
    qwx::showAll(timeoutRow, isFirstPort && type->configurableNoCanTimeout.canBeAvailable());
    qwx::showAll(z800Rows, type && type->hasDudazCAN);
    // Must follow the line above, which shows the identifier along with the rest. With the data
    // set off, only the identifier is hidden again.
    qwx::showAll(z800IdRow, type && type->hasDudazCAN && dataSetOfPort(port) != DudazZ800::noDataSet);
    qwx::showAll(maskRows, type && type->hasCANAddressMask);
    // The best size is cached and would still count the controls as they were shown before.
    InvalidateBestSize();
    Layout();
}
