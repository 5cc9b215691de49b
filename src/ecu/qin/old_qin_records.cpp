/*
 * Reads items from the binary records of older files into the current model. readOldRecord picks a
 * reader by the item's type, and that reader goes by the version: records of a fixed size are
 * loaded whole into an OldRecord and read by offset, later ones go through serializeQin and are
 * then corrected. finishOldRecords runs after that, since links to maps and references between
 * user scalars need all items in place. readFirstVersion is a separate path for V2.00, which adds
 * the items itself from counts in the head.
 */
#include "ecu/qin/old_qin_records.h"

#include <algorithm>

#include "ecu/archive/qin_archive.h"
#include "ecu/model/data_stream.h"
#include "ecu/model/log_map.h"
#include "ecu/model/map.h"
#include "ecu/model/option.h"
#include "ecu/model/parameter.h"
#include "ecu/model/qin.h"
#include "ecu/model/region.h"
#include "ecu/model/table.h"
#include "ecu/model/user_scalar.h"
#include "ecu/protocol/protocol.h"

namespace quorcom {

namespace {

constexpr size_t oldRecordNameSize = 20;

/// The size of a record, and the offsets of its indexes of user scalars; 0 if there is none.
struct OldPlaces {
    size_t size, userScalar = 0;
    std::array<size_t, 2> axisScalars{};
};
// In V3.05, slots of four bytes for user scalar indexes follow the V3.00 record: a table grows
// from 92 to 100 bytes, with its own index at 92 and its axis's at 96. V3.07 has the object's own
// index at 75, before the fields at `oldOwnFields`, and a reciprocal flag at 77.
struct OldLayout {
    QinVersion first;
    OldPlaces parameter, option, table, map, dataStream;
    size_t reciprocal;
};
/// The layouts before V3.09. Later records are read by QinItem::serializeQin.
constexpr OldLayout oldLayouts[] = {
    {QinVersion::V3_07, {80, 75}, {78, 75}, {94, 75, {92}}, {131, 75, {127, 129}}, {80, 75}, 77},
    {QinVersion::V3_05, {84, 80}, {82, 78}, {100, 92, {96}}, {139, 127, {131, 135}}, {80}, 0},
    {QinVersion::V3_00, {80}, {78}, {92}, {127}, {80}, 0},
};
constexpr size_t oldFunctionTableFlag = 58, oldOwnFields = 78, oldStringSize = 80;

/// A record of a fixed size, whose fields are read by their offsets.
class OldRecord {
  public:
    // Takes the whole record from the archive at once, so the archive stands behind it whichever
    // fields are read later. The copy keeps the version, on which the reading of fields may
    // depend.
    OldRecord(QinArchive& archive, size_t size)
        : fields(std::string(archive.read(size)), archive.version()) {}

    // All readers share this one position, so a field read elsewhere in the record moves it.
    // Finish reading in sequence before calling another method.
    QinArchive& from(size_t place) {
        fields.setPosition(place);
        return fields;
    }
    template <class Field>
    Field at(size_t place) {
        Field field{};
        from(place).serialize(field);
        return field;
    }
    String textAt(size_t place, size_t size) {
        String text;
        from(place).serializeLegacyText(text, size);
        return text;
    }
    // Place 0 belongs to the name, so it can mean that the record has no index; -1 then stands for
    // no user scalar.
    int16_t indexAt(size_t place) { return place == 0 ? -1 : at<int16_t>(place); }
    /// Returns the bytes to which a field refers. V2.00 stores the request that reads these bytes from the
    /// ECU.
    DataRef codeAt(size_t place) {
        const uint8_t request[] = {at<uint8_t>(place), at<uint8_t>(place + 1)};
        return IProtocol::of(ProtocolType::Quor13bit).parseFrame(request).command.range;
    }

