/*
 * Sets a CAN port to OBD-II mode and imports the ticked parameters of the chosen control units.
 * `importDefinitions` collects the ticked units, counts how many of them share each PID, and lets
 * `addUnit` turn their rows into named signals. Only then does it change the port and import the
 * signals one by one. `signals` and `rows` are parallel lists: the same index gives a signal and
 * the row with its PID.
 */
#include "can/database/import_obdii.h"

#include "can/receive/can_port_setup.h"
#include "can/receive/dudaz_z800.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/model/can_port_items.h"
#include "setup/model/setup.h"

using quor::CanId;
using quor::String;

namespace {

/// Returns those rows directly below `parent` that are at least partly ticked.
std::vector<const ImportObdiiModel::Node*> tickedRowsBelow(const ImportObdiiModel::Node& parent) {
    std::vector<const ImportObdiiModel::Node*> rows;
    for (int row = 0; row < parent.childCount(); ++row)
        if (parent.child(row)->value.checkState != ImportCheckState::Unticked)
            rows.push_back(parent.child(row));
    return rows;
}

void writePidValues(SetupItem& source, const ObdiiPidInfo& pid) {
    // In mode 1 the number must fit into one byte. Other modes store 16 bits, and also the length
    // and the mode.
    if (pid.mode == 1) {
        source.insertValueT<uint8_t>(VID_OBDII_PID, uint8_t(pid.id));
        return;
    }
    source.insertValueT<uint16_t>(VID_EXTENDED_OBDII_PID, uint16_t(pid.id));
    source.insertValueT<uint8_t>(VID_EXTENDED_OBDII_SIZE, pid.length);
    source.insertValueT<uint8_t>(VID_OBDII_MODE, pid.mode);
}

bool numbersFrames(const sdb::Signal& signal) {
    return signal.properties.name.find("MultiFrameMultiplex") != std::string::npos;
}

} // namespace

String refusalOfObdiiPort(const Setup& setup, uint32_t port) {
    // The search ends at the first number without a connection. Ports count from 0 but are shown
    // from 1: if port 0 is in OBD-II mode and port 1 asks, the text names Port 1 and Port 2.
    for (uint32_t other = 0; getConnectionItem(setup, other); ++other)
        if (other != port && getPortMode(setup, other) == CanPortMode::Obdii)
            return quor::translate(
                       "Only one CAN port can be set to OBDII mode.\n\nPort %0 is currently in OBDII "
                       "mode and must be set to normal mode before Port %1 can be set to OBDII mode.")
                .arg(other + 1)
                .arg(port + 1);
    return {};
}

ImportObdii::ImportObdii(const ImportObdiiModel& model, uint32_t port, const UserTask& task,
                         DuplicateResolver resolver)
    : ImportCan(port, task, std::move(resolver)), model(model) {}

void ImportObdii::importDefinitions() {
    const CanPortSetup connection(setup, port);
    if (!connection) return;
    std::vector<const Node*> units;
    uint16_t speedKhz = 500;
    for (const Node* const bus : tickedRowsBelow(*model.root())) {
        // A bus without a speed is skipped together with its units. If several ticked buses have
        // one, the last decides.
        if (!bus->value.speedKhz) continue;
        speedKhz = *bus->value.speedKhz;
        for (const Node* const unit : tickedRowsBelow(*bus)) units.push_back(unit);
    }
    // The counts must cover all units before the first `addUnit`, which uses them to choose the
    // names.
    for (const Node* const unit : units)
        for (const Node* const row : tickedRowsBelow(*unit)) ++pidEcuCount[row->value.pid.id];
    // May throw if a CAN ID is missing, and therefore comes before the first change to the port.
    for (const Node* const unit : units) addUnit(*unit);

    DudazZ800(setup, port).removeDataSet(); // `removeOthers` would leave the data set's flags
    connection.setObdiiMode(true);
    findSources(signals);
    removeOthers(signals);
    choiceForPort = ItemConflictChoice::Replace;
    for (size_t index = 0; index < signals.size(); ++index) importParameter(signals[index], *rows[index]);

    connection.setBitRateText(speedKhz == 500 ? "500k" : "250k");
    connection.setTerminationEnabled(false);
    // With no unit or several, the value is deleted, so that none is left from an earlier import.
    if (units.size() == 1)
        connection.item()->changeValueT<bool>(VID_SINGLE_OBDII_ECU, true);
    else
        connection.item()->deleteValue(VID_SINGLE_OBDII_ECU);
}

void ImportObdii::addUnit(const Node& unit) {
    std::optional<CanId> id = unit.value.canId;
    // A default ID means that the user has to be asked. Without a `requestCanId`, or without an
    // answer, the import is aborted. A unit without rows isn't worth a question and adds nothing.
    if (id == CanId() && unit.childCount() > 0)
        id = requestCanId ? requestCanId(unit.value.label) : std::nullopt;
    if (!id) throw quor::OperationAbortedException();
    for (const Node* const row : tickedRowsBelow(unit)) {
        // The unit's place counts among all units of its bus, even unticked ones. If the first and
        // third units share a PID, the first keeps the plain name and the third gets "_E3". The
        // suffix is also part of the identity.
        const bool needsSuffix = unit.row() > 0 && pidEcuCount[row->value.pid.id] > 1;
        const String suffix = needsSuffix ? "_E" + quor::toString(unit.row() + 1) : String();
        const auto add = [&](const sdb::Signal& signal, const String& name) {
            signals.push_back({&signal, *id, name, identityOfParameter(name)});
            rows.push_back(&row->value);
        };
        if (!row->value.message) {
            add(firstByte, "PID " + formatPid(row->value.pid.id) + suffix + ChannelSuffix::canRaw);
            continue;
        }
        for (const sdb::Signal& signal : row->value.message->signals) {
            String name(signal.properties.name);
            // Adds the PID in base 16, so that the frame counters of different PIDs get different
            // names: 244 adds "F4".
            if (numbersFrames(signal)) name += quor::formatInteger(row->value.pid.id, 0, 16).Upper();
            add(signal, name + suffix);
        }
    }
}

void ImportObdii::importParameter(const ImportedSignal& signal, const ImportObdiiNode& row) {
    const Item channel = importSignal(signal);
    // Without a channel there is no source to write the PID to.
    if (!channel) return;
    writePidValues(*getRootSourceItem(channel), row.pid);
    const bool isCounter =
        numbersFrames(*signal.signal) && channelKind(signal.signal->properties) == ChannelKind::Plain;
    // A parameter marked as hidden is hidden whatever its kind, a frame counter only if its kind
    // is `Plain`.
    if (row.pid.hidden || isCounter) channel->insertValueT<bool>(VID_HIDDEN, true);
}
