#include "can/database/import_obdii.h"

#include <algorithm>
#include <iterator>

#include "can/receive/can_port_setup.h"
#include "can/receive/dudaz_z800.h"
#include "can/receive/received_channels.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/channels/can_receive.h"
#include "setup/channels/channel_names.h"
#include "setup/model/setup.h"
#include "setup/store/can_identifiers.h"

using quor::CanId;
using quor::String;

namespace {

/// Wholly or partly.
std::vector<const ImportObdiiModel::Node*> tickedRowsBelow(const ImportObdiiModel::Node& parent) {
    std::vector<const ImportObdiiModel::Node*> rows;
    for (int row = 0; row < parent.childCount(); ++row)
        if (parent.child(row)->value.checkState != ImportCheckState::Unticked)
            rows.push_back(parent.child(row));
    return rows;
}

void writePidValues(SetupItem& source, const ObdiiPidInfo& pid) {
    if (pid.mode == 1) {
        source.insertValueT<uint8_t>(VID_OBDII_PID, uint8_t(pid.id));
        return;
    }
    source.insertValueT<uint16_t>(VID_EXTENDED_OBDII_PID, uint16_t(pid.id));
    source.insertValueT<uint8_t>(VID_EXTENDED_OBDII_SIZE, pid.length);
    source.insertValueT<uint8_t>(VID_OBDII_MODE, pid.mode);
}

} // namespace

String refusalOfObdiiPort(const Setup& setup, uint32_t port) {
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
        if (!bus->value.speedKhz) continue;
        speedKhz = *bus->value.speedKhz;
        for (const Node* const unit : tickedRowsBelow(*bus)) units.push_back(unit);
    }
    for (const Node* const unit : units)
        for (const Node* const row : tickedRowsBelow(*unit)) ++pidEcuCount[row->value.pid.id];

    findNamesOfUser();
    for (const Item& source : replaceableSources(setup, port)) noteChoices(*choices, source);
    DudazZ800(setup, port).removeDataSet(); // or its flags would stay
    clearCanReceive(setup, port);
    connection.setObdiiMode(true);
    for (const Node* const unit : units) importUnit(*unit);

    connection.setBitRateText(speedKhz == 500 ? "500k" : "250k");
    connection.setTerminationEnabled(false);
    if (units.size() == 1)
        connection.item()->changeValueT<bool>(VID_SINGLE_OBDII_ECU, true);
    else
        connection.item()->deleteValue(VID_SINGLE_OBDII_ECU);
}

/// Of what the port receives, and of what it did before it was cleared.
void ImportObdii::findNamesOfUser() {
    std::vector<Item> sources = replaceableSources(setup, port);
    std::ranges::copy(SignalChoices::keptSignals(setup, port), std::back_inserter(sources));
    for (const Item& source : sources) {
        const CanSetupSignal signal(source);
        if (!FormerSignals::isNamedByUser(*source) || signal.obdii().pid() == 0) continue;
        const quor::CanBitField bits = signal.place().bitField();
        namesOfUser.try_emplace({signal.canId(), signal.obdii().mode(), signal.obdii().pid(), bits.offset,
                                 bits.length, signal.multiplexing().value().index},
                                FormerSignals::channelNameOf(*source));
    }
}

String ImportObdii::nameOf(const Value& value, const String& usual) const {
    const auto found = namesOfUser.find(value);
    return found == namesOfUser.end() ? usual : found->second;
}

void ImportObdii::keepNameOfUser(const Value& value, SetupItem& source) const {
    if (namesOfUser.contains(value))
        renameChannelItem(source, freeChannelName(setup, source.getString(VID_NAME) + ChannelSuffix::value));
}

void ImportObdii::importUnit(const Node& unit) {
    std::optional<CanId> id = unit.value.canId;
    if (id == CanId() && unit.childCount() > 0)
        id = requestCanId ? requestCanId(unit.value.label) : std::nullopt;
    if (!id) throw quor::OperationAbortedException();
    for (const Node* const row : tickedRowsBelow(unit)) {
        const bool needsSuffix = unit.row() > 0 && pidEcuCount[row->value.pid.id] > 1;
        const String suffix = needsSuffix ? "_E" + quor::toString(unit.row() + 1) : String();
        if (row->value.message)
            importPid(row->value, *id, suffix);
        else
            createRawPidChannel(row->value.pid, *id, suffix);
    }
}

void ImportObdii::importPid(const ImportObdiiNode& row, CanId unitId, const String& suffix) {
    for (const sdb::Signal& signal : row.message->signals) {
        String name(signal.properties.name);
        const bool numbersFrames = signal.properties.name.find("MultiFrameMultiplex") != std::string::npos;
        if (numbersFrames) name += quor::formatInteger(row.pid.id, 0, 16).Upper();
        const quor::CanBitField bits = signal.properties.bitField();
        const Value value{unitId,      row.pid.mode, row.pid.id,
                          bits.offset, bits.length,  signal.properties.multiplexValue};
        const Item source = createCanSource(nameOf(value, name + suffix), signal, unitId);
        if (!source) continue;
        writePidValues(*source, row.pid);
        const Item channel = createChannels(source, source->getString(VID_NAME), signal);
        if (row.pid.hidden || (numbersFrames && channelKind(signal.properties) == ChannelKind::Plain))
            channel->insertValueT<bool>(VID_HIDDEN, true);
        keepNameOfUser(value, *source);
    }
}

/// It holds the first byte of the answer's data.
void ImportObdii::createRawPidChannel(const ObdiiPidInfo& pid, CanId unitId, const String& suffix) {
    const Item source = createNamedSource("PID " + formatPid(pid.id) + suffix + ChannelSuffix::canRaw);
    if (!source) return;
    writeCanId(*source, canOutputId, unitId);
    writePidValues(*source, pid);
    const CanDbcData layout{{}, 24, 8, CanDataType::Unsigned, true, {}};
    source->insertValueT<uint8_t>(VID_CAN_DBC_START_BIT, uint8_t(layout.startBit));
    source->insertValueT<uint8_t>(VID_CAN_DBC_LENGTH, uint8_t(layout.length));
    source->insertValueT<CanDataType>(VID_CAN_DBC_DATA_TYPE, layout.dataType);
    layout.insertCompatibleCanMask(source.get());
    createOutput(source, source->getString(VID_NAME), {});
}
