/*
 * Owns the items of a definition, one list for each kind, and looks them up by name or address. An
 * added item learns its owner, and adding or deleting items drops the index of addresses, which
 * the next call of objectsAt builds again. A calibration is bound without being owned, and its
 * `destroyed` signal clears the pointer. cacheStamp joins the calibration's number and change
 * counter with the definition's own generation, so that cached results can be recognised as old.
 */
#include "ecu/qin/qin.h"

#include <algorithm>

#include "ecu/calibration/i_calibration.h"
#include "ecu/model/address_ranges.h"
#include "ecu/model/ecu_object.h"
#include "ecu/model/region.h"
#include "framework/base/tagged_number_text.h"
#include "framework/units/unit_system.h"

namespace quorcom {

struct Qin::AddressIndex {
    std::vector<EcuObject*> objects;
    AddressRangeMap ranges; // of indexes into the objects
};

QinFacts::QinFacts()
    : byteOrder(quor::ByteOrder::Big), unitSystem(std::make_shared<quor::units::UnitSystem>()) {}

Qin::Qin() {
    padNameAndVersion();
}

// The copied items get this definition as their owner. The index of addresses isn't taken over, as
// it points to the items of `other`.
Qin::Qin(const Qin& other) : RefCountedGuardedObject(other), QinFacts(other) {
    for (size_t kind = 0; kind < tables.size(); ++kind) tables[kind].copyFrom(other.tables[kind], *this);
}

Qin::~Qin() {
    // A calibration that lives longer would otherwise signal a definition that is gone.
    if (boundCalibration) boundCalibration->destroyed.disconnect(this);
    try {
        destroyed.emit(this);
    } catch (...) {
        // It goes all the same.
    }
}

void Qin::padNameAndVersion() {
    if (fromA2l) return;
    name.pad(-8);
    version.pad(-5);
}

const quor::StringList* Qin::findNamedList(const String& listName) const {
    // The first element of a list is its name, so an empty list has none and must be skipped
    // before `front`.
    const auto found = std::ranges::find_if(
        namedLists, [&](const quor::StringList& list) { return !list.empty() && list.front() == listName; });
    return found == namedLists.end() ? nullptr : &*found;
}

QinItem& Qin::appendItem(ItemKind kind, std::unique_ptr<QinItem> item) {
    QinItem& added = tables[size_t(kind)].append(std::move(item));
    added.setDefinition(this);
    markAddressesDirty();
    return added;
}

void Qin::deleteItems(ItemKind kind) {
    // The index holds plain pointers to the items, so it must not outlive them.
    markAddressesDirty();
    advanceCacheGeneration();
    tables[size_t(kind)].deleteItems();
}

QinItem* Qin::findObject(ItemKind kind, const String& itemName, NameSearch search) const {
    return size_t(kind) < size_t(ItemKind::Other) ? table(kind).find(itemName, search) : nullptr;
}

std::vector<QinItem*> Qin::objects() const {
    std::vector<QinItem*> all;
    for (size_t kind = 0; kind < size_t(ItemKind::Other); ++kind)
        for (const auto& item : tables[kind]) all.push_back(item.get());
    return all;
}

std::vector<EcuObject*> Qin::dataObjectList() const {
    std::vector<EcuObject*> all;
    for (const ItemKind kind : {ItemKind::Parameter, ItemKind::Option, ItemKind::Table, ItemKind::Map})
        for (const auto& item : table(kind)) all.push_back(static_cast<EcuObject*>(item.get()));
    return all;
}

Region* Qin::regionFor(const DataRef& range) const {
    if (!range.hasAddress()) return nullptr;
    // Where active regions overlap, the first one in the list wins.
    for (Region& region : items<Region>())
        if (region.isActive() && region.containsAddress(range.address)) return &region;
    return nullptr;
}

bool Qin::isAddressUnsecured(uint32_t address) const {
    return std::ranges::any_of(unsecurePages, [&](const DataRef& page) { return page.overlaps({address}); });
}

std::vector<EcuObject*> Qin::objectsAt(const DataRef& range) const {
    // The ranges are those of the moment when the index is built, so call markAddressesDirty after
    // an object's range changes.
    if (!addressIndex) {
        auto index = std::make_unique<AddressIndex>();
        for (QinItem* const item : objects()) {
            auto* const object = item->as<EcuObject>();
            if (!object) continue;
            // Added before the object is appended, so the size is the place it will get: 0 for the
            // first.
            index->ranges.add(object->dataRange(nullptr), index->objects.size());
            index->objects.push_back(object);
        }
        addressIndex = std::move(index);
    }
    std::vector<EcuObject*> found;
    for (const uint64_t index : addressIndex->ranges.query(range))
        found.push_back(addressIndex->objects[index]);
    return found;
}

void Qin::setCalibration(ICalibration* calibration) {
    if (boundCalibration) boundCalibration->destroyed.disconnect(this);
    boundCalibration = calibration;
    if (calibration) calibration->destroyed.connect(this, [this] { boundCalibration = nullptr; });
    // Null is passed on as well, so that unbinding a calibration also updates the layouts.
    for (Region& region : items<Region>()) region.updateLayout(calibration);
    for (QinItem* const item : objects()) item->updateLayout(calibration);
}

CacheStamp Qin::cacheStamp(const ICalibration* calibration) const {
    if (!calibration) calibration = boundCalibration;
    if (!calibration) return {0, 0, cacheGeneration};
    return {calibration->number(), calibration->changeCounter(), cacheGeneration};
}

void Qin::markListDirty(ItemKind kind) {
    // For a LogMapTarget, the list of LogMap is marked instead.
    tables[size_t(kind == ItemKind::LogMapTarget ? ItemKind::LogMap : kind)].markDirty();
    // Axes and user scalars find others by their names.
    advanceCacheGeneration();
}

void Qin::markAddressesDirty() {
    addressIndex.reset();
}

} // namespace quorcom
