/*
 * Builds the tree of buses, control units and parameters, either from a scan or from a database.
 * Both ways replace `definitions` and all rows between beginRebuild and endRebuild. Parameter rows
 * point to messages inside `definitions`, so rows and definitions are always exchanged together,
 * with the old rows cleared first. A scan tells which parameters a unit supports and takes their
 * names from the definitions, while a database supplies units and parameters itself.
 */
#include "can/database/import_obdii_model.h"

#include <algorithm>

#include "can/database/can_database_file.h"
#include "framework/base/translate.h"

using quor::CanId;
using quor::String;
using quor::translate;

namespace {

constexpr ImportRow::Kind unitRowKind = ImportRow::Kind::Message;
constexpr ImportRow::Kind pidRowKind = ImportRow::Kind::Signal;

ObdiiPidInfo pidOfMessage(const sdb::Message& message) {
    return parseObdiiMessageName(message.name, message.id);
}

String labelOfScannedPort(const ObdiiPort& port, uint32_t index) {
    // Ports count from 0 in the code and from 1 in texts: index 1 with a speed of 500 gives "Port
    // 2: 500 kHz".
    if (!port.hasEcus()) return translate("Port %0: No ECUs Found").arg(index + 1);
    return translate("Port %0: %1 kHz").arg(index + 1).arg(port.speedKhz);
}

/// Returns the address from a control unit's attribute, whose highest bit marks an extended identifier.
CanId addressOfUnit(const sdb::Node& node) {
    // A node without the attribute gets address 0, which the rows treat as unknown.
    const sdb::AttributeValue* const attribute = node.attributes.find("ECU_ADDRESS");
    const auto address = uint32_t(attribute ? attribute->toInteger() : 0);
    return address & sdb::Message::extendedFlag ? CanId::extended(address) : CanId::standard(address);
}

} // namespace

// ---- Scans

void ImportObdiiModel::showScan(const std::vector<ObdiiPort>& ports, std::unique_ptr<ImportDbcModel> known,
                                std::optional<uint32_t> selectedPort) {
    // The old rows may point into the old definitions, so they go before `definitions` is
    // replaced.
    clear();
    beginRebuild();
    definitions = std::move(known);
    for (uint32_t index = 0; index < ports.size(); ++index) {
        const ObdiiPort& port = ports[index];
        Node& bus = *root()->appendChild({{ImportRow::Kind::Bus, labelOfScannedPort(port, index)}});
        for (const ObdiiEcu& ecu : port.ecus) {
            Node& unit =
                *bus.appendChild({{unitRowKind, translate("ECU ID %0").arg(formatCanId(ecu.canId))}});
            unit.value.canId = ecu.canId;
            for (const uint32_t id : ecu.supportedPids()) addScannedPid(unit, id);
        }
        // A port without units keeps its row, but gets no speed and can't become the default
        // selection.
        if (!port.hasEcus()) continue;
        bus.value.speedKhz = port.speedKhz;
        // The first port with units is chosen once and then kept: if ports 1 and 2 have units and
        // port 0 has none, index 1 is ticked and index 2 is unticked.
        if (!selectedPort) selectedPort = index;
        tick(bus, index == selectedPort);
    }
    endRebuild();
}

void ImportObdiiModel::addScannedPid(Node& unit, uint32_t id) {
    const std::list<sdb::Message>& messages = network().messages;
    const auto named = std::ranges::find_if(messages, [id](const sdb::Message& each) {
        return pidOfMessage(each).hidden || uint16_t(each.id) == id;
    });
    if (named == messages.end() || pidOfMessage(*named).hidden) return;

    ImportObdiiNode row{{pidRowKind, formatPid(id) + " " + String(named->name)}};
    row.pid.id = id;
    const auto defining = std::ranges::find_if(
        messages, [id](const sdb::Message& each) { return pidOfMessage(each).id == id; });
    // The messages are in a std::list, whose elements keep their addresses, so the pointer holds
    // as long as `definitions` does.
    if (defining != messages.end()) row.message = &*defining;
    unit.appendChild(std::move(row));
}

// ---- Databases

void ImportObdiiModel::loadDatabase(const CanDatabaseFile& file) {
    // Loading fills a separate model, so an exception leaves this function before the current rows
    // and definitions are touched.
    auto loaded = std::make_unique<ImportDbcModel>();
    loaded->load(file);
    clear();
    beginRebuild();
    definitions = std::move(loaded);
    Node& bus = *root()->appendChild({{ImportRow::Kind::Bus, "OBDII"}});
    const sdb::AttributeValue* const speed = definitions->database().attributes.find("BUS_SPEED_KHZ");
    bus.value.speedKhz = speed ? uint16_t(speed->toInteger()) : 500;
    const ImportDbcModel::Node& senders = *definitions->root()->child(0);
    // No row is ticked explicitly here: rows start as ticked by the default in ImportRow, so the
    // whole database is preselected.
    for (int row = 0; row < senders.childCount(); ++row) addDatabaseUnit(bus, *senders.child(row));
    endRebuild();
}

void ImportObdiiModel::addDatabaseUnit(Node& bus, const ImportDbcModel::Node& sender) {
    const sdb::Node& node = *sender.value.as<sdb::Node>();
    const CanId address = addressOfUnit(node);
    String label(node.name);
    // The placeholder name would tell the user nothing, so the address takes its place; an address
    // of 0 leaves only the word "ECU".
    if (node.name == sdb::noNodeName)
        label = translate("ECU %0").arg(address == CanId() ? String() : formatCanId(address));
    Node& unit = *bus.appendChild({{unitRowKind, label}});
    unit.value.canId = address;

    for (int place = 0; place < sender.childCount(); ++place) {
        const sdb::Message& message = *sender.child(place)->value.as<sdb::Message>();
        ImportObdiiNode row{{pidRowKind}};
        row.pid = pidOfMessage(message);
        // This is the name without its "_OBDXX_" ending, which parseObdiiMessageName has cut off.
        row.label = String(row.pid.name);
        row.message = &message;
        if (!row.pid.hidden) unit.appendChild(std::move(row));
    }
}
