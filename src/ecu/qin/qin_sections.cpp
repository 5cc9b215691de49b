/*
 * Moves all data after the name and the version between a definition and an archive, with the same
 * code for both directions. The table `sections` holds the order of the parts in the file and the
 * version in which each begins; serializeSections walks through it and calls those that the
 * archive's version has. Most counts come long before their records, so the methods of Sections
 * share a map that the counting methods fill and the record methods use. Old files take a side
 * path: their records are read by readOldRecord and completed after the last section.
 */
#include "ecu/qin/qin_sections.h"

#include "ecu/archive/qin_archive.h"
#include "ecu/model/category.h"
#include "ecu/model/data_stream.h"
#include "ecu/model/enumeration.h"
#include "ecu/model/log_map.h"
#include "ecu/model/map.h"
#include "ecu/model/option.h"
#include "ecu/model/parameter.h"
#include "ecu/model/parameter_table.h"
#include "ecu/model/profile.h"
#include "ecu/model/qin.h"
#include "ecu/model/region.h"
#include "ecu/model/table.h"
#include "ecu/model/user_scalar.h"
#include "ecu/qin/old_qin_records.h"
#include "framework/base/tagged_number_text.h"
#include "framework/base/translate.h"
#include "framework/serial/archive/archive_errors.h"

namespace quorcom {

namespace {

/// A list of items that files count with 16 bits. `countedLists` has the order of the counts in files.
struct CountedList {
    ItemKind kind;
    QinVersion first;
};
// This order is fixed by the files and differs from that of the records: strings are counted
// seventh, but their records come before those of the parameters. The version of each kind has to
// equal that of its records in `sections`, or records would be expected without a count, or
// counted but not read.
constexpr CountedList countedLists[] = {
    {Region::itemKind, QinVersion::V3_00}, {ItemKind::Parameter, QinVersion::V3_00},
    {ItemKind::Option, QinVersion::V3_00}, {ItemKind::Table, QinVersion::V3_00},
    {ItemKind::Map, QinVersion::V3_00},    {ItemKind::UserScalar, QinVersion::V3_05},
    {ItemKind::String, QinVersion::V3_06}, {ItemKind::Enumeration, QinVersion::V3_09},
};

// Holds the state of one pass through an archive. The methods for the sections take no arguments,
// so that the table below can refer to all of them with one type of member pointer.
class Sections {
  public:
    Sections(QinArchive& archive, Qin& definition) : archive(archive), definition(definition) {}

