/*
 * Shows the settings of one CAN port and writes each change as a step. `port` is built anew from
 * the setup and the chosen index at each call, so it follows both. `update` fills the controls and
 * then shows those that the port has. Changes by the user go through `edit`, which fills the
 * controls again afterwards, so that they show what the setup really holds. While the list of
 * ports is rebuilt, `isListingPorts` holds back both edits and `portChanged`.
 */
#include "can/pages/can_port_panel.h"

#include <limits>

#include "framework/base/numbers.h"
#include "framework/base/translate.h"
#include "framework/base/value_scope.h"
#include "framework/base/written_number.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/inputs/can_id_edit.h"
#include "widgets/inputs/check_box.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"

using quor::CanId;
using quor::String;
using quor::translate;

namespace {

// The 0 is no bit rate but the entry that turns CAN-FD off.
constexpr uint32_t offeredDataBitRates[] = {5000000, 4000000, 3000000, 2000000, 1000000, 500000, 0};

// Makes the texts of the lists and also the texts by which `fillControls` finds an entry again, so
// both must come from here.
String bitRateLabel(uint32_t bitsPerSecond) {
    return bitsPerSecond == 0 ? String(translate("Disable CAN-FD")) : formatBitRate(bitsPerSecond);
}

} // namespace

// Tries each unit as an ending until the rest is a number. For "500 kbit/s", the empty unit leaves
// the whole text and "bit/s" leaves "500 k", which are no numbers; "kbit/s" leaves 500 and gives
// 500000. Capital letters don't matter, and a number without a unit counts as bit/s.
std::optional<uint32_t> parseBitRate(const String& text) {
    constexpr std::pair<const char*, double> units[] = {
        {"", 1}, {"bit/s", 1}, {"kbit/s", 1e3}, {"mbit/s", 1e6}};
    const String typed = String::fromTrimmed(text).lower();
    for (const auto& [name, factor] : units) {
        wxString number;
        const bool isUnit = typed.EndsWith(String(name), &number);
        const auto written = isUnit ? quor::writtenNumber(number) : std::nullopt;
        if (!written) continue;
        constexpr double slack = 1e-6; // against rounding errors, as in 4.1 * 1e6
        // The conversion to an integer cuts off the fraction. 4.1 * 1e6 comes out just below
        // 4100000 and would become 4099999 without the slack.
        const double rate = *written * factor + slack;
        // The range is checked before the conversion, which is undefined for a number that doesn't
        // fit. 5000 mbit/s exceeds the largest 32-bit number and so gives no result.
        if (rate >= 0 && rate <= std::numeric_limits<uint32_t>::max()) return uint32_t(rate);
    }
    return std::nullopt;
}

CanPortPanel::CanPortPanel(wxWindow* parent)
    : SetupPanel(parent),
      portSelector(new qwx::ComboBox(this)),
      bitRateSelector(new qwx::DataBoundComboBox<uint8_t>(this)),
      dataBitRateSelector(new qwx::DataBoundComboBox<uint32_t>(this, 0)),
      dataBitRateWarning(new qwx::ImageWidget(this, FindThemedPng("warning"))),
      terminationBox(new qwx::CheckBox(this)),
      xcpBox(new qwx::CheckBox(this)),
      xcpTxEdit(new qwx::CanIdEdit(this)),
      xcpRxEdit(new qwx::CanIdEdit(this)) {
    for (const CanBitRate& rate : canBitRates())
        bitRateSelector->appendItem(bitRateLabel(rate.bitsPerSecond), rate.code);
    for (const uint32_t rate : offeredDataBitRates) dataBitRateSelector->appendItem(bitRateLabel(rate), rate);
    xcpTxEdit->allowNone();
    xcpRxEdit->allowNone();
    layOut();
    connectControls();
    // Hides what depends on a port until there is a setup.
    showControls({});
}

