/*
 * Owns the items of a definition, finds them by name, address or use, and keeps the named lists,
 * one of which stores the identity. Two signals keep cached results current:
 * `advanceCacheGeneration` for what was found in the lists, and `markAddressesDirty` for the
 * address index. Code that changes the lists or addresses must give the matching signal, or later
 * searches use old results. `setCalibration` binds a calibration, whose number and change counter
 * then become part of the cache stamps.
 */
#include "ecu/model/qin.h"

#include <algorithm>

#include "ecu/archive/qin_archive.h"
#include "ecu/model/address_ranges.h"
#include "ecu/model/data_stream.h"
#include "ecu/model/i_calibration.h"
#include "ecu/model/log_map.h"
#include "ecu/model/parameter.h"
#include "ecu/model/region.h"
#include "ecu/model/table.h"
#include "framework/base/numbers.h"
#include "framework/base/tagged_number_text.h"
#include "framework/units/unit_system.h"

namespace quorcom {

namespace {

/// True if the object's size depends on the calibration: an option sets it, or selects the table that
/// determines it.
bool hasSizeOfOption(const EcuObject& object) {
    for (uint32_t index = 0; index < object.dimensionCount(nullptr); ++index) {
        const MetaObject* const dimension = object.dimension(index, nullptr);
        const Axis* const axis = dimension ? dimension->as<Axis>() : nullptr;
        // 0 is a valid index of an option, so only a negative one means that no option selects the
        // table.
        if (axis && axis->settings().usesTable() && axis->settings().tableOptionIndex >= 0) return true;
    }
    return object.hasVariableSize(nullptr);
}

} // namespace

// Leads from addresses to data objects. `objectsAt` fills it in one go; afterwards only the ranges
// in `variable` are brought up to date. It holds plain pointers, so it must be dropped before
// objects are deleted.
struct Qin::AddressIndex {
    std::vector<const EcuObject*> objects;
    AddressRangeMap ranges; // their identifiers are indexes into `objects`
    /// The objects whose size depends on the calibration: their index, and their range in `ranges`.
    std::vector<std::pair<size_t, DataRef>> variable;
    CacheStamp stamp;

    void add(const EcuObject& object) {
        const DataRef range = object.dataRange(nullptr);
        // The present size is the index that the object gets below, so `push_back` must come last.
        ranges.add(range, objects.size());
        if (hasSizeOfOption(object)) variable.emplace_back(objects.size(), range);
        objects.push_back(&object);
    }

