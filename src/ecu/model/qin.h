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

/// The data of a definition other than its items.
struct QinFacts {
    QinFacts();

    String name, version;
    /// Stored in one of the named lists, see `Qin::updateIdentity`.
    EcuIdentity identity;
    /// Whether the definition was made from an A2L file. The values of its enumerations are then raw numbers,
    /// and objects without data in the calibration have no value.
    bool fromA2l = false;
    /// The byte order of objects, unless the object or its region sets one. The default is big-endian. After
    /// a change, call `setCalibration`, which updates all objects.
    quor::ByteOrder byteOrder;
    bool dynamicNames = true; ///< whether options can set the names of items
    bool fuelMapFlag = false;
    bool logCodeFlag = false;
    uint64_t loggingSize = 0;
    std::array<uint64_t, 2> rangeValues{};
    String profileText, protocolText;
    ProtocolSettings protocol = ProtocolSettings::of(ProtocolType::Quor13bit);
    std::vector<Connection> connections;
    std::array<AccessControlList, 2> accessLists;
    /// The first text of each list is its name.
    std::vector<quor::StringList> namedLists;
    std::vector<DataRef> unsecurePages;
    /// Texts that each calibration reads into its extension.
    std::vector<std::shared_ptr<const ExtensionFileSource>> extensionSources;
    /// The definition's own units as XML; empty if there are none.
    String userUnits;
    /// The program's units and the definition's own ones. Copies of the definition share them.
    std::shared_ptr<quor::units::UnitSystem> unitSystem;
    /// The file from which the definition was read, and its format.
    String filePath;
    QinVersion formatVersion = QinVersion::Newest;
};

/// The definition of an ECU. It contains all items, in one list for each kind, and refers to the calibration
/// whose values they show. Functions that search return null if nothing is found. Use a definition only in
/// one thread.
class Qin : public quor::RefCountedGuardedObject, public QinFacts, public FixedObjects {
  public:
    Qin();
    /// The copy has its own items, and no calibration.
    Qin(const Qin& other);
    Qin& operator=(const Qin&) = delete;
    ~Qin() override;

    quor::Signal<Qin*> destroyed;

    /// Cuts or fills the name to 8 characters and the version to 5, as in files. Does nothing if the
    /// definition is `fromA2l`.
    void padNameAndVersion();

    // Named lists, and the data that they contain.

    const quor::StringList* findNamedList(const String& name) const;
    /// Returns the first value of a list, or an empty text if there is none.
    String namedValue(const String& name) const;
    /// Replaces all values of the list by this one.
    void setNamedValue(const String& name, const String& value);
    /// Returns the values of the system constants by their names.
    std::map<String, String> systemConstantPairs() const;
    bool isCustomerQin() const;
    /// Reads the identity from its named list, adds the name, the version and the type of the definition, and
    /// writes it back.
    void updateIdentity();
    /// Sets the identity, and writes it into its named list.
    void setIdentity(EcuIdentity other);
    /// Returns the identity's version text with a "." before it, or an empty text if there is no version.
    std::string versionExtension() const;
    /// Returns the text that extensions and formulas call "version", "version_raw", "version_extension" or
    /// "epk".
    std::string versionCalled(std::string_view word) const;

    DataStream* dataStream() { return stream.get(); }
    const DataStream* dataStream() const { return stream.get(); }
    /// Adds a new data stream. It replaces an existing one.
    DataStream& addDataStream();

    // The lists of items. `Item` is a class with an `itemKind`.

    /// Adds a new item at the end of its list. The arguments are those that its constructor takes after the
    /// definition.
    template <class Item, class... Arguments>
    Item& add(Arguments&&... arguments) {
        return append(std::make_unique<Item>(this, std::forward<Arguments>(arguments)...));
    }
    template <class Item>
    Item& append(std::unique_ptr<Item> item) {
        return static_cast<Item&>(appendItem(Item::itemKind, std::move(item)));
    }
    void deleteItems(ItemKind kind);
    /// Reads or writes the number of items, and then their records. Loading replaces the items.
    template <class Item>
    void serializeItems(QinArchive& archive) {
        serializeTable(archive, Item::itemKind,
                       [](Qin& definition) -> QinItem& { return definition.add<Item>(); });
    }
    /// Returns the list of a kind. It is empty if the kind has no list. `ItemKind::Other` gives the regions.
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
    /// For the target of a log map, `objectAt` and `find` take the index or the name of the log map.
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
    /// Returns the name of the parameter for an analogue input, such as "Analog 07".
    static String analogInputName(int number);
    Parameter* analogInput(int number);
    const Parameter* analogInput(int number) const;
    /// Returns all objects except the regions.
    ObjectIterator<Qin> objects() { return ObjectIterator<Qin>(*this); }
    ObjectIterator<const Qin> objects() const { return ObjectIterator<const Qin>(*this); }
    /// True if the values of the table are the breakpoints of an axis.
    bool isAxisTable(const Table& table) const;
    /// Returns all parameters, options, tables and maps.
    std::vector<EcuObject*> dataObjectList();

    // Addresses.

    /// Returns the first active region in which the range begins.
    const Region* regionFor(const DataRef& range) const;
    /// True if the range begins in no region, or in a region whose data the ECU keeps only while it runs.
    bool isVolatile(const DataRef& range) const;
    bool isAddressUnsecured(uint32_t address) const;
    /// Returns the objects that overlap the range, in the order of `objects`.
    std::vector<const EcuObject*> objectsAt(const DataRef& range) const;
    /// Returns the first parameter that has exactly these bytes.
    const Parameter* parameterWith(const DataRef& range) const;

    /// Returns the current calibration. It is null if none has been set, or if it has been destroyed.
    ICalibration* calibration() const { return boundCalibration; }
    /// Sets the current calibration, and updates the layouts of all items.
    void setCalibration(ICalibration* calibration);

    // The items use these functions for their caches. Cached results are valid as long as `cacheStamp`
    // returns the same. After changes, the items have to call the functions below `cacheStamp`.

    CacheStamp cacheStamp(const ICalibration* calibration) const;
    void advanceCacheGeneration() { ++cacheGeneration; }
    void markListDirty(ItemKind kind);
    void markAddressesDirty();

  private:
    struct AddressIndex;

    static const QinItem* targetOf(const QinItem* logMap);
    /// Returns an item of this definition without its const.
    QinItem* own(const QinItem* item) { return const_cast<QinItem*>(item); }
    void adoptFixedObjects();
    void serializeTable(QinArchive& archive, ItemKind kind, QinItem& (*addItem)(Qin&));
    QinItem& appendItem(ItemKind kind, std::unique_ptr<QinItem> item);

    ICalibration* boundCalibration = nullptr;
    uint64_t cacheGeneration = 1;
    mutable std::unique_ptr<AddressIndex> addressIndex;
    mutable std::vector<bool> axisTables; ///< whether the table with this index is used by an axis
    mutable uint64_t axisTablesGeneration = 0;
    std::unique_ptr<DataStream> stream;
    std::array<ItemTable, size_t(ItemKind::Other) + 1> tables;
};

/// Returns the number of an analogue input as text, with at least two digits.
String analogInputDigits(int number);

/// Returns the item with an index, or null. The definition may be null.
template <class Item>
const Item* itemAt(const Qin* definition, int index) {
    return definition ? definition->at<Item>(index) : nullptr;
}

} // namespace quorcom
