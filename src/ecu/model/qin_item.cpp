#include "ecu/model/qin_item.h"

#include <algorithm>

#include <boost/core/demangle.hpp>

#include "ecu/archive/qin_archive.h"
#include "ecu/model/category.h"
#include "ecu/model/description.h"
#include "ecu/model/enumeration.h"
#include "ecu/model/option.h"
#include "ecu/model/qin.h"
#include "framework/base/translate.h"
#include "framework/units/unit_system.h"

namespace quorcom {

namespace {

constexpr std::pair<ItemKind, const char*> itemTypeNames[] = {
    {ItemKind::Register, "ECU Register"},
    {ItemKind::LogBuffer, "Log Buffer"},
    {ItemKind::Option, "Option"},
    {ItemKind::Parameter, "Channel"},
    {ItemKind::Table, "Table"},
    {ItemKind::Map, "Map"},
    {ItemKind::String, "String"},
    {ItemKind::UserScalar, "User Scalar"},
    {ItemKind::Enumeration, "Enumeration"},
    {ItemKind::ParameterTable, "Channel Table"},
    {ItemKind::Profile, "Profile"},
    {ItemKind::LogMap, "Log Map"},
    {ItemKind::Category, "Category"},
    {ItemKind::LogMapTarget, "Log Map Target"},
};

} // namespace

void QinItem::accept(quor::Visitor& visitor) {
    if (!quor::tryVisit(visitor, *this)) MetaObject::accept(visitor);
}

String QinItem::typeName() const {
    for (const auto& [named, name] : itemTypeNames)
        if (named == kind()) return quor::translate(name);
    return "class " + boost::core::demangle(typeid(*this).name());
}

void QinItem::setDefinition(Qin* definition) {
    owner = definition;
    cachesStamp.value = {};
    conversionChanged();
}

void QinItem::setName(const String& name) {
    itemName = name;
    namesChanged();
}

void QinItem::setOldNames(quor::StringList names) {
    formerNames = std::move(names);
    namesChanged();
}

void QinItem::setDynamicNameOption(int index) {
    if (std::exchange(nameOption, index) != index) namesChanged();
}

void QinItem::namesChanged() {
    if (owner) owner->markListDirty(kind());
}

String QinItem::oldName(uint32_t index) const {
    return index < formerNames.size() ? formerNames[index] : String();
}

String QinItem::displayName(const ICalibration* calibration) const {
    const Option* const option = itemAt<Option>(owner, nameOption);
    if (!option || !owner->dynamicNames || !calibrationOr(calibration)) return itemName;
    const Enumeration* const names = option->getEnumeration(calibration);
    if (!names) return itemName;
    const String shown = names->textAt(names->indexOf(option->readRaw(defaultPosition, calibration).value));
    return shown.empty() || shown == "-" ? itemName : shown;
}

String QinItem::text(TextKind kind, const ICalibration* calibration) const {
    switch (kind) {
        case TextKind::DisplayName:
            return displayName(calibration);
        case TextKind::Description: {
            const auto shared = descriptionSource.lock();
            return shared ? shared->appliedTo(description) : description;
        }
        case TextKind::TypeName:
            return typeName();
        case TextKind::Name:
            return name();
        case TextKind::ValueAttribute:
            return valueAttribute();
        default:
            return {};
    }
}

String QinItem::displayUnits(const ICalibration* calibration) const {
    const quor::units::UnitID id = unitsFor(calibration);
    const quor::units::Unit* const unit = owner && !id.isEmpty() ? owner->unitSystem->findUnit(id) : nullptr;
    return unit ? unit->abbreviation : id.unit;
}

String QinItem::attribute(const String& name) const {
    const auto found = attributeValues.find(name);
    return found == attributeValues.end() ? String() : found->second;
}

void QinItem::setAttribute(const String& name, const String& value) {
    attributeValues[name] = value;
    attributesChanged();
}

void QinItem::setAttributes(Attributes attributes) {
    attributeValues = std::move(attributes);
    attributesChanged();
}

const Category* QinItem::category(uint32_t index) const {
    return index < categories.size() ? itemAt<Category>(owner, int(categories[index])) : nullptr;
}

bool QinItem::isInCategory(const Category& category) const {
    return category.index() >= 0 && std::ranges::count(categories, uint32_t(category.index())) != 0;
}

const MetaObject* QinItem::getDependency(int index, const ICalibration*) const {
    return index == 0 ? itemAt<Option>(owner, nameOption) : nullptr;
}

bool QinItem::isInProfiles(std::span<const int> choice) const {
    return choice.empty() || std::ranges::any_of(choice, [](int profile) {
               return profile == withoutProfile || profile == anyProfile;
           });
}

void QinItem::refreshCaches(const ICalibration* calibration) const {
    if (!owner) return resetCaches();
    const CacheStamp stamp = owner->cacheStamp(calibration);
    if (std::exchange(cachesStamp.value, stamp) != stamp) resetCaches();
}

void QinItem::conversionChanged() {
    if (owner) owner->advanceCacheGeneration();
}

void QinItem::serializeName(QinArchive& archive) {
    archive.serialize(itemName);
    if (archive.isLoading()) namesChanged();
}

void QinItem::serializeName(QinArchive& archive, size_t oldSize) {
    archive.serializeLegacyText(itemName, oldSize);
    if (archive.isLoading()) namesChanged();
}

void QinItem::serializeItem(QinArchive& archive) {
    if (archive.isFrom(QinVersion::V3_22)) archive.serialize(categories);
    if (archive.isFrom(QinVersion::V3_23)) archive.serialize(description);
    if (archive.isFrom(QinVersion::V3_28)) archive.serialize(nameOption);
    if (archive.isLoading()) namesChanged();
    if (archive.isFrom(QinVersion::V3_32)) {
        archive.serialize(identifier, longIdentifier, displayIdentifier, attributeValues);
        if (archive.isLoading()) attributesChanged();
        return;
    }
    if (!identifier.empty()) archive.warn("'Identifier' field not supported in QIN versions prior to 3.32");
    if (!longIdentifier.empty())
        archive.warn("'LongIdentifier' field not supported in QIN versions prior to 3.32");
    if (!displayIdentifier.empty())
        archive.warn("'DisplayIdentifier' field not supported in QIN versions prior to 3.32");
    if (!attributeValues.empty() && !storesOwnAttributes())
        archive.warn("Attributes not supported for objects of type '%0' in QIN versions prior to 3.32",
                     typeName());
}

} // namespace quorcom