void CanPortPanel::layOut() {
    constexpr int besideText = 39; // margins and an arrow
    auto table = qwx::SizerChain::flex(0, 2);
    const auto addRow = [&](std::vector<wxWindow*>& row, const char* labelKey, wxWindow* control,
                            wxWindow* sign = nullptr) {
        auto* const label = new qwx::Label(this);
        quor::AssignHelpId(labelKey, label);
        // Appends instead of assigning, because `xcpIdRows` collects two rows.
        row.insert(row.end(), {label, control});
        // All controls get the width of the same sample text, so that they line up.
        control->SetMinSize(wxSize(GetTextExtent(L"Port 8 (Model IPC)").x + besideText, -1));
        table.add(label, 0, wxALIGN_CENTRE_VERTICAL);
        table.add(qwx::SizerChain::horizontal().add(control).add(sign, 0, wxALIGN_CENTRE_VERTICAL));
    };
    addRow(portRow, "CanPortPanel/portLabel", portSelector);
    addRow(bitRateRow, "CanPortPanel/baudrateLabel", bitRateSelector);
    addRow(dataBitRateRow, "CanPortPanel/dataBitrateLabel", dataBitRateSelector, dataBitRateWarning);
    // The two boxes have no labels and fill both cells of one row.
    table.add(terminationBox).add(xcpBox);
    addRow(xcpIdRows, "CanPortPanel/xcpDeviceTxLabel", xcpTxEdit);
    addRow(xcpIdRows, "CanPortPanel/xcpDeviceRxLabel", xcpRxEdit);
    auto* const heading = new qwx::LabelDivider(this, translate("Port"));
    SetSizer(qwx::SizerChain::vertical().add(heading, 0, wxEXPAND).add(table).build());

    quor::AssignHelpId("CanPortPanel/portSelector", portSelector);
    quor::AssignHelpId("CanPortPanel/baudrateSelector", bitRateSelector);
    quor::AssignHelpId("CanPortPanel/dataBitrateSelector", dataBitRateSelector);
    quor::AssignHelpId("CanPortPanel/dataBitrateWarning", dataBitRateWarning);
    quor::AssignHelpId("CanPortPanel/terminationResistor", terminationBox);
    quor::AssignHelpId("CanPortPanel/xcpEnabled", xcpBox);
    quor::AssignHelpId("CanPortPanel/xcpDeviceTxId", xcpTxEdit);
    quor::AssignHelpId("CanPortPanel/xcpDeviceRxId", xcpRxEdit);
}

void CanPortPanel::connectControls() {
    portSelector->indexSignal.connect(this, [this](int index) {
        if (isListingPorts) return;
        // The panel shows the new port before others hear of it, so that listeners find it up to
        // date.
        refreshIfPending();
        portChanged.emit(index);
    });
    bitRateSelector->valueChanged.connect(this, [this](uint8_t code) {
        edit(translate("Set baud rate to %0 on %1").arg(bitRateSelector->GetValue()).arg(portLabel()),
             [code](const CanPortSetup& port) { port.setBitRateCode(code); });
    });
    dataBitRateSelector->valueChanged.connect(this, &CanPortPanel::setDataBitRate);
    // Typed text is taken over on Enter or when the box loses the focus, and not at each key.
    dataBitRateSelector->enterSignal.connect(this, &CanPortPanel::takeTypedDataBitRate);
    dataBitRateSelector->GetTextCtrl()->Bind(wxEVT_KILL_FOCUS,
                                             [self = quor::GuardedPtr(this)](wxEvent& event) {
                                                 event.Skip();
                                                 // The focus can also be lost while the panel is
                                                 // being destroyed. The pointer covers a panel that
                                                 // is gone, and the second test one that is just
                                                 // going.
                                                 if (self && !self->IsBeingDeleted())
                                                     self->takeTypedDataBitRate();
                                             });
    terminationBox->clicked.connect(this, &CanPortPanel::setTermination);
    // Ticking the box writes 0x7E8 and 0x7E0, whatever the two identifier boxes show.
    xcpBox->clicked.connect(this, [this](bool isOn) {
        const String name = translate("Change XCP on %0").arg(portLabel());
        if (isOn)
            enableXcp(name, CanId::standard(0x7E8), CanId::standard(0x7E0));
        else
            edit(name, &CanPortSetup::disableXcp);
    });
    // `enableXcp` takes both identifiers, so a change of one writes the other again.
    for (qwx::CanIdEdit* const each : {xcpTxEdit, xcpRxEdit}) {
        each->valueChanged.connect(this, [this] {
            // Without this check, a change of an identifier would turn XCP on.
            if (!port().isXcpEnabled()) return;
            enableXcp(translate("Change XCP CAN IDs on %0").arg(portLabel()), xcpTxEdit->value(),
                      xcpRxEdit->value());
        });
    }
}

