/*
 * Writes a display's log records into its setup, so that the display's logger can follow them.
 * build() first removes what an earlier call has left, then has a RecordTable made from the
 * cleaned setup, and at last writes the table's CAN records and schedule back. The adaptors for
 * the root, the display and its screen refer to one store, so each step sees the changes of the
 * step before. The constructor makes sure that the display and the screen exist, and the later
 * steps rely on this.
 */
#include "logdata/logger/record_table_builder.h"

#include <unordered_map>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/sensors/sensor_types.h"

namespace {

constexpr const char* logGaugeName = "LOG";

SetupItemAdaptor findLoggersScreen(const SetupItemAdaptor& display) {
    for (const SetupItemAdaptor& screen : display.childRange(TID_SCREEN_PAGES))
        if (screen.getValueTP<uint16_t>(VID_IDNUM) == PAGE_ALL_SCREENS) return screen;
    return {};
}

/// Returns the first numeric channel that reads each source.
std::unordered_map<Velmora5::ItemHandle, SetupItemAdaptor> firstNumericReaders(
    const SetupItemAdaptor& display) {
    // emplace() keeps the entry that is already there, so a second numeric output for the same
    // source changes nothing.
    std::unordered_map<Velmora5::ItemHandle, SetupItemAdaptor> readers;
    for (const SetupItemAdaptor& output : display.childRange(TID_OUTPUT))
        if (output.getValueTP<SensorOutputType>(VID_OUTPUT_TYPE) == SensorOutputType::Numeric)
            readers.emplace(output.getReference(RID_INPUT).storeItem(), output);
    return readers;
}

} // namespace

// The members are initialized in the order of their declaration: the display is taken from the
// root, and the screen from the display.
RecordTableBuilder::RecordTableBuilder(SetupItemAdaptor setupRoot)
    : root(std::move(setupRoot)), display(root.getItem(EQUIP_JW24, 0)), screen(findLoggersScreen(display)) {
    if (!display) throw quor::Exception(quor::translate("Could not find display node in setup"));
    if (!screen) throw quor::Exception(quor::translate("Could not find screen 0 in setup"));
}

RecordTable RecordTableBuilder::build(CanLogging canLogging) {
    removeLogGauges();
    clearSources(canLogging);
    RecordTable table(root, canLogging);
    writeCanRecords(table);
    writeSchedule(table);
    return table;
}

void RecordTableBuilder::removeLogGauges() {
    // Goes from the last gauge to the first, so that a removal doesn't move gauges that are still
    // to be checked. With 3 gauges, the index is 2, 1 and 0.
    for (uint16_t index = screen.itemCount(TID_GAUGE); index-- > 0;)
        if (SetupItemAdaptor gauge = screen.getItem(TID_GAUGE, index);
            gauge.getUtf8String(VID_NAME) == logGaugeName)
            gauge.remove();
}

void RecordTableBuilder::clearSources(CanLogging canLogging) {
    for (const SetupItemAdaptor& bus : root.childRange(EQUIP_EXTERNAL)) {
        for (SetupItemAdaptor source : bus.childRange(TID_SOURCE)) {
            if (source.hasValue(VID_CAN_OUTPUT) || source.hasValue(VID_EXT_CAN_OUTPUT))
                source.deleteValue(VID_LOG_INDEX);
            if (canLogging == CanLogging::Messages) source.deleteValue(VID_BYTE_MASK);
        }
    }
}

void RecordTableBuilder::writeCanRecords(const RecordTable& table) {
    const auto readers = firstNumericReaders(display);
    for (const LogRecord& record : table.records()) {
        if (record.kind == LogRecord::Kind::Input) continue;
        SetupItemAdaptor source = record.source;
        // The cast keeps the low byte, which is the record's number: the id 0x2105 gives 5.
        source.changeValueT<uint8_t>(VID_LOG_INDEX, uint8_t(record.id));
        if (record.kind == LogRecord::Kind::CanMessage) {
            source.changeValueT<uint32_t>(VID_BYTE_MASK, record.byteMask);
            source.changeValueT<uint8_t>(VID_ABS_RATE, record.rate);
        }
        const auto reader = readers.find(source.storeItem());
        if (reader != readers.end() && reader->second.getBool(VID_ENABLED, true))
            addLogGauge(record.id, reader->second);
    }
}

void RecordTableBuilder::addLogGauge(uint16_t id, const SetupItemAdaptor& output) {
    SetupItemAdaptor gauge = screen.appendItem(TID_GAUGE);
    // The type comes first, since displays read it before the other values.
    gauge.insertValueT<uint16_t>(VID_GAUGE, GAUGE_HIDDEN);
    gauge.setUtf8(VID_NAME, logGaugeName);
    gauge.insertValueT<uint8_t>(VID_LOG_INDEX, uint8_t(id));
    gauge.createReference(id, VID_NAME, output);
}

void RecordTableBuilder::writeSchedule(const RecordTable& table) {
    SetupItemAdaptor logger = screen.findGauge("LOGGER");
    if (!logger) return;
    std::vector<char> bytes;
    for (const uint16_t word : table.schedule()) {
        // Words are stored with the low byte first: endOfStep, 0x00FF, becomes the bytes FF 00.
        bytes.push_back(char(word & 0xFF));
        bytes.push_back(char(word >> 8));
    }
    if (!logger.insertData(bytes)) throw quor::Exception(quor::translate("Could not write the record table"));
    logger.changeValueT<uint16_t>(VID_MILLISECS, table.stepMs());
}
