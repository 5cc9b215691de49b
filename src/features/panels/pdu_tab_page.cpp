/*
 * Edits one of several power distribution units, chosen by index, from which showValues() and the
 * write handlers build a short-lived PduModel over the setup. offer() fills the port list that
 * showValues() relies on, and the radio buttons decide which widgets are enabled. User input
 * reaches write() through changeMode(), changePort() or the changed signal of a row. As the
 * handlers read index when they run, pending input has to be committed before the unit changes.
 */
#include "features/panels/pdu_tab_page.h"

#include "features/panels/pdu_model.h"
#include "features/panels/pdu_tab_channel.h"
#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "widgets/inputs/combo_box.h"
#include "widgets/inputs/label_selectable.h"
#include "widgets/inputs/radio_button.h"

using quor::translate;
using qwx::RadioButton;
using qwx::SizerChain;

PduTabPage::PduTabPage(wxWindow* parent)
    : DeviceSetupPanel(parent, "PduTabPage"),
      notUsed(controls.make<RadioButton>("modeOff", quor::String(), wxRB_GROUP)),
      monitored(controls.make<RadioButton>("modeMonitor")),
      controlled(controls.make<RadioButton>("modeControl")),
      ports(controls.make<qwx::ComboBox>("canPort")),
      firstRxId(controls.make<qwx::LabelSelectable>("canRx1Value")),
      secondRxId(controls.make<qwx::LabelSelectable>("canRx2Value")),
      txId(controls.make<qwx::LabelSelectable>("canTxLimitValue")) {
    SetName(L"PduTabPage");
    for (RadioButton* const mode : {notUsed, monitored, controlled})
        mode->clicked.connect(this, &PduTabPage::changeMode);
    ports->indexSignal.connect(this, &PduTabPage::changePort);

    auto page = SizerChain::vertical();
    page.add(controls.divider("modeDivider"), 0, wxEXPAND).add(notUsed).add(monitored).add(controlled);
    page.add(controls.divider("canDivider"), 0, wxEXPAND).add(createCanSection());
    page.add(controls.divider("channelsDivider"), 0, wxEXPAND).add(createOutputs(), 0, wxEXPAND);
    controls.setContent(page);
    // Has to follow createCanSection() and createOutputs(), which fill the lists of controls that
    // it goes through.
    updateEnableState();
}

// Stands here because the header only declares PduTabChannel, while destroying the rows needs the
// complete type.
PduTabPage::~PduTabPage() = default;

SizerChain PduTabPage::createCanSection() {
    auto pairs = SizerChain::horizontal();
    const auto add = [&](const char* labelKey, wxWindow* value, std::vector<wxWindow*>& group) {
        group.push_back(controls.label(labelKey));
        pairs.add(group.back(), 0, wxALIGN_CENTRE_VERTICAL).add(value, 0, wxALIGN_CENTRE_VERTICAL);
        pairs.addSpacer(qwx::defaultBorder());
        group.push_back(value);
    };
    add("canPortLabel", ports, receiveControls);
    add("canRx1Label", firstRxId, receiveControls);
    add("canRx2Label", secondRxId, receiveControls);
    add("canTxLimitLabel", txId, transmitControls);
    // The width of this sample of 14 characters is a minimum, so a shorter id does not make its
    // field narrower.
    for (qwx::LabelSelectable* const id : {firstRxId, secondRxId, txId})
        id->SetMinSize({id->GetTextExtent(L"0x000A06100000").x, id->GetMinSize().y});
    return pairs;
}

SizerChain PduTabPage::createOutputs() {
    constexpr int gapDown = 10;
    constexpr int gapAcross = 20;
    constexpr int inputColumn = 2;
    auto table = SizerChain::flex(0, PduTabChannel::columnCount, gapDown, gapAcross);
    // Two empty cells stand above the label and the mode, so the three headings land on columns 2
    // to 4, counted from 0.
    table.growColumn(inputColumn).addSpacer(0).addSpacer(0);
    for (const char* const heading : {"inputLabel", "limitLabel", "retryLabel"})
        table.add(controls.label(heading));

    for (uint8_t output = 0; output < PduModel::outputCount; ++output) {
        PduTabChannel* const row =
            rows.emplace_back(std::make_unique<PduTabChannel>(body(), output, table)).get();
        offerChannels(row->inputPicker(), switchChannels);
        // The raw pointer stays valid while rows grows, since the vector moves the unique_ptr and
        // not the row.
        row->changed.connect(this, [this, row](const wxWindow* control) {
            write([&](Setup& setup) { row->apply(PduModel(setup, index), control); });
        });
    }
    return table;
}

void PduTabPage::setPduIndex(uint8_t newIndex) {
    if (newIndex == index) return;
    // Comes before the new index is stored: if committing a typed limit emits changed, the handler
    // writes to the unit that index names at that moment.
    for (const auto& row : rows) row->commitText();
    index = newIndex;
    updateNow();
}

/// Returns the node of the whole setup, as a unit's settings are stored in several places.
quor::RCPtr<SetupNode> PduTabPage::findNode(Setup& setup) {
    return setup.getInfoItem();
}

void PduTabPage::offer(const DisplayTypeInfo& display) {
    ports->clear();
    for (uint32_t port = 0; port < display.nCAN; ++port) ports->appendItems({display.canPortText(port)});
}

void PduTabPage::showValues(Setup& setup) {
    const PduModel pdu(setup, index);
    (pdu.hasCanOutputs() ? controlled : pdu.hasCanSources() ? monitored : notUsed)->SetValue(true);
    // With two ports in the list, a stored port of 2 is past its end and gives -1, which selects
    // nothing.
    ports->setSelection(pdu.canPort() < ports->GetCount() ? pdu.canPort() : -1);
    firstRxId->setText(quor::formatCanId(pdu.rxId1()));
    secondRxId->setText(quor::formatCanId(pdu.rxId2()));
    txId->setText(quor::formatCanId(pdu.txId()));
    for (const auto& row : rows) row->update(pdu);
    updateEnableState();
    changed.emit();
}

// Off disables both groups and the rows, monitoring enables only the receive group with the port,
// and control enables everything. The radio buttons have to be set before this is called.
void PduTabPage::updateEnableState() {
    for (wxWindow* const control : receiveControls) control->Enable(!notUsed->GetValue());
    for (wxWindow* const control : transmitControls) control->Enable(controlled->GetValue());
    for (const auto& row : rows) row->setWidgetsEnabled(controlled->GetValue());
}

void PduTabPage::changeMode() {
    write(translate("Changed PDU%0 mode").arg(index + 1), [this](Setup& setup) {
        const PduModel pdu(setup, index);
        if (controlled->GetValue())
            pdu.setModeControl();
        else if (monitored->GetValue())
            pdu.setModeMonitor();
        else
            pdu.setModeOff();
    });
}

void PduTabPage::changePort(int port) {
    // Without this check, -1 for no selection would be cast to port 255.
    if (port < 0) return;
    write(translate("Changed PDU%0 CAN Port").arg(index + 1),
          [&](Setup& setup) { PduModel(setup, index).setCanPort(uint8_t(port)); });
}
