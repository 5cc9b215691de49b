#include "ecu/calibration/calibration_reader.h"

#include <algorithm>

#include "ecu/calibration/calibration_errors.h"
#include "ecu/calibration/calibration_items.h"
#include "ecu/calibration/characteristic_snapshot.h"
#include "ecu/calibration/log_map_data.h"
#include "ecu/calibration/region_images.h"
#include "ecu/extension/extension_file_source.h"
#include "ecu/model/i_calibration.h"
#include "ecu/model/log_map.h"
#include "ecu/model/qin.h"
#include "ecu/model/region.h"
#include "framework/base/tagged_number_text.h"
#include "framework/base/text_encoding.h"
#include "framework/base/translate.h"
#include "framework/models/variant_json.h"
#include "framework/serial/json/json_errors.h"
#include "framework/serial/streams/memory_streams.h"
#include "framework/serial/xml/archive_xml.h"
#include "setup/store/store_items.h"
#include "setup/store/store_values.h"

namespace quorcom {

using quor::StringList;
using quor::translate;
using Velmora5::getString;
using Velmora5::getUtf8String;
using Velmora5::getValueOr;
using Velmora5::ItemHandle;
using Velmora5::ItemIterator;

namespace {

std::string textInData(ItemHandle item) {
    return dataOf(item).c_str();
}

String readNotes(ItemHandle root) {
    ItemHandle item = childOf(root, TID_NOTES);
    if (const ItemHandle inner = childOf(item, TID_DATA)) item = inner;
    return getValueOr<bool>(item, VID_UTF8_ENCODED, false) ? String(textInData(item))
                                                           : String(quor::fromAnsi(textInData(item)));
}

CalibrationAspect readAspect(ItemHandle item) {
    CalibrationAspect aspect;
    for (const auto& [tid, list] : CalibrationAspect::storedLists)
        for (const ItemHandle entry : ItemIterator(item, tid))
            (aspect.*list).insert(getString(entry, VID_NAME));
    return aspect;
}

/// Returns the value of a JSON text. Any other text is returned as it is.
quor::Variant settingOfText(const std::string& text) {
    try {
        return quor::parseJsonToVariant(text);
    } catch (const quor::JsonParserException&) {
        return String(text);
    }
}

ItemHandle statesOfRegion(ItemHandle region) {
    const ItemHandle whole = childOf(region, TID_FLAGS);
    return whole ? whole : childOf(region, TID_STATE);
}

/// A range of bytes, from its `DataRef::startKey` to its `DataRef::endKey`.
struct KeySpan {
    uint64_t start, end;
};

void subtract(std::vector<KeySpan>& spans, KeySpan taken) {
    std::vector<KeySpan> left;
    for (const KeySpan& span : spans) {
        if (span.start < taken.start) left.push_back({span.start, std::min(span.end, taken.start)});
        if (span.end > taken.end) left.push_back({std::max(span.start, taken.end), span.end});
    }
    spans = std::move(left);
}

void reportSpans(const std::vector<KeySpan>& spans, const char* message, StringList& messages) {
    const auto digitsOf = [](uint64_t key) {
        return quor::formatInteger(key,
                                   key < 0x100      ? 2
                                   : key < 0x10000  ? 4
                                   : key >> 32 == 0 ? 8
                                                    : 16,
                                   16, '0');
    };
    for (const auto [start, end] : spans)
        if (start < end)
            messages.push_back(translate(message).arg(digitsOf(start)).arg(digitsOf(end)).arg(end - start));
}

class RegionReader {
  public:
    RegionReader(ItemHandle root, const Qin& definition, RegionImages& images, StringList& messages)
        : definition(definition), images(images), messages(messages) {
        for (const ItemHandle item : ItemIterator(root, TID_REGION)) items.push_back(item);
    }

    void read() {
        const bool hasAddresses =
            std::ranges::all_of(items, [](ItemHandle item) { return VM5_valueHandle(item, VID_ADDRESS_32); });
        if (hasAddresses)
            readByAddresses();
        else
            readByNames();
        for (RegionImage& image : images) image.reference = image.data;
    }