// ---- Showing

void CanPortPanel::setSetup(const std::shared_ptr<Setup>& newSetup) {
    // With the same setup, the list and the chosen port stay as they are.
    if (newSetup != getSetup()) {
        const quor::ValueScope listing(isListingPorts, true);
        portSelector->clear();
        for (uint32_t index = 0; newSetup && index < newSetup->getDisplayType().nCAN; ++index)
            portSelector->Append(newSetup->getDisplayType().canPortText(index));
        portSelector->setSelection(0);
    }
    // Until this call, `port` would combine the former setup with an index of the new list. That
    // is why the signals are held back above.
    SetupPanel::setSetup(newSetup);
}

void CanPortPanel::selectPort(int index) {
    // A negative index keeps the present choice.
    if (index >= 0) portSelector->setSelection(index);
}

CanPortSetup CanPortPanel::port() const {
    return getSetup() && portIndex() >= 0 ? CanPortSetup(*getSetup(), uint32_t(portIndex())) : CanPortSetup();
}

void CanPortPanel::update() {
    const CanPortSetup shown = port();
    fillControls(shown);
    showControls(shown);
}

void CanPortPanel::fillControls(const CanPortSetup& shown) {
    // Selecting by text doesn't emit a signal.
    if (shown.bitRate() == 0)
        bitRateSelector->setSelection(wxNOT_FOUND);
    else
        bitRateSelector->setValue(bitRateLabel(shown.bitRate()));
    const uint32_t dataRate = shown.dataBitRate();
    const bool isOffered = std::ranges::count(offeredDataBitRates, dataRate) > 0;
    // A rate that isn't in the list, such as 2500000, is shown as a plain number, which
    // `parseBitRate` can read back. The selection is cleared first, so that no listed rate stays
    // chosen.
    if (!isOffered) dataBitRateSelector->setSelection(wxNOT_FOUND);
    dataBitRateSelector->setValue(isOffered ? bitRateLabel(dataRate) : quor::toString(dataRate));
    terminationBox->SetValue(shown.isTerminationEnabled());
    xcpBox->SetValue(shown.isXcpEnabled());
    xcpTxEdit->setValue(shown.xcpDeviceTxId());
    xcpRxEdit->setValue(shown.xcpDeviceRxId());

    const bool isUnlocked = getSetup() && getSetup()->getSetupKind() != Setup::Kind::Locked;
    // `portSelector` isn't among them: in a locked setup the user can still look at the other
    // ports.
    for (wxWindow* const each :
         std::initializer_list<wxWindow*>{bitRateSelector, dataBitRateSelector, terminationBox, xcpBox})
        each->Enable(isUnlocked);
    for (wxWindow* const each : xcpIdRows) each->Enable(isUnlocked && shown.isXcpEnabled());
}

