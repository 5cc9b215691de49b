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

// Beside the indexes of profiles, a choice of profiles may hold these.
constexpr int withoutProfile = -1;
constexpr int anyProfile = -2;
constexpr int skippedProfile = -3;

/// What has a name in a definition and a record in its file. Items refer to each other by their indexes in
/// the definition's lists; one that is negative or too high means none.
class QinItem : public MetaObject {
  public:
    using Attributes = std::map<String, String>;

    explicit QinItem(Qin* definition = nullptr, String name = {})
        : itemName(std::move(name)), owner(definition) {}

    std::vector<uint32_t> categories;
    String description;
    String identifier, longIdentifier, displayIdentifier;

    virtual ItemKind kind() const = 0;
    /// What users call its class.
    virtual String typeName() const;
    virtual void setDefinition(Qin* definition);
    void setIndex(int index) { listIndex = index; }
    const quor::StringList& oldNames() const { return formerNames; }
    void setOldNames(quor::StringList names);

    const Attributes& attributes() const { return attributeValues; }
    void setAttribute(const String& name, const String& value);
    void setAttributes(Attributes attributes);
    String valueAttribute() const { return attribute("_v"); }
    /// Counts for as long as somebody else keeps it.
    void setDescriptionSource(std::weak_ptr<const Description> source) {
        descriptionSource = std::move(source);
    }

    /// The option whose enumerated value is shown as the item's name, unless it is "-".
    int dynamicNameOption() const { return nameOption; }
    void setDynamicNameOption(int index);

    /// Whether a choice of profiles shows it. The empty choice shows all.
    virtual bool isInProfiles(std::span<const int> choice) const;

    /// Its record in a definition's file, from V3.09 on; here that is its name. Loading needs a new item, and
    /// the user scalars and enumerations that it refers to.
    virtual void serializeQin(QinArchive& archive) { serializeName(archive); }
    /// Its record in a file of V3.06, for the classes that these have.
    virtual void writeFixedRecord(QinArchive&) {}
    /// Moves what the records of most classes have in common.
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

    // An item as such has no values.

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

    /// To tell it of changes, and for what belongs to the item.
    Qin* owningDefinition() const { return owner; }

    void serializeName(QinArchive& archive);
    /// In a field of this size before V3.23.
    void serializeName(QinArchive& archive, size_t oldSize);

    virtual void attributesChanged() {}
    /// Whether its class keeps the attributes in files before V3.32, where `serializeItem` doesn't.
    virtual bool storesOwnAttributes() const { return false; }

    /// To be called before cached results are used. It calls `resetCaches` unless the calibration and the
    /// definition are what they were at the last call; always without a definition.
    void refreshCaches(const ICalibration* calibration) const;
    virtual void resetCaches() const {}
    /// To be called after every change that conversions depend on: others may have cached its results too.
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
