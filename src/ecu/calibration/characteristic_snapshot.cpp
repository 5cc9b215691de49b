#include "ecu/calibration/characteristic_snapshot.h"

#include "ecu/calibration/calibration_items.h"
#include "ecu/calibration/calibration_memory.h"
#include "ecu/calibration/characteristics.h"
#include "ecu/model/address_ranges.h"
#include "ecu/model/qin.h"
#include "ecu/qin/identity_match.h"
#include "framework/base/translate.h"
#include "framework/serial/streams/memory_streams.h"
#include "setup/store/ids.h"
#include "setup/store/store_items.h"
#include "setup/store/store_values.h"

namespace quorcom {

using Velmora5::getValueOr;
using Velmora5::ItemHandle;
using Velmora5::ItemIterator;

namespace {

constexpr uint32_t snapshotVersion = 1, longestRun = 4096, storedCellSize = 8;
/// The highest number of children of one type that an item can have.
constexpr size_t mostInOneSnapshot = 65535;

void writeRuns(const ItemWriter& item, const DataRef& range, const CharacteristicCells& cells) {
    const auto end = cells.lower_bound(range.endKey());
    for (auto next = cells.lower_bound(range.startKey()); next != end;) {
        const uint64_t first = next->first;
        quor::StdStringStream run;
        uint32_t count = 0;
        for (; next != end && next->first == first + count && count < longestRun; ++next, ++count) {
            const CharacteristicCell& cell = next->second;
            for (const uint8_t byte : {cell.value, cell.reference, cell.state, cell.flags})
                run.writeValue(byte);
            run.writeValue(cell.word);
        }
        const DataRef place = DataRef::fromKey(first, count);
        item.append(TID_DATA)
            .number(VID_ADDRESS_32, place.address)
            .number(VID_ADDRESS_EXTENSION, place.extension)
            .number(VID_SIZE_32, count)
            .data(run.data());
    }
}

bool isSnapshotOf(ItemHandle header, const EcuIdentity& own) {
    EcuIdentity stored;
    return getValueOr<uint32_t>(header, VID_SIZE_32, 0) == snapshotVersion &&
           stored.parseJsonText(Velmora5::getUtf8String(header, VID_LONG_VARSTR)) && !stored.empty() &&
           identitiesMatch(stored, own) && stored.stringValue("FileSha1") == own.stringValue("FileSha1");
}

/// Returns nothing if any run of cells isn't valid.
std::optional<CharacteristicCells> readRuns(ItemHandle item, const std::vector<DataRef>& ranges,
                                            const RegionImages& regions) {
    CharacteristicCells cells;
    for (const ItemHandle run : ItemIterator(item, TID_DATA)) {
        const auto extension = getValueOr<uint32_t>(run, VID_ADDRESS_EXTENSION, 0);
        const DataRef place{getValueOr<uint32_t>(run, VID_ADDRESS_32, DataRef::noAddress),
                            getValueOr<uint32_t>(run, VID_SIZE_32, 0), uint16_t(extension)};
        if (extension > UINT16_MAX || place.size > longestRun ||
            dataSizeOf(run) != place.size * storedCellSize || !liesWithinOne(place, ranges))
            return std::nullopt;
        quor::StdStringStream stored(dataOf(run));
        for (uint64_t key = place.startKey(); key < place.endKey(); ++key) {
            if (regions.loadableAt(key)) return std::nullopt;
            CharacteristicCell& cell = cells[key];
            for (uint8_t* const byte : {&cell.value, &cell.reference, &cell.state, &cell.flags})
                *byte = stored.readValue<uint8_t>();
            cell.word = stored.readValue<uint32_t>();
            if ((cell.state & missingState) == 0) cell.flags |= CharacteristicCell::restored;
        }
    }
    return cells;
}

class SnapshotReader {
  public:
    SnapshotReader(Qin& definition, CalibrationMemory& memory) : characteristics(definition), memory(memory) {
        for (Characteristics::Entry& entry : characteristics.all())
            byName.emplace(entry.object->name(), std::move(entry));
    }

    /// Restores the cells of a characteristic. Returns a message if that isn't possible, otherwise null.
    const char* restore(ItemHandle item, const String& name) {
        const std::string digest = Velmora5::getUtf8String(item, VID_SHA_DIGEST);
        // Objects of different kinds may have the same name.
        for (auto [entry, end] = byName.equal_range(name); entry != end; ++entry) {
            if (characteristics.definitionDigest(entry->second) != digest) continue;
            const auto cells = readRuns(item, entry->second.ranges, memory.regions);
            if (!cells) return "Characteristic snapshot ignored: invalid data for %0.";
            for (const auto& [key, cell] : *cells) memory.cells[key] = cell;
            return nullptr;
        }
        return "Characteristic snapshot ignored: definition of %0 does not match.";
    }

  private:
    const Characteristics characteristics;
    CalibrationMemory& memory;
    std::unordered_multimap<String, Characteristics::Entry> byName;
};

} // namespace

void writeSnapshot(const ItemWriter& root, Qin& definition, const CalibrationMemory& memory) {
    if (!definition.fromA2l || memory.cells.empty()) return;
    const Characteristics characteristics(definition);
    std::optional<ItemWriter> header;
    size_t count = 0;
    for (const Characteristics::Entry& entry : characteristics.all()) {
        if (count++ % mostInOneSnapshot == 0)
            header = root.append(TID_MISC_ITEMS)
                         .text(VID_NAME, String(snapshotName))
                         .number(VID_SIZE_32, snapshotVersion)
                         .text(VID_LONG_VARSTR, definition.identity.toJsonText());
        const ItemWriter item = header->append(TID_DATA);
        item.text(VID_NAME, entry.object->name())
            .text(VID_SHA_DIGEST, characteristics.definitionDigest(entry));
        for (const DataRef& range : entry.ranges) writeRuns(item, range, memory.cells);
    }
}

quor::StringList readSnapshot(ItemHandle root, Qin& definition, CalibrationMemory& memory) {
    quor::StringList messages;
    std::optional<SnapshotReader> reader;
    for (const ItemHandle header : ItemIterator(root, TID_MISC_ITEMS)) {
        if (!definition.fromA2l || Velmora5::getUtf8String(header, VID_NAME) != snapshotName) continue;
        if (!isSnapshotOf(header, definition.identity)) {
            messages.push_back(
                quor::translate("Characteristic snapshot ignored: ECU definition does not match."));
            continue;
        }
        if (!reader) reader.emplace(definition, memory);
        for (const ItemHandle item : ItemIterator(header, TID_DATA)) {
            const String name = Velmora5::getString(item, VID_NAME);
            if (const char* const failure = reader->restore(item, name))
                messages.push_back(quor::translate(failure).arg(name));
        }
    }
    return messages;
}

} // namespace quorcom
