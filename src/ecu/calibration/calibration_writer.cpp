#include "ecu/calibration/calibration_writer.h"

#include "ecu/calibration/calibration.h"
#include "ecu/calibration/calibration_items.h"
#include "ecu/calibration/characteristic_snapshot.h"
#include "ecu/extension/extension_file_source.h"
#include "ecu/model/log_map.h"
#include "ecu/model/qin.h"
#include "ecu/model/region.h"
#include "framework/base/tagged_number_text.h"
#include "framework/base/text_encoding.h"
#include "framework/base/translate.h"
#include "framework/serial/streams/memory_streams.h"
#include "framework/serial/xml/archive_xml.h"

namespace quorcom {

namespace {

void writeHeader(const ItemWriter& root, const CalibrationDetails& details) {
    root.text(VID_EDITOR_VERSION, String(quor::product::version))
        .text(VID_EDITOR_NAME, String(quor::product::title))
        .text(VID_VENDOR, String(quor::product::maker))
        .text(VID_SEMANTIC, String(details.aspect ? "aspect" : "cal"));
}

void writeIdentity(const ItemWriter& root, const Qin& definition) {
    constexpr size_t nameSize = 8, versionSize = 5;
    String name = definition.name.Left(nameSize);
    while (name.toUtf8().size() > nameSize) name.RemoveLast();
    std::string version = quor::toAnsi(definition.version.view());
    version.resize(versionSize);
    root.append(TID_ROOT)
        .text(VID_LONG_VARSTR, definition.identity.toJsonText())
        .text(VID_NAME, name)
        .bytes(VID_VERSION, version);
}

void writeAspect(const ItemWriter& item, const CalibrationAspect& aspect) {
    for (const auto& [tid, list] : CalibrationAspect::storedLists)
        for (const String& name : aspect.*list) item.append(tid).text(VID_NAME, name);
}

void writeRegions(const ItemWriter& root, const Qin& definition, const RegionImages& images) {
    for (const Region& region : definition.items<Region>()) {
        if (!region.takesPartInCalibration()) continue;
        const ItemWriter item = root.append(TID_REGION);
        item.text(VID_NAME, region.name())
            .number(VID_ADDRESS_32, region.startRef.address)
            .number(VID_ADDRESS_EXTENSION, region.startRef.extension)
            .number(VID_SIZE_32, region.regionSize);
        if (size_t(region.index()) >= images.size()) continue;
        const RegionImage& image = images[region.index()];
        // Older programs can only read codes without flags.
        std::vector<ByteState> codes = image.states;
        for (ByteState& code : codes) code &= stateCodeBits;
        item.append(TID_DATA).data(image.data);
        item.append(TID_STATE).data(codes);
        item.append(TID_FLAGS).data(image.states);
    }
}

void writeLogMapCells(const ItemWriter& item, const LogMap& logMap, const LogMapData& data) {
    quor::StdStringStream cells(INT32_MAX), modifications(INT32_MAX);
    for (const LogMapData::Cell& cell : data.cells) {
        cells.writeValue(std::bit_cast<uint32_t>(cell.value));
        cells.writeValue(cell.weight);
    }
    for (const uint32_t value : data.mod) modifications.writeValue(value);
    if (!data.cells.empty()) {
        item.append(TID_DATA).data(cells.data());
        item.append(TID_STATE).data(data.states);
    }
    if (!logMap.settings().useModMap) return;
    const ItemWriter modMap = item.append(TID_MOD_MAP);
    if (data.cells.empty()) return;
    modMap.append(TID_DATA).number(VID_DATA_TYPE, quor::toRawDataType(data.targetType)).data(data.target);
    modMap.append(TID_STATE).data(modifications.data());
}

void writeLogMap(const ItemWriter& root, const LogMapRecords::Record& record, const ICalibration& calibration,
                 quor::StringList& messages) {
    const ItemWriter item = root.append(TID_LOG);
    item.text(VID_NAME, record.logMap->name());
    std::string xml;
    try {
        quor::ArchiveXml archive(quor::ArchiveMode::Store);
        LogMap(*record.logMap).serializeXml(archive);
        xml = archive.toStdString();
    } catch (const quor::Exception& error) {
        messages.push_back(error.message());
    }
    if (!xml.empty()) item.text(VID_LONG_VARSTR, xml);
    // An option may have made the axes shorter. The data has to be stored in the present size to be loaded
    // again.
    LogMapData data = record.data;
    if (data.cells.size() != record.logMap->elementCount(&calibration))
        data.fitTo(*record.logMap, calibration);
    writeLogMapCells(item, *record.logMap, data);
}

void writeUsersTexts(const ItemWriter& root, const CalibrationDetails& details) {
    if (!details.notes.empty())
        root.append(TID_NOTES).number(VID_UTF8_ENCODED, 1).data(details.notes.toUtf8() + '\0');
    for (const auto& [name, value] : details.outputNames.pairs())
        root.append(TID_OUTPUT_NAME).text(VID_NAME, name).text(VID_VARSTR, value);
    for (const auto& [key, value] : details.miscItems) {
        const auto text = value.toJson();
        if (!text)
            throw StoreRefusal(quor::translate("A calibration file cannot hold the setting \"%0\"").arg(key));
        root.append(TID_MISC_ITEMS).text(VID_NAME, key).text(VID_VARSTR, *text);
    }
    for (const auto& package : details.definitionPackages)
        root.append(TID_QUOR_ECU_PACKAGE)
            .text(VID_FILE_NAME, package->fileName())
            .text(VID_SHA_DIGEST, package->digest)
            .data(package->data);
}

} // namespace

void writeCalibration(Velmora5::ItemHandle rootItem, const Calibration& calibration,
                      const std::vector<LogMapRecords::Record*>& logMaps, quor::StringList& messages) {
    const ItemWriter root(rootItem);
    const CalibrationDetails& details = calibration.details();
    Qin* const definition = calibration.definition();
    if (!definition)
        throw StoreRefusal(quor::translate("A calibration without an ECU definition cannot be saved"));
    writeHeader(root, details);
    writeIdentity(root, *definition);
    if (details.aspect) writeAspect(root.append(TID_REF_TEMPLATE), *details.aspect);
    if (!details.templateText.empty()) root.append(TID_TEMPLATE).data(details.templateText);
    writeRegions(root, *definition, calibration.memory().regions);
    if (!details.userScalarText.empty())
        root.append(TID_USER_SCALAR).text(VID_LONG_VARSTR, details.userScalarText);
    for (const LogMapRecords::Record* const record : logMaps)
        writeLogMap(root, *record, calibration, messages);
    writeUsersTexts(root, details);
    writeSnapshot(root, *definition, calibration.memory());
}

} // namespace quorcom