void CanPortPanel::showControls(const CanPortSetup& shown) {
    bool hasChanged = false;
    const auto show = [&](const std::vector<wxWindow*>& windows, bool isShown) {
        // `Show` returns true only if the visibility has really changed, so the windows are laid
        // out again only when needed.
        for (wxWindow* const each : windows) hasChanged |= each->Show(isShown);
    };
    // False for an empty port, and tested first below, so `getSetup()` isn't used when there is no
    // setup.
    const bool hasWires = shown && !shown.isVirtual();
    const uint32_t dataRate = shown.fdDataBitRate();
    show(portRow, portSelector->GetCount() > 1);
    show(bitRateRow, hasWires);
    show(dataBitRateRow, hasWires && getSetup()->getDisplayType().hasCANFD);
    // Warns if the data would be sent more slowly than the rest, as with 500000 for data and
    // 1000000 otherwise. A data rate of 0 gives no warning.
    show({dataBitRateWarning}, dataRate != 0 && dataRate < shown.bitRate());
    show({terminationBox}, hasWires && getSetup()->getDisplayType().hasCanTerminationResistor);
    show({xcpBox}, shown.isXcpAvailable());
    show(xcpIdRows, shown.isXcpAvailable());
    if (hasChanged) qwx::layoutFromTop(this);
}

// ---- Edits

void CanPortPanel::edit(const String& stepName, const std::function<void(const CanPortSetup&)>& change) {
    // Fixes the port for the whole step, even if another one is chosen meanwhile.
    const CanPortSetup edited = port();
    if (!mayWrite() || isListingPorts || !edited || edited.isVirtual()) return;
    const quor::Guard self(this);
    runGuarded(this, [&] { runAsStep(*getSetup(), stepName, [&] { change(edited); }); });
    // Replaces what the user has entered by what the setup holds now, in case the two differ.
    if (self.isAlive()) fillControls(port());
}

void CanPortPanel::enableXcp(const String& stepName, CanId deviceTxId, CanId deviceRxId) {
    const quor::Guard self(this);
    // Stays empty if the identifiers were accepted or if `edit` did nothing. The message waits
    // until the step has ended, so that no dialog is open within it.
    String refusal;
    edit(stepName, [&](const CanPortSetup& port) { refusal = port.enableXcp(deviceTxId, deviceRxId); });
    if (self.isAlive() && !refusal.empty()) showAppMessageBox(refusal, wxOK, this);
}

void CanPortPanel::setDataBitRate(uint32_t bitsPerSecond) {
    edit(translate("Set data bit rate to %0 on %1").arg(dataBitRateSelector->GetValue()).arg(portLabel()),
         [bitsPerSecond](const CanPortSetup& port) { port.setDataBitRate(bitsPerSecond); });
}

/// Takes over the bit rate that the user has typed. If the text is no bit rate, the present one is shown
/// again.
void CanPortPanel::takeTypedDataBitRate() {
    const String text = dataBitRateSelector->GetValue();
    // The list is searched first, because its entry for turning CAN-FD off is no number that
    // `parseBitRate` could read. A text that isn't listed gives no value here.
    const std::optional<uint32_t> listed =
        dataBitRateSelector->valueAt(dataBitRateSelector->FindString(text));
    const std::optional<uint32_t> typed = listed ? listed : parseBitRate(text);
    // The comparison keeps a mere loss of focus from adding a step.
    if (typed && *typed != port().dataBitRate()) return setDataBitRate(*typed);
    if (mayWrite()) fillControls(port());
}

void CanPortPanel::setTermination(bool isOn) {
    if (isOn && mayWrite() && port().isObdiiMode()) {
        const quor::Guard self(this);
        // Another port or setup may be chosen while the question is open, and the answer must not
        // apply to it. Holding the item also keeps a new one from getting the same address.
        const quor::RCPtr<SetupItem> asked = port().item();
        const String question = translate(
            "It is not recommended to enable the termination resistor on OBDII connections. Enable anyway?");
        const bool isWanted = showAppMessageBox(question, wxYES_NO, this) == wxID_YES;
        if (!self.isAlive()) return;
        // The click has already ticked the box, so it is set back to the state of the port that is
        // chosen now.
        if (!isWanted || port().item() != asked) return fillControls(port());
    }
    edit(translate("Set termination resistor = %0 on %1").arg(isOn).arg(portLabel()),
         [isOn](const CanPortSetup& port) { port.setTerminationEnabled(isOn); });
}