    void followSizes(const CacheStamp& now) {
        // Stores the new stamp and compares the old one in a single step. If they are equal, no
        // size can have changed and the loop is skipped.
        if (std::exchange(stamp, now) == now) return;
        for (auto& [index, entered] : variable) {
            const DataRef range = objects[index]->dataRange(nullptr);
            if (range == entered) continue;
            // `exchange` yields the old range for the removal and records the new one, which the
            // next change will have to remove.
            ranges.remove(std::exchange(entered, range), index);
            ranges.add(range, index);
        }
    }
};

String analogInputDigits(int number) {
    // Pads one-digit numbers to two digits: 7 gives "07", and 12 stays "12".
    return quor::formatInteger(number, number >= 0 && number < 10 ? 2 : 0, 10, '0');
}

QinFacts::QinFacts()
    : byteOrder(quor::ByteOrder::Big), unitSystem(std::make_shared<quor::units::UnitSystem>()) {}

Qin::Qin() {
    adoptFixedObjects();
    padNameAndVersion();
}

Qin::Qin(const Qin& other) : RefCountedGuardedObject(other), QinFacts(other), FixedObjects(other) {
    // The stream must exist before `adoptFixedObjects`, which attaches it along with the fixed
    // objects. The tables follow last.
    if (other.stream) stream = std::make_unique<DataStream>(*other.stream);
    adoptFixedObjects();
    for (size_t kind = 0; kind < tables.size(); ++kind) tables[kind].copyFrom(other.tables[kind], *this);
}

Qin::~Qin() {
    // Without this, the calibration's signal could later call into a definition that no longer
    // exists.
    if (boundCalibration) boundCalibration->destroyed.disconnect(this);
    try {
        destroyed.emit(this);
    } catch (...) {
        // Exceptions of slots must not leave the destructor.
    }
}

void Qin::adoptFixedObjects() {
    // The lists are still empty, so that these are only the fixed objects and the data stream.
    for (QinItem* const item : objects()) item->setDefinition(this);
}

DataStream& Qin::addDataStream() {
    markAddressesDirty();
    // Destroys an earlier stream, so references to that one end here.
    stream = std::make_unique<DataStream>(this);
    return *stream;
}

void Qin::padNameAndVersion() {
    if (fromA2l) return;
    name.pad(-8);
    version.pad(-5);
}

const quor::StringList* Qin::findNamedList(const String& listName) const {
    // The first entry of a list is its name. Empty lists are passed over because `front` needs an
    // element.
    const auto found = std::ranges::find_if(
        namedLists, [&](const quor::StringList& list) { return !list.empty() && list.front() == listName; });
    return found == namedLists.end() ? nullptr : &*found;
}

String Qin::namedValue(const String& listName) const {
    const quor::StringList* const list = findNamedList(listName);
    return list && list->size() > 1 ? (*list)[1] : String();
}

void Qin::setNamedValue(const String& listName, const String& value) {
    // An existing list is replaced as a whole, so that entries after its value are dropped.
    // Otherwise a new list is added at the end.
    const quor::StringList* const list = findNamedList(listName);
    (list ? namedLists[size_t(list - namedLists.data())] : namedLists.emplace_back()) = {listName, value};
}

std::map<String, String> Qin::systemConstantPairs() const {
    std::map<String, String> pairs;
    const quor::StringList* const list = findNamedList("SYSTEM_CONSTANTS");
    // Entry 0 is the name of the list, and the pairs follow. With 6 entries, 1 and 2 form a pair,
    // as do 3 and 4, while entry 5 has no partner and is left out.
    for (size_t place = 2; list && place < list->size(); place += 2)
        pairs[(*list)[place - 1]] = (*list)[place];
    return pairs;
}

bool Qin::isCustomerQin() const {
    // The list alone is enough for a yes, even if its value is missing or unreadable. Only a value
    // that reads as false gives a no.
    return findNamedList("CUSTOMER_QIN") && quor::stringToBool(namedValue("CUSTOMER_QIN")).value_or(true);
}

void Qin::updateIdentity() {
    const std::string stored = namedValue(EcuIdentity::listName).toUtf8();
    // The stored text is read first, so that the definition's present name and version replace
    // those in it. A stored DefinitionType is kept.
    if (EcuIdentity read; !stored.empty() && read.parseJsonText(stored)) identity = std::move(read);
    identity.setString("Name", name.toUtf8());
    identity.setString("Version", version.toUtf8());
    if (isCustomerQin()) identity.setTrue("RestrictedAccess");
    if (!identity.has("DefinitionType")) identity.setString("DefinitionType", fromA2l ? "A2L" : "qin");
    // If the text is already up to date, `namedLists` stays untouched.
    if (identity.toJsonText() != stored) setIdentity(identity);
}

void Qin::setIdentity(EcuIdentity other) {
    identity = std::move(other);
    setNamedValue(EcuIdentity::listName, identity.toJsonText());
}

std::string Qin::versionExtension() const {
    const std::string text = identity.versionText();
    return text.empty() ? text : "." + text;
}

std::string Qin::versionCalled(std::string_view word) const {
    if (word == "version_raw") return version.toUtf8();
    if (word == "version_extension") return versionExtension();
    // Unknown words give the version text, too.
    return word == "epk" ? identity.epk() : identity.versionText();
}

String Qin::analogInputName(int number) {
    return "Analog " + analogInputDigits(number);
}

Parameter* Qin::analogInput(int number) {
    return find<Parameter>(analogInputName(number));
}

const Parameter* Qin::analogInput(int number) const {
    return find<Parameter>(analogInputName(number));
}

QinItem& Qin::appendItem(ItemKind kind, std::unique_ptr<QinItem> item) {
    QinItem& added = tables[size_t(kind)].append(std::move(item));
    added.setDefinition(this);
    // An existing address index doesn't know the new item, so the next search by address must
    // build another.
    markAddressesDirty();
    return added;
}

void Qin::deleteItems(ItemKind kind) {
    // Both signals come before the deletion, because the address index holds pointers to the
    // items.
    markAddressesDirty();
    advanceCacheGeneration();
    tables[size_t(kind)].deleteItems();
}

void Qin::serializeTable(QinArchive& archive, ItemKind kind, QinItem& (*addItem)(Qin&)) {
    // One loop serves both directions. When loading, the count comes from the archive and new
    // items replace the old ones; when saving, the existing items are passed on.
    const uint32_t count = archive.serializeCount(size_t(table(kind).count()));
    if (archive.isLoading()) deleteItems(kind);
    for (uint32_t index = 0; index < count; ++index)
        (archive.isLoading() ? addItem(*this) : *objectAt(kind, int(index))).serializeQin(archive);
}

const QinItem* Qin::targetOf(const QinItem* logMap) {
    // The cast is unchecked, so the caller must pass a LogMap or null.
    return logMap ? &static_cast<const LogMap*>(logMap)->getTarget() : nullptr;
}

const QinItem* Qin::findObject(ItemKind kind, const String& itemName, NameSearch search) const {
    if (kind == ItemKind::LogMapTarget) return targetOf(findObject(ItemKind::LogMap, itemName, search));
    return size_t(kind) < size_t(ItemKind::Other) ? table(kind).find(itemName, search) : nullptr;
}

bool Qin::isAxisTable(const Table& candidate) const {
    // Marks the tables that serve as breakpoints of an axis, once per cache generation, so that
    // repeated questions don't walk through the objects again.
    if (axisTablesGeneration != cacheGeneration) {
        axisTables.assign(size_t(table(ItemKind::Table).count()), false);
        for (const QinItem* const item : objects()) {
            for (uint32_t index = 0; index < item->dimensionCount(nullptr); ++index) {
                const MetaObject* const dimension = item->dimension(index, nullptr);
                const Axis* const axis = dimension ? dimension->as<Axis>() : nullptr;
                const Table* const points = axis ? axis->breakpointTable(nullptr) : nullptr;
                if (points) axisTables[size_t(points->index())] = true;
            }
        }
        axisTablesGeneration = cacheGeneration;
    }
    // Comparing the pointers first rules out a table of another definition that happens to have
    // the same index.
    return at<Table>(candidate.index()) == &candidate && axisTables[size_t(candidate.index())];
}

std::vector<EcuObject*> Qin::dataObjectList() {
    std::vector<EcuObject*> all;
    for (const ItemKind kind : {ItemKind::Parameter, ItemKind::Option, ItemKind::Table, ItemKind::Map})
        for (EcuObject& object : tables[size_t(kind)].all<EcuObject>()) all.push_back(&object);
    return all;
}

const Region* Qin::regionFor(const DataRef& range) const {
    if (!range.hasAddress()) return nullptr;
    // The first active region that contains the start address wins; the size of the range plays no
    // part.
    for (const Region& region : items<Region>())
        if (region.isActive() && region.containsAddress(range.address, range.extension)) return &region;
    return nullptr;
}

bool Qin::isVolatile(const DataRef& range) const {
    const Region* const region = regionFor(range);
    // Without a matching active region, or without an address, the range counts as volatile.
    return !region || region->isVolatile();
}

bool Qin::isAddressUnsecured(uint32_t address) const {
    return std::ranges::any_of(unsecurePages, [&](const DataRef& page) { return page.overlaps({address}); });
}

std::vector<const EcuObject*> Qin::objectsAt(const DataRef& range) const {
    if (!addressIndex) {
        auto index = std::make_unique<AddressIndex>();
        for (const QinItem* const item : objects())
            if (const auto* const object = item->as<EcuObject>()) index->add(*object);
        // Assigned only when it is complete, so an exception while filling leaves no partial index
        // behind.
        addressIndex = std::move(index);
    }
    // Must precede the query: the calibration may have changed since the last call, and with it
    // the number of bytes that some objects occupy.
    addressIndex->followSizes(cacheStamp(nullptr));
    std::vector<const EcuObject*> found;
    for (const uint64_t index : addressIndex->ranges.query(range))
        found.push_back(addressIndex->objects[index]);
    return found;
}

const Parameter* Qin::parameterWith(const DataRef& range) const {
    // `objectsAt` also returns objects that merely overlap the range, so the stored reference must
    // be equal as well.
    for (const EcuObject* const object : objectsAt(range))
        if (object->kind() == ItemKind::Parameter && object->storage().dataRef == range)
            return object->as<Parameter>();
    return nullptr;
}

void Qin::setCalibration(ICalibration* calibration) {
    // Must happen before the pointer changes. Otherwise the end of the old calibration would reset
    // `boundCalibration` although a new one is bound.
    if (boundCalibration) boundCalibration->destroyed.disconnect(this);
    boundCalibration = calibration;
    if (calibration) calibration->destroyed.connect(this, [this] { boundCalibration = nullptr; });
    for (Region& region : items<Region>()) region.updateLayout(calibration);
    for (QinItem* const item : objects()) item->updateLayout(calibration);
}

CacheStamp Qin::cacheStamp(const ICalibration* calibration) const {
    // Null stands for the bound calibration. If there is none either, the first two parts are 0
    // and just the generation tells stamps apart.
    if (!calibration) calibration = boundCalibration;
    if (!calibration) return {0, 0, cacheGeneration};
    return {calibration->number(), calibration->changeCounter(), cacheGeneration};
}

void Qin::markListDirty(ItemKind kind) {
    // Targets are found through their log maps, so a change to them marks the list of log maps.
    tables[size_t(kind == ItemKind::LogMapTarget ? ItemKind::LogMap : kind)].markDirty();
    // Axes and user scalars cache objects that they have found by name.
    advanceCacheGeneration();
}

void Qin::markAddressesDirty() {
    addressIndex.reset();
}

} // namespace quorcom