    void accessLists() {
        for (AccessControlList& list : definition.accessLists) serializeAccessControlList(archive, list);
    }
    void registers() {
        for (const int which : {Qin::Pctl, Qin::Pack, Qin::Stat1})
            definition.registers[which].serializeDataRef(archive);
        definition.logBuffer.serializeDataRef(archive);
        // From V3.26 on, the product ID stands between the reference of the log buffer and its
        // size word, so it can't join the loop above.
        if (archive.isFrom(QinVersion::V3_26)) definition.registers[Qin::ProductId].serializeDataRef(archive);
        archive.serialize(definition.logBuffer.sizeWord);
    }
    void fixedStrings() {
        auto& strings = definition.fixedStrings;
        if (archive.isFrom(QinVersion::V3_26)) {
            // The order is that of the file, not of the indexes. Strings 0, 2, 3 and 1 keep the
            // order of the older layout, and 4 and 5 follow them.
            for (const int which : {0, 2, 3, 1, 4, 5}) strings[which].serialize(archive);
            return;
        }
        // Before V3.26 files hold references instead of whole strings. V3.00 has only that of
        // string 0; later versions add those of 2, 3 and 1, and then the length of string 1 in 16
        // bits.
        strings[0].serializeDataRef(archive);
        if (!archive.isFrom(QinVersion::V3_01)) return;
        for (const int which : {2, 3, 1}) strings[which].serializeDataRef(archive);
        archive.serializeThrough(strings[1].length(), [&](uint16_t length) { strings[1].setLength(length); });
    }
    void wideWrites() {
        uint32_t& size = definition.protocol.maxWriteSize;
        // The file has just a flag here, so the exact size isn't kept: 4 is written as true, and
        // true is read as 2.
        archive.serializeThrough(size > 1, [&](bool isWide) { size = isWide ? 2 : 1; });
    }
    void byteOrder() {
        using enum quor::ByteOrder;
        archive.serializeThrough(definition.byteOrder == Big,
                                 [this](bool isBig) { definition.byteOrder = isBig ? Big : Little; });
    }
    void listCounts() {
        // Kinds that the version doesn't know are passed over without reading or writing a zero,
        // as an additional count would shift everything behind it.
        for (const CountedList& list : countedLists)
            if (archive.isFrom(list.first)) count<uint16_t>(list.kind);
    }
    void fuelMapFlag() { archive.serialize(definition.fuelMapFlag); }
    void dataStreamFlag() {
        // On loading, the flag creates the data stream at once, though its record follows only
        // after the maps. There dataStream() finds the object and fills it, or does nothing if the
        // flag was false.
        archive.serializeThrough(definition.dataStream() != nullptr, [this](bool isThere) {
            if (isThere) definition.addDataStream();
        });
    }
    void parameterTableCount() { count<uint16_t>(ItemKind::ParameterTable); }
    template <class Item>
    void records() {
        // Needs the count from an earlier section; a kind that was never counted gives 0 and thus
        // no records. Loading appends a new item for each record, which is why the definition has
        // to be new, while saving takes the existing items by their index.
        for (int index = 0; index < counts[Item::itemKind]; ++index)
            record(archive.isLoading() ? definition.add<Item>() : *definition.at<Item>(index));
    }
    void dataStream() {
        if (definition.dataStream()) record(*definition.dataStream());
    }
    void security() {
        archive.serialize(definition.security.enabled);
        // When security is off, the flag is all that the file contains, and no references of
        // characters may be read.
        if (!definition.security.enabled) return;
        for (SecurityChar& character : definition.security.characters) character.serializeDataRef(archive);
    }
    void logMaps() {
        // Unlike the other counts, this one has 8 bits and stands directly before its records.
        count<uint8_t>(ItemKind::LogMap);
        records<LogMap>();
    }
    void profiles() {
        archive.serialize(definition.rangeValues[0], definition.rangeValues[1], definition.profileText);
        definition.serializeItems<Profile>(archive);
    }
    void loggingSize() { archive.serialize(definition.loggingSize); }
    void categories() { definition.serializeItems<Category>(archive); }
    void connections() {
        archive.serializeList(definition.connections,
                              [this](Connection& connection) { connection.serialize(archive); });
    }
    void namedLists() { archive.serialize(definition.namedLists); }
    void protocol() {
        definition.protocol.serialize(archive);
        archive.serialize(definition.protocolText);
    }
    void userUnits() { archive.serialize(definition.userUnits); }

  private:
    template <class Stored>
    void count(ItemKind kind) {
        // When saving, this is the number to write. When loading, the archive replaces it with the
        // number from the file.
        counts[kind] = definition.table(kind).count();
        archive.serializeAs<Stored>(counts[kind]);
    }
    void record(QinItem& item) {
        using enum QinVersion;
        // Loading anything before V3.15 ends here, so below this line old versions occur only when
        // saving. Before V3.09 every item is then written as a fixed record; in V3.09 and V3.11
        // only regions are. For example, a table goes through writeFixedRecord in V3.06 but
        // through serializeQin in V3.11.
        if (archive.isLoading() && !archive.isFrom(V3_15)) return readOldRecord(archive, item);
        const bool endsRegionNames = archive.version() == V3_09 || archive.version() == V3_11;
        if (!archive.isFrom(V3_09) || (endsRegionNames && item.as<Region>()))
            return item.writeFixedRecord(archive);
        item.serializeQin(archive);
    }