  private:
    String nameOf(size_t index) const {
        const Region* const region = definition.at<Region>(int(index));
        return region ? region->name() : String();
    }

    void readByAddresses() {
        std::vector<KeySpan> missing, dropped;
        for (const RegionImage& image : images)
            if (image.isLoadable) missing.push_back({image.range.startKey(), image.range.endKey()});
        for (const ItemHandle item : items) {
            const DataRef stored{getValueOr<uint32_t>(item, VID_ADDRESS_32, 0),
                                 dataSizeOf(childOf(item, TID_DATA)),
                                 uint16_t(getValueOr<uint32_t>(item, VID_ADDRESS_EXTENSION, 0))};
            std::vector<KeySpan> unused{{stored.startKey(), stored.endKey()}};
            for (size_t index = 0; index < images.size(); ++index) {
                const DataRef& range = images[index].range;
                if (!images[index].isLoadable || !range.overlaps(stored)) continue;
                const KeySpan common{std::max(range.startKey(), stored.startKey()),
                                     std::min(range.endKey(), stored.endKey())};
                subtract(unused, common);
                subtract(missing, common);
                readPiece(item, common.start - stored.startKey(), index, common);
            }
            dropped.insert(dropped.end(), unused.begin(), unused.end());
        }
        reportSpans(missing, "Region data missing (uninitialized) for address range [x%0..x%1). %2 bytes.",
                    messages);
        reportSpans(dropped, "Un-assigned (dropped) calibration data for address range [x%0..x%1). %2 bytes.",
                    messages);
    }

    void readPiece(ItemHandle item, uint64_t storedOffset, size_t index, KeySpan piece) {
        RegionImage& image = images[index];
        const auto readInto = [&](ItemHandle source, std::span<uint8_t> target, const char* failure) {
            if (source &&
                !readDataPiece(source, storedOffset,
                               target.subspan(image.offsetOf(piece.start), piece.end - piece.start)))
                messages.push_back(translate(failure).arg(nameOf(index)));
        };
        readInto(childOf(item, TID_DATA), image.data, "Region #%0 unexpected data overrun (program error).");
        readInto(statesOfRegion(item), image.states, "Region #%0 unexpected state overrun (program error).");
    }

    /// Returns, for each item, the region with the same name.
    std::vector<std::optional<size_t>> namedRegions() const {
        std::unordered_map<String, size_t> byName;
        for (size_t index = 0; index < images.size(); ++index) byName[nameOf(index)] = index;
        std::vector<std::optional<size_t>> named(items.size());
        for (size_t position = 0; position < items.size(); ++position) {
            const String name = getString(items[position], VID_NAME);
            const auto found = name.empty() ? byName.end() : byName.find(name);
            // If several regions have the same name, the one at the item's position is preferred.
            if (found != byName.end())
                named[position] =
                    position < images.size() && nameOf(position) == name ? position : found->second;
        }
        return named;
    }

    void readByNames() {
        const auto named = namedRegions();
        std::vector<bool> isFilled(images.size());
        for (const auto index : named)
            if (index) isFilled[*index] = true;
        for (size_t position = 0; position < items.size(); ++position) {
            const String name = getString(items[position], VID_NAME);
            if (!named[position] && (position >= images.size() || isFilled[position])) {
                messages.push_back(translate("Region not found in ECU definition: (%0)").arg(name));
                continue;
            }
            const size_t index = named[position].value_or(position);
            isFilled[index] = true;
            if (!readWhole(items[position], images[index]))
                messages.push_back(
                    translate("Region #%0 (%1) size in calibration file does not match size defined in QIN.")
                        .arg(index)
                        .arg(name));
        }
        for (size_t index = 0; index < std::min(images.size(), items.size()); ++index)
            if (!images[index].data.empty()) compareByPosition(index, isFilled[index]);
    }

