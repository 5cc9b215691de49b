#pragma once

#include <map>
#include <memory>
#include <span>
#include <vector>

#include "ecu/model/item_kind.h"
#include "ecu/model/meta_object.h"
#include "framework/base/string_list.h"

namespace quorcom {

struct Description;
class QinArchive;

// A selection of profiles contains indexes of profiles, or these special values. They select the objects
// without a profile, all objects, and no objects.
constexpr int withoutProfile = -1;
constexpr int anyProfile = -2;
constexpr int skippedProfile = -3;

/// An object that has a name in a definition and a record in its file. Items refer to each other by their
/// indexes in the definition's lists. An index that is negative or too high stands for no item.
class QinItem : public MetaObject {
  public:
    using Attributes = std::map<String, String>;

    explicit QinItem(Qin* definition = nullptr, String name = {})
        : itemName(std::move(name)), owner(definition) {}

    std::vector<uint32_t> categories;
    String description;
    String identifier, longIdentifier, displayIdentifier;

    virtual ItemKind kind() const = 0;
    /// Returns what users call the class, such as "Channel".
    virtual String typeName() const;
    virtual void setDefinition(Qin* definition);
    void setIndex(int index) { listIndex = index; }
    const quor::StringList& oldNames() const { return formerNames; }
    void setOldNames(quor::StringList names);

    const Attributes& attributes() const { return attributeValues; }
    void setAttribute(const String& name, const String& value);
    void setAttributes(Attributes attributes);
    String valueAttribute() const { return attribute("_v"); }
    /// Sets a description that belongs to an extension. It is ignored after the extension has been destroyed.
    void setDescriptionSource(std::weak_ptr<const Description> source) {
        descriptionSource = std::move(source);
    }

    /// Returns the index of the option whose value is shown as the item's name.
    int dynamicNameOption() const { return nameOption; }
    void setDynamicNameOption(int index);

    /// True if the selection of profiles includes the item. An empty selection includes all items.
    virtual bool isInProfiles(std::span<const int> choice) const;

    /// Reads or writes the item's record in a definition file from V3.09 on. Only a new item can be loaded.
    /// The user scalars and enumerations to which it refers have to be loaded before.
    virtual void serializeQin(QinArchive& archive) { serializeName(archive); }
    /// Writes the item's record in the form of V3.06.
    virtual void writeFixedRecord(QinArchive&) {}
    /// Reads or writes the fields that the records of several classes have in common.
    void serializeItem(QinArchive& archive);

    void accept(quor::Visitor& visitor) override;
    String name() const override { return itemName; }
    void setName(const String& name) override;
    String displayName(const ICalibration*) const override;
    String text(TextKind, const ICalibration*) const override;
    String displayUnits(const ICalibration*) const override;
    uint32_t oldNameCount() const override { return uint32_t(formerNames.size()); }
    String oldName(uint32_t index) const override;
    bool hasAttribute(const String& name) const override { return attributeValues.contains(name); }
    String attribute(const String& name) const override;
    const Qin* definition() const final { return owner; }
    int index() const final { return listIndex; }
    uint32_t categoryCount() const override { return uint32_t(categories.size()); }
    const Category* category(uint32_t index) const override;
    bool isInCategory(const Category& category) const override;
    int dependencyCount(const ICalibration*) const override { return 1; }
    const MetaObject* getDependency(int index, const ICalibration*) const override;

    // By default, an item has no values.

    uint32_t dimensionCount(const ICalibration*) const override { return 0; }
    const MetaObject* dimension(uint32_t, const ICalibration*) const override { return nullptr; }
    uint32_t elementCount(const ICalibration*) const override { return 0; }
    bool isWritable(const ICalibration*) const override { return false; }
    Reading<TaggedNumber> readRaw(const Dimensions&, const ICalibration*) const override { return {}; }
    TaggedNumber readReferenceRaw(const Dimensions&, const ICalibration*) const override { return {}; }
    bool writeRaw(const TaggedNumber&, const Dimensions&, ByteState, ICalibration*) const override {
        return false;
    }
    TaggedNumber::Tag rawType(const ICalibration*) const override { return TaggedNumber::None; }
    TaggedNumber toPhysical(const TaggedNumber& raw, const Dimensions&, const ICalibration*) const override {
        return raw;
    }
    TaggedNumber toRaw(const TaggedNumber&, const Dimensions&, const ICalibration*) const override {
        return {};
    }
    TaggedNumber stepRaw(const TaggedNumber& raw, int steps, const Dimensions&,
                         const ICalibration*) const override {
        return raw.stepped(steps);
    }
    ValueRange rawRange(const Dimensions&, const ICalibration*) const override { return {}; }
    ValueRange range(const Dimensions&, bool, const ICalibration*) const override { return {}; }
    String rawToText(const TaggedNumber&, const Dimensions&, int, const ICalibration*) const override {
        return {};
    }
    std::optional<TaggedNumber> textToRaw(const String&, const Dimensions&,
                                          const ICalibration*) const override {
        return {};
    }

  protected:
    static constexpr size_t oldNameSize = 20;

    Qin* owningDefinition() const { return owner; }

    void serializeName(QinArchive& archive);
    /// Reads or writes the name. Before V3.23, its field has `oldSize` bytes.
    void serializeName(QinArchive& archive, size_t oldSize);

    virtual void attributesChanged() {}
    /// True if the class itself stores the attributes in files before V3.32.
    virtual bool storesOwnAttributes() const { return false; }

    /// Calls `resetCaches` if the calibration or the definition has changed since the last call. Call this
    /// before using cached results.
    void refreshCaches(const ICalibration* calibration) const;
    virtual void resetCaches() const {}
    /// Makes the cached results of all objects in the definition invalid. Call this after every change that
    /// affects conversions.
    void conversionChanged();

  private:
    void namesChanged();

    String itemName;
    Qin* owner;
    int listIndex = -1;
    int nameOption = -1;
    quor::StringList formerNames;
    Attributes attributeValues;
    std::weak_ptr<const Description> descriptionSource;
    mutable Uncopied<CacheStamp> cachesStamp;
};

} // namespace quorcom
