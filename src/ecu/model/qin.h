#pragma once

#include <array>
#include <map>
#include <memory>
#include <vector>

#include "ecu/archive/qin_version.h"
#include "ecu/model/access_control_list.h"
#include "ecu/model/ecu_identity.h"
#include "ecu/model/fixed_objects.h"
#include "ecu/model/item_table.h"
#include "ecu/model/object_iterator.h"
#include "ecu/protocol/connection.h"
#include "framework/base/signal.h"

namespace quor::units {
class UnitSystem;
}

namespace quorcom {

class DataStream;
struct ExtensionFileSource;
class Parameter;
class Region;
class Table;

/// What a definition tells beside its items. A copy of the definition has the same.
struct QinFacts {
    QinFacts();

    String name, version;
    /// Files keep it among the named lists: see `Qin::updateIdentity`.
    EcuIdentity identity;
    /// Made from an A2L file. Its enumerations hold raw numbers, and where a calibration has no data, its
    /// objects have no value.
    bool fromA2l = false;
    /// Of objects that have none of their own or of their region; big-endian at first. After a change they
    /// need `updateLayout`, which `setCalibration` calls.
    quor::ByteOrder byteOrder;
    bool dynamicNames = true; ///< whether items are called as their options say
    bool fuelMapFlag = false;
    bool logCodeFlag = false;
    uint64_t loggingSize = 0;
    std::array<uint64_t, 2> rangeValues{};
    String profileText, protocolText;
    ProtocolSettings protocol = ProtocolSettings::of(ProtocolType::Quor13bit);
    std::vector<Connection> connections;
    std::array<AccessControlList, 2> accessLists;
    /// Each begins with its name.
    std::vector<quor::StringList> namedLists;
    /// Those with an address extension don't count.
    std::vector<DataRef> unsecurePages;
    /// Each calibration reads these texts into its extension.
    std::vector<std::shared_ptr<const ExtensionFileSource>> extensionSources;
    /// Its own units as XML, as files have them; empty without any.
    String userUnits;
    /// The program's units and the definition's own. Copies share them.
    std::shared_ptr<quor::units::UnitSystem> unitSystem;
    /// What it was read from.
    String filePath;
    QinVersion formatVersion = QinVersion::Newest;
};

/// The definition of an ECU: all its items, in a list for each kind, and the calibration whose values they
/// show. What isn't found is null. It belongs to one thread.
class Qin : public quor::RefCountedGuardedObject, public QinFacts, public FixedObjects {
  public:
    Qin();
    /// The copy has items of its own, and no calibration.
    Qin(const Qin& other);
    Qin& operator=(const Qin&) = delete;
    ~Qin() override;

    quor::Signal<Qin*> destroyed;

    /// Gives the name 8 characters and the version 5, as files have them, unless it is `fromA2l`.
    void padNameAndVersion();

    // Its named lists, and what stands in them.

    const quor::StringList* findNamedList(const String& name) const;
    /// The first value of a list; empty without one.
    String namedValue(const String& name) const;
    /// Makes it the list's only value.
    void setNamedValue(const String& name, const String& value);
    /// Of two with one name the later counts.
    std::map<String, String> systemConstantPairs() const;
    bool isCustomerQin() const;
    /// Reads the identity from its list, adds what the definition itself tells, and writes it back.
    void updateIdentity();
    /// Also writes it into its list.
    void setIdentity(EcuIdentity other);
    /// A point and the identity's version text; empty without that.
    std::string versionExtension() const;
    /// What extensions and formulas call "version", "version_raw", "version_extension" and "epk".
    std::string versionCalled(std::string_view word) const;

    DataStream* dataStream() { return stream.get(); }
    const DataStream* dataStream() const { return stream.get(); }
    /// Gives it a new one, in place of any other.
    DataStream& addDataStream();

    // The lists. `Item` is a class with an `itemKind`. Only a definition that isn't const lets its items be
    // changed.

