#include "can/receive/can_port_options.h"

#include <limits>

#include "can/pages/can_port_panel.h"
#include "framework/base/translate.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "widgets/core/button.h"
#include "widgets/core/help_id.h"
#include "widgets/core/label.h"
#include "widgets/core/sizer_chain.h"
#include "widgets/dialogs/run_guarded.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/inputs/can_id_edit.h"
#include "widgets/inputs/check_box.h"

using quor::CanId;

namespace {

/// Extended, and blind to the bits that a standard identifier has.
const CanId suggestedAddressMask(0x3FFFF800);

} // namespace

CanPortOptions::CanPortOptions(wxWindow* parent, const CanPortPanel& ports)
    : Panel(parent),
      modeLabel(new qwx::Label(this)),
      statusIdEdit(new qwx::CanIdEdit(this)),
      monitorAnyBox(new qwx::CheckBox(this)),
      monitorAllBox(new qwx::CheckBox(this)),
      timeoutEdit(new qwx::UIntEdit(this)),
      timeoutReset(new qwx::Button(this, FindThemedPng("delete"))),
      maskBox(new qwx::CheckBox(this)),
      maskEdit(new qwx::CanIdEdit(this)),
      ports(ports) {
    statusIdEdit->allowNone();
    timeoutEdit->setRange(0, std::numeric_limits<uint32_t>::max());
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
    const std::vector maskRow = {keyed("addressMask/enabled", maskBox),
                                 keyed("addressMask/label", new qwx::Label(this)),
                                 keyed("addressMask/edit", maskEdit)};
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
        const auto timeout = text.empty() ? std::nullopt : std::optional(uint32_t(timeoutEdit->value()));
        edit("Change CAN no Rx timeout on %0",
             [timeout](const CanPortSetup& port) { port.setNoRxTimeout(timeout); });
    });
    timeoutReset->clicked.connect(this, [this] {
        edit("Reset CAN no Rx timeout on %0", [](const CanPortSetup& port) { port.setNoRxTimeout({}); });
    });
    const auto writeMask = [this] {
        const auto mask = maskBox->GetValue() ? std::optional(maskEdit->value()) : std::nullopt;
        edit("Change CAN Address Mask on %0",
             [mask](const CanPortSetup& port) { port.setAddressMask(mask); });
    };
    maskBox->clicked.connect(this, writeMask);
    maskEdit->valueChanged.connect(this, writeMask);
}

void CanPortOptions::edit(const char* stepName, const std::function<void(const CanPortSetup&)>& change) {
    const CanPortSetup port = ports.port();
    if (!mayWrite || !port) return;
    const quor::String name = quor::translate(stepName).arg(ports.portLabel());
    runGuarded(this, [&] { runAsStep(port.item()->getSetup(), name, [&] { change(port); }); });
}

void CanPortOptions::update(bool isEditable) {
    mayWrite = false;
    const CanPortSetup port = ports.port();
    modeLabel->SetLabel(quor::translate(port.isObdiiMode() ? "OBDII Mode" : "Normal Mode"));
    statusIdEdit->setValue(port.statusTxId());
    monitorAnyBox->SetValue(port.monitorAny());
    monitorAllBox->SetValue(port.monitorAllDefined());
    const std::optional<uint32_t> timeout = port.noRxTimeout();
    timeoutEdit->setText(timeout ? quor::formatInteger(*timeout) : quor::String());
    maskBox->SetValue(port.addressMask().has_value());
    maskEdit->setValue(port.addressMask().value_or(suggestedAddressMask));

    Enable(isEditable);
    for (wxWindow* const window : maskRows) window->Enable(!port.isObdiiMode());
    maskEdit->Enable(!port.isObdiiMode() && maskBox->GetValue());
    showControls(port);
    mayWrite = isEditable;
}

void CanPortOptions::showControls(const CanPortSetup& port) {
    const DisplayTypeInfo* const type = port ? &port.item()->getSetup().getDisplayType() : nullptr;
    const bool isFirstPort = type && port.port() == 0;
    const auto show = [](const std::vector<wxWindow*>& windows, bool isShown) {
        for (wxWindow* const window : windows) window->Show(isShown);
    };
    show(statusRow, type && type->hasCanStatusTxId);
    monitorAnyBox->Show(isFirstPort && type->monitorAnyCanMessage.canBeAvailable());
    monitorAllBox->Show(isFirstPort && type->monitorUsedCanChannels.canBeAvailable());
    show(timeoutRow, isFirstPort && type->configurableNoCanTimeout.canBeAvailable());
    show(maskRows, type && type->hasCANAddressMask);
    InvalidateBestSize();
    Layout();
}