    QinArchive& archive;
    Qin& definition;
    // The number of items of each kind in this pass. It is kept apart from the definition, whose
    // own tables are still growing while records are loaded.
    std::map<ItemKind, int> counts;
};

struct Section {
    QinVersion first;
    void (Sections::*serialize)();
};
// The position is the place in the file, and the version only decides whether the section is
// there. So the access lists come first although they began with V3.31. A V3.06 file starts with
// the registers, the fixed strings and the counts, and ends with the data stream. Moving an entry
// would make existing files unreadable.
constexpr Section sections[] = {
    {QinVersion::V3_31, &Sections::accessLists},
    {QinVersion::V3_00, &Sections::registers},
    {QinVersion::V3_00, &Sections::fixedStrings},
    {QinVersion::V3_10, &Sections::wideWrites},
    {QinVersion::V3_13, &Sections::byteOrder},
    {QinVersion::V3_00, &Sections::listCounts},
    {QinVersion::V3_02, &Sections::fuelMapFlag},
    {QinVersion::V3_03, &Sections::dataStreamFlag},
    {QinVersion::V3_13, &Sections::parameterTableCount},
    {QinVersion::V3_00, &Sections::records<Region>},
    {QinVersion::V3_05, &Sections::records<UserScalar>},
    {QinVersion::V3_09, &Sections::records<Enumeration>},
    {QinVersion::V3_06, &Sections::records<EcuString>},
    {QinVersion::V3_00, &Sections::records<Parameter>},
    {QinVersion::V3_00, &Sections::records<Option>},
    {QinVersion::V3_00, &Sections::records<Table>},
    {QinVersion::V3_00, &Sections::records<Map>},
    {QinVersion::V3_03, &Sections::dataStream},
    {QinVersion::V3_08, &Sections::security},
    {QinVersion::V3_08, &Sections::logMaps},
    {QinVersion::V3_13, &Sections::records<ParameterTable>},
    {QinVersion::V3_15, &Sections::profiles},
    {QinVersion::V3_18, &Sections::loggingSize},
    {QinVersion::V3_22, &Sections::categories},
    {QinVersion::V3_23, &Sections::connections},
    {QinVersion::V3_23, &Sections::namedLists},
    {QinVersion::V3_24, &Sections::protocol},
    {QinVersion::V3_33, &Sections::userUnits},
};

void warnOfLostSections(const QinArchive& archive, const Qin& definition) {
    using enum QinVersion;
    const auto has = [&](ItemKind kind) { return definition.table(kind).count() != 0; };
    // A string without an address or with a length of 0 has nothing to lose, and needs no warning.
    const auto isDefined = [](const EcuString& text) {
        return text.storage().dataRef.hasAddress() && text.length() != 0;
    };
    const char* const featureWarning = "FeatureStat cannot be saved in qin files before version 3.26";
    // Each entry names the first version that can hold the data, tells whether the definition has
    // such data, and gives the warning. The versions have to agree with those in `sections` and in
    // the methods above.
    archive.warnOfLosses({
        {V3_26, definition.registers[Qin::ProductId].storage().dataRef.hasAddress(),
         "ProdID cannot be saved in qin files before version 3.26"},
        {V3_26, isDefined(definition.fixedStrings[4]), featureWarning},
        {V3_26, isDefined(definition.fixedStrings[5]), featureWarning},
        {V3_13, definition.byteOrder != quor::ByteOrder::Big,
         "Little-endian byte order cannot be saved in qin files before version 3.13"},
        {V3_09, has(ItemKind::Enumeration), "Enumerations cannot be saved in qin files before version 3.09"},
        {V3_08, has(ItemKind::LogMap), "Log maps cannot be saved in qin files before version 3.08"},
        {V3_13, has(ItemKind::ParameterTable),
         "Channel tables cannot be saved in qin files before version 3.13"},
        {V3_18, definition.loggingSize != 0, "Logging size cannot be saved in qin files before version 3.18"},
        {V3_22, has(ItemKind::Category), "Categories cannot be saved in qin files before version 3.22"},
        {V3_33, !definition.userUnits.empty(),
         "User defined units can't be stored in QIN file versions prior to 3.33"},
    });
}

} // namespace

void checkItemCounts(const Qin& definition) {
    // The type's name comes from the first item, which surely exists, as the count is above the
    // limit.
    const auto check = [&](ItemKind kind, int most) {
        if (definition.table(kind).count() > most)
            throw quor::ArchiveException(
                quor::translate("A QIN file cannot hold more than %0 objects of type '%1'")
                    .arg(most)
                    .arg(definition.table(kind).at(0)->typeName()));
    };
    for (const CountedList& list : countedLists) check(list.kind, UINT16_MAX);
    check(ItemKind::ParameterTable, UINT16_MAX);
    // The count of log maps has only 8 bits, so 255 fit and a 256th doesn't.
    check(ItemKind::LogMap, UINT8_MAX);
}

void serializeSections(QinArchive& archive, Qin& definition) {
    Sections mover(archive, definition);
    for (const Section& section : sections)
        if (archive.isFrom(section.first)) (mover.*section.serialize)();
    warnOfLostSections(archive, definition);
    // Runs last, when the items of all sections are there. The condition is the same as in
    // Sections::record, so it applies exactly to the files whose records went through
    // readOldRecord.
    if (archive.isLoading() && !archive.isFrom(QinVersion::V3_15)) finishOldRecords(archive, definition);
}

} // namespace quorcom