    void compareByPosition(size_t index, bool isFilled) {
        const String name = getString(items[index], VID_NAME);
        if (!name.empty() && name != nameOf(index))
            messages.push_back(translate("Region name mismatch (%0 vs %1)").arg(name).arg(nameOf(index)));
        if (!isFilled && images[index].isLoadable && !readWhole(items[index], images[index]))
            messages.push_back(
                translate("Region #%0 size in calibration file does not match size defined in QIN.")
                    .arg(index));
    }

    /// Reads as many bytes as the item and the image both have. Returns false if their sizes differ.
    static bool readWhole(ItemHandle item, RegionImage& image) {
        const ItemHandle data = childOf(item, TID_DATA), states = statesOfRegion(item);
        readDataPiece(data, 0,
                      std::span(image.data).first(std::min<size_t>(image.data.size(), dataSizeOf(data))));
        if (dataSizeOf(states) == image.states.size()) readDataPiece(states, 0, image.states);
        return !data || dataSizeOf(data) == image.data.size();
    }

    const Qin& definition;
    RegionImages& images;
    StringList& messages;
    std::vector<ItemHandle> items;
};

/// Creates the log map that an item describes. Returns null if there is no valid description, or if the
/// definition doesn't have its base map.
std::unique_ptr<LogMap> definedLogMap(ItemHandle item, Qin& definition, StringList& messages) {
    const std::string xml =
        Velmora5::findUtf8String(item, VID_LONG_VARSTR).value_or(getUtf8String(item, VID_VARSTR));
    if (xml.empty()) return nullptr;
    auto logMap = std::make_unique<LogMap>(&definition, getString(item, VID_NAME));
    logMap->setSettings({.baseMapIndex = -1});
    try {
        quor::ArchiveXml archive(quor::ArchiveMode::Load);
        archive.parseBytes(xml);
        logMap->serializeXml(archive);
    } catch (const quor::Exception& error) {
        messages.push_back(error.message());
        return nullptr;
    }
    return logMap->baseMap() ? std::move(logMap) : nullptr;
}

/// These two functions return a message about the first mismatch, or null if all data fits.
const char* readModMap(ItemHandle modMap, LogMapData& data) {
    if (const ItemHandle target = childOf(modMap, TID_DATA)) {
        if (dataSizeOf(target) != data.target.size())
            return "Log Map %0: Target size in calibration file does not match ECU definition file.";
        const auto oldType =
            data.targetType & TaggedNumber::signedFlag ? TaggedNumber::Int16 : TaggedNumber::UInt16;
        if (getValueOr<uint8_t>(target, VID_DATA_TYPE, quor::toRawDataType(oldType)) !=
            quor::toRawDataType(data.targetType))
            return "Log Map %0: Data type in calibration file does not match ECU definition file.";
        readDataPiece(target, 0, data.target);
    }
    const ItemHandle values = childOf(modMap, TID_STATE);
    if (!values) return nullptr;
    if (dataSizeOf(values) != 4 * data.mod.size())
        return "Log Map %0: Mod map size in calibration file does not match ECU definition file.";
    quor::StdStringStream stored(dataOf(values));
    for (uint32_t& value : data.mod) value = stored.readValue<uint32_t>();
    return nullptr;
}

const char* readLogMapData(ItemHandle item, bool usesModMap, LogMapData& data) {
    const ItemHandle cells = childOf(item, TID_DATA), states = childOf(item, TID_STATE);
    if (!cells || dataSizeOf(cells) != 8 * data.cells.size())
        return "Log Map %0: Data size in calibration file does not match ECU definition file.";
    quor::StdStringStream stored(dataOf(cells));
    for (LogMapData::Cell& cell : data.cells)
        cell = {std::bit_cast<float>(stored.readValue<uint32_t>()), stored.readValue<int32_t>()};
    if (states && (dataSizeOf(states) != data.states.size() || !readDataPiece(states, 0, data.states)))
        return "Log Map %0: State size in calibration file does not match ECU definition file.";
    return usesModMap ? readModMap(childOf(item, TID_MOD_MAP), data) : nullptr;
}

} // namespace

EcuIdentity identityOfItem(ItemHandle item) {
    EcuIdentity identity;
    identity.parseJsonText(getUtf8String(item, VID_LONG_VARSTR));
    if (!identity.empty()) return identity;
    const std::string name = getUtf8String(item, VID_NAME),
                      version = Velmora5::findRawString(item, VID_VERSION).value_or("");
    if (!name.empty()) identity.setString("Name", name);
    if (!version.empty()) identity.setString("Version", quor::toUtf8(quor::codepage::ansi, version));
    return identity;
}

EcuIdentity readIdentity(ItemHandle root) {
    return identityOfItem(childOf(root, TID_ROOT) ? childOf(root, TID_ROOT) : childOf(root, TID_QIN_FILE));
}

void requireAcceptedVendor(ItemHandle root) {
    const std::string vendor = getUtf8String(root, VID_VENDOR);
    if (!vendor.empty() && vendor != quor::product::maker)
        throw CalibrationException(translate("This file can't be opened by %0").arg(quor::product::title));
}

CalibrationDetails readCalibrationDetails(ItemHandle root) {
    CalibrationDetails details{.editorName = getString(root, VID_EDITOR_NAME),
                               .editorVersion = getString(root, VID_EDITOR_VERSION),
                               .vendor = getString(root, VID_VENDOR),
                               .notes = readNotes(root),
                               .userScalarText = getString(childOf(root, TID_USER_SCALAR), VID_LONG_VARSTR),
                               .templateText = textInData(childOf(root, TID_TEMPLATE))};
    if (getUtf8String(root, VID_SEMANTIC) == "aspect")
        details.aspect = readAspect(childOf(root, TID_REF_TEMPLATE));
    for (const ItemHandle item : ItemIterator(root, TID_OUTPUT_NAME))
        details.outputNames.set(getString(item, VID_NAME), getString(item, VID_VARSTR));
    for (const ItemHandle item : ItemIterator(root, TID_MISC_ITEMS))
        if (const String key = getString(item, VID_NAME); key != snapshotName)
            details.miscItems[key] = settingOfText(getUtf8String(item, VID_VARSTR));
    std::erase_if(details.miscItems, [](const auto& setting) { return setting.second.isEmpty(); });
    for (const ItemHandle item : ItemIterator(root, TID_QUOR_ECU_PACKAGE))
        details.definitionPackages.push_back(std::make_shared<ExtensionFileSource>(
            getUtf8String(item, VID_SHA_DIGEST), getString(item, VID_FILE_NAME), dataOf(item)));
    return details;
}

void readRegions(ItemHandle root, const Qin& definition, RegionImages& images, StringList& messages) {
    RegionReader(root, definition, images, messages).read();
}

void readLogMaps(ItemHandle root, const ICalibration& calibration, LogMapRecords& records,
                 StringList& messages) {
    Qin& definition = *calibration.definition();
    int position = -1;
    for (const ItemHandle item : ItemIterator(root, TID_LOG)) {
        const String name = getString(item, VID_NAME);
        const LogMap* logMap = definition.at<LogMap>(++position);
        if (!name.empty() && (!logMap || logMap->name() != name)) logMap = definition.find<LogMap>(name);
        if (!logMap && !name.empty()) {
            auto defined = definedLogMap(item, definition, messages);
            logMap = defined.get();
            if (defined) records.adopt(std::move(defined));
        }
        if (!logMap) continue;
        LogMapData& data = records.dataOf(*logMap);
        data.fitTo(*logMap, calibration);
        if (const char* const mismatch = readLogMapData(item, logMap->settings().useModMap, data))
            messages.push_back(translate(mismatch).arg(name.empty() ? quor::toString(position) : name));
    }
}

} // namespace quorcom