  private:
    QinArchive fields;
};

ComType::FixedRecord readOldBase(OldRecord& record) {
    ComType::FixedRecord base{.name = record.textAt(0, oldRecordNameSize)};
    base.units = record.textAt(oldRecordNameSize, QinArchive::oldUnitsSize);
    QinArchive& fields = record.from(oldRecordNameSize + QinArchive::oldUnitsSize);
    // The order of the arguments is the order in the file, so it must not change. The bit mask is
    // read by a method of its own and comes last.
    fields.serialize(base.dataRef, base.scale, base.offset, base.readOnly, base.hasBitmask, base.isSigned,
                     base.fraction, base.displayBase);
    fields.serializeBitmask(base.bitMask);
    return base;
}

// Expects `fields` to stand at `oldOwnFields`. Each kind reads its own fields in file order; an
// option has none.
void readOldOwnFields(QinArchive& fields, ComType& object) {
    if (auto* const parameter = object.as<Parameter>()) fields.serialize(parameter->linkedMapIndex);
    if (auto* const table = object.as<Table>())
        table->axis().serializeCompact(fields, Axis::RecordWidth::Narrow);
    if (auto* const stream = object.as<DataStream>())
        fields.serializeThrough(uint16_t(), [&](uint16_t count) { stream->setSampleCount(count); });
    if (auto* const map = object.as<Map>()) {
        for (const uint32_t dimension : {0, 1})
            map->axis(dimension).serializeCompact(fields, Axis::RecordWidth::Wide);
        for (uint32_t& word : map->mapWords) fields.serialize(word);
        fields.serializeThrough(uint8_t(), [&](uint8_t code) { map->setMapCode(code); });
    }
}

const OldPlaces& placesOf(const OldLayout& layout, ItemKind kind) {
    switch (kind) {
        case ItemKind::Parameter:
            return layout.parameter;
        case ItemKind::Option:
            return layout.option;
        case ItemKind::Table:
            return layout.table;
        case ItemKind::Map:
            return layout.map;
        default:
            return layout.dataStream;
    }
}

void readFixedComType(QinArchive& archive, ComType& object) {
    // The rows go from new to old, so the first one that the file's version reaches is the right
    // one: V3.06 takes the row of V3.05. A file before V3.00 must not come here, as no row would
    // match.
    const OldLayout& layout =
        *std::ranges::find_if(oldLayouts, [&](const OldLayout& each) { return archive.isFrom(each.first); });
    const OldPlaces& places = placesOf(layout, object.kind());
    OldRecord record(archive, places.size);
    ComType::FixedRecord base = readOldBase(record);
    base.userScalarIndex = record.indexAt(places.userScalar);
    base.reciprocal = layout.reciprocal != 0 && record.at<bool>(layout.reciprocal);
    object.initFromFixedRecord(base);
    readOldOwnFields(record.from(oldOwnFields), object);
    // Done after the axes have been read. In records before V3.05 the places are 0, which sets the
    // indexes to -1.
    if (auto* const array = object.as<ComArray>())
        for (uint32_t dimension = 0; dimension < array->dimensionCount(nullptr); ++dimension)
            array->axis(dimension).setUserScalarIndex(record.indexAt(places.axisScalars[dimension]));
    // The function table follows the record in the archive itself, so it must be read here, before
    // the next record starts.
    if (archive.isFrom(QinVersion::V3_02) && record.at<bool>(oldFunctionTableFlag))
        object.serializeFunctionTableTail(archive);
}

void readOldComType(QinArchive& archive, ComType& object) {
    using enum QinVersion;
    if (!archive.isFrom(V3_09)) return readFixedComType(archive, object);
    object.serializeQin(archive);
    // Options keep the communication code from V3.12 on, other kinds from V3.13 on. In a V3.12
    // file a parameter thus loses it and an option doesn't.
    if (!archive.isFrom(object.kind() == ItemKind::Option ? V3_12 : V3_13)) {
        object.setComCode(false);
        object.resetLimits(); // they may still be those of a communication code
    }
    // Codes above 127 are dropped: 200 becomes 0, while 127 stays.
    if (auto* const map = object.as<Map>(); map && map->mapCode() > INT8_MAX) map->setMapCode(0);
}

void readOldString(QinArchive& archive, EcuString& string) {
    if (archive.isFrom(QinVersion::V3_09)) {
        string.serializeQin(archive);
        return string.setSigned(false);
    }
    OldRecord record(archive, oldStringSize);
    const ComType::FixedRecord base = readOldBase(record);
    string.setName(base.name);
    string.setDataRef(base.dataRef);
    string.flags.readOnly = base.readOnly;
    string.setLength(record.at<uint16_t>(oldOwnFields));
}

void readShortUserScalar(QinArchive& archive, UserScalar& scalar) {
    OldRecord record(archive, 37);
    std::shared_ptr<const FunctionTable> table;
    // A set flag means that a table follows the 37 bytes; if it were not read, the next record
    // would start at the wrong place.
    if (record.at<bool>(36)) archive.serializeSharedTable(table, &QinArchive::serializeQinBlock);
    scalar.defineLegacy(record.textAt(0, oldRecordNameSize), record.textAt(20, QinArchive::oldUnitsSize),
                        record.at<float>(26), record.at<float>(30), record.at<bool>(35), table);
}

void readOldUserScalar(QinArchive& archive, UserScalar& scalar) {
    if (!archive.isFrom(QinVersion::V3_08)) return readShortUserScalar(archive, scalar);
    scalar.serializeQin(archive);
    // Texts are cut to one character less than the old fields, so a name keeps at most 19.
    scalar.setName(scalar.name().Left(oldRecordNameSize - 1));
    scalar.units.unit = scalar.units.unit.Left(QinArchive::oldUnitsSize - 1);
    scalar.setActive(true);
    UserScalar::Settings settings = scalar.settings();
    for (UserScalar::Term* const term : {&settings.scale, &settings.offset})
        if (term->optionIndex == -1) *term = {.constant = term->constant, .optionMultiplies = false};
    scalar.setSettings(std::move(settings));
    if (!archive.isFrom(QinVersion::V3_11)) scalar.setReference(-1);
}

// `linkedMapIndex` counts from 1, and 0 means no map: 3 leads to the map at 2. The flag becomes 2
// for the two fuel maps, and 1 for another map or one that isn't found.
void markFuelParameters(Qin& definition) {
    for (Parameter& parameter : definition.items<Parameter>()) {
        if (parameter.linkedMapIndex == 0) continue;
        const Map* const map = definition.at<Map>(parameter.linkedMapIndex - 1);
        parameter.parameterFlag = map && (map->name() == "Fuel" || map->name() == "Fuel throttle") ? 2 : 1;
    }
}

// The scale is stored in steps of 1/256, so 384 gives 1.5. Byte 32 packs the flags: 0x0B means a
// bit mask, a signed value and display base 1, taken from bits 3 and 4.
void readFirstBase(OldRecord& record, ComType& object) {
    const auto bits = record.at<uint8_t>(32);
    object.initFromFixedRecord({.name = record.textAt(0, oldRecordNameSize),
                                .units = record.textAt(22, 5),
                                .dataRef = record.codeAt(20),
                                .scale = float(record.at<int16_t>(27)) / 256,
                                .offset = float(record.at<int16_t>(29)),
                                .readOnly = (record.at<uint8_t>(31) & 1) != 0,
                                .hasBitmask = (bits & 1) != 0,
                                .isSigned = (bits & 2) != 0,
                                .fraction = (bits & 4) != 0,
                                .displayBase = DisplayBase(bits >> 3 & 3),
                                .bitMask = record.at<uint8_t>(33)});
}

// The index of a table or parameter lies 30 bytes behind the start of the axis, so an axis at 38
// has it at 68 and one at 70 has it at 100.
void readFirstAxis(OldRecord& record, size_t place, Axis& axis, bool isFromTable) {
    axis.setSettings({.axisFlags = isFromTable ? Axis::tableMode : 0,
                      .size = record.at<uint8_t>(place),
                      .start = double(record.at<int16_t>(place + 1)),
                      .step = double(record.at<int16_t>(place + 3)),
                      .tableOrParameterIndex = record.at<int16_t>(place + 30)});
}

void readFirstOwnFields(OldRecord& record, Parameter& parameter) {
    parameter.linkedMapIndex = record.at<uint8_t>(34);
}

void readFirstOwnFields(OldRecord&, Option&) {}

void readFirstOwnFields(OldRecord& record, Table& table) {
    readFirstAxis(record, 38, table.axis(), false);
}

void readFirstOwnFields(OldRecord& record, Map& map) {
    // Bit 0 belongs to the first axis and bit 1 to the second, so 2 takes only the second from a
    // table.
    const auto axesFromTables = record.at<uint8_t>(105);
    readFirstAxis(record, 38, map.axis(0), (axesFromTables & 1) != 0);
    readFirstAxis(record, 70, map.axis(1), (axesFromTables & 2) != 0);
    map.setMapCode(record.at<uint8_t>(102));
    map.mapWords = {record.at<uint8_t>(103), record.at<uint8_t>(104), 0};
}

template <class Object>
void readFirstRecords(QinArchive& archive, Qin& definition, unsigned count, size_t size) {
    for (unsigned index = 0; index < count; ++index) {
        OldRecord record(archive, size);
        Object& object = definition.add<Object>();
        readFirstBase(record, object);
        readFirstOwnFields(record, object);
    }
}

} // namespace

void readOldRecord(QinArchive& archive, QinItem& item) {
    if (auto* const object = item.as<ComType>()) return readOldComType(archive, *object);
    if (auto* const string = item.as<EcuString>()) return readOldString(archive, *string);
    if (auto* const scalar = item.as<UserScalar>()) return readOldUserScalar(archive, *scalar);
    item.serializeQin(archive);
    if (auto* const logMap = item.as<LogMap>()) logMap->setSettings(logMap->settings());
}

void finishOldRecords(const QinArchive& archive, Qin& definition) {
    if (definition.fuelMapFlag && archive.isFrom(QinVersion::V3_06) && !archive.isFrom(QinVersion::V3_12))
        markFuelParameters(definition);
    // The references are set again, as this throws if they are circular.
    std::vector<int> references;
    for (UserScalar& scalar : definition.items<UserScalar>()) {
        references.push_back(scalar.referenceIndex());
        scalar.setReference(-1);
    }
    // If scalar 0 refers to 1 and 1 to 0, the first is set without trouble and the second throws.
    // Clearing them all beforehand keeps the old links out of this check.
    for (UserScalar& scalar : definition.items<UserScalar>()) scalar.setReference(references[scalar.index()]);
}

void readFirstVersion(QinArchive& archive, Qin& definition) {
    archive.skipReserved(7);
    OldRecord head(archive, 58);
    for (const int which : {Qin::Pctl, Qin::Pack, Qin::Stat1})
        definition.registers[which].setDataRef(head.codeAt(2 * size_t(which)));
    definition.logBuffer.setDataRef(head.codeAt(6));
    definition.logBuffer.sizeWord = 8;
    definition.fixedStrings[1].setDataRef(head.codeAt(16));
    definition.fixedStrings[1].setLength(8);
    definition.fixedStrings[0].setDataRef(head.codeAt(40));
    definition.add<Region>().set(head.at<uint16_t>(48), head.codeAt(18), head.codeAt(8), "Region 1", 0);
    definition.fuelMapFlag = (head.at<uint8_t>(51) & 2) != 0;
    // The four lists follow the head in this order, each as long as its count in the head, so none
    // can be moved or left out.
    readFirstRecords<Parameter>(archive, definition, head.at<uint16_t>(44), 38);
    readFirstRecords<Option>(archive, definition, head.at<uint16_t>(46), 38);
    readFirstRecords<Map>(archive, definition, head.at<uint8_t>(42), 111);
    readFirstRecords<Table>(archive, definition, head.at<uint8_t>(43), 76);
}

} // namespace quorcom