    /// Makes a new last item, of what its constructor takes behind the definition.
    template <class Item, class... Arguments>
    Item& add(Arguments&&... arguments) {
        return append(std::make_unique<Item>(this, std::forward<Arguments>(arguments)...));
    }
    template <class Item>
    Item& append(std::unique_ptr<Item> item) {
        return static_cast<Item&>(appendItem(Item::itemKind, std::move(item)));
    }
    void deleteItems(ItemKind kind);
    /// A count of 32 bits and the records, as profiles and categories are kept. Loading replaces the items.
    template <class Item>
    void serializeItems(QinArchive& archive) {
        serializeTable(archive, Item::itemKind,
                       [](Qin& definition) -> QinItem& { return definition.add<Item>(); });
    }
    /// Empty for a kind without a list. That of `ItemKind::Other` has the regions.
    const ItemTable& table(ItemKind kind) const { return tables[size_t(kind)]; }
    template <class Item>
    auto items() {
        return tables[size_t(Item::itemKind)].template all<Item>();
    }
    template <class Item>
    auto items() const {
        return table(Item::itemKind).template all<Item>();
    }
    template <class Item>
    Item* at(int index) {
        return static_cast<Item*>(objectAt(Item::itemKind, index));
    }
    template <class Item>
    const Item* at(int index) const {
        return static_cast<const Item*>(objectAt(Item::itemKind, index));
    }
    /// Targets have no list, but are found here and by `find` as their log maps are.
    QinItem* objectAt(ItemKind kind, int index) { return own(std::as_const(*this).objectAt(kind, index)); }
    const QinItem* objectAt(ItemKind kind, int index) const {
        return kind == ItemKind::LogMapTarget ? targetOf(table(ItemKind::LogMap).at(index))
                                              : table(kind).at(index);
    }
    template <class Item>
    Item* find(const String& name, NameSearch search = {}) {
        return static_cast<Item*>(findObject(Item::itemKind, name, search));
    }
    template <class Item>
    const Item* find(const String& name, NameSearch search = {}) const {
        return static_cast<const Item*>(findObject(Item::itemKind, name, search));
    }
    QinItem* findObject(ItemKind kind, const String& name, NameSearch search = {}) {
        return own(std::as_const(*this).findObject(kind, name, search));
    }
    const QinItem* findObject(ItemKind kind, const String& name, NameSearch search = {}) const;
    /// The parameter of an analogue input, such as "Analog 07".
    static String analogInputName(int number);
    Parameter* analogInput(int number);
    const Parameter* analogInput(int number) const;
    /// All but the regions.
    ObjectIterator<Qin> objects() { return ObjectIterator<Qin>(*this); }
    ObjectIterator<const Qin> objects() const { return ObjectIterator<const Qin>(*this); }
    /// Whether an axis has its breakpoints from the table. All tables are answered by one search.
    bool isAxisTable(const Table& table) const;
    /// The parameters, options, tables and maps.
    std::vector<EcuObject*> dataObjectList();

    // Addresses.

    /// The first active region in which the range begins.
    const Region* regionFor(const DataRef& range) const;
    /// Whether the range begins in no region, or in one for what the ECU keeps only while it runs.
    bool isVolatile(const DataRef& range) const;
    bool isAddressUnsecured(uint32_t address) const;
    /// Those that share a byte with the range, in the order of `objects`.
    std::vector<const EcuObject*> objectsAt(const DataRef& range) const;
    /// The first that has exactly these bytes.
    const Parameter* parameterWith(const DataRef& range) const;

    /// Null until one is set, and again when that is destroyed.
    ICalibration* calibration() const { return boundCalibration; }
    /// Also makes all items update their layouts, even for the same calibration.
    void setCalibration(ICalibration* calibration);

    // For its items: what they cache holds while the stamp is the same, and they tell what they change.

    CacheStamp cacheStamp(const ICalibration* calibration) const;
    void advanceCacheGeneration() { ++cacheGeneration; }
    void markListDirty(ItemKind kind);
    void markAddressesDirty();

  private:
    struct AddressIndex;

    static const QinItem* targetOf(const QinItem* logMap);
    /// An item that it has found in itself.
    QinItem* own(const QinItem* item) { return const_cast<QinItem*>(item); }
    void adoptFixedObjects();
    void serializeTable(QinArchive& archive, ItemKind kind, QinItem& (*addItem)(Qin&));
    QinItem& appendItem(ItemKind kind, std::unique_ptr<QinItem> item);

    ICalibration* boundCalibration = nullptr;
    uint64_t cacheGeneration = 1;
    mutable std::unique_ptr<AddressIndex> addressIndex;
    mutable std::vector<bool> axisTables; ///< by their indexes
    mutable uint64_t axisTablesGeneration = 0;
    std::unique_ptr<DataStream> stream;
    std::array<ItemTable, size_t(ItemKind::Other) + 1> tables;
};

/// The number of an analogue input as names have it, with two digits at least.
String analogInputDigits(int number);

/// The item at an index of a definition that may be null.
template <class Item>
const Item* itemAt(const Qin* definition, int index) {
    return definition ? definition->at<Item>(index) : nullptr;
}

} // namespace quorcom
