/*
 * Fills in what a loaded definition only implies: its unit system, identity, unsecure memory
 * ranges and some fields of options. All steps work on the same Qin and look things up in its
 * items and named lists, so these have to be loaded before finishLoad runs the steps in order.
 */
#include "ecu/qin/qin_completion.h"

#include <algorithm>
#include <ranges>

#include "ecu/model/map.h"
#include "ecu/model/option.h"
#include "ecu/model/qin.h"
#include "ecu/model/table.h"
#include "ecu/qin/built_in_targets.h"
#include "framework/base/numbers.h"
#include "framework/units/unit_system.h"
#include "framework/units/units_xml.h"

namespace quorcom {

namespace {

/// Creates a new unit system, as a copy of the definition may share the present system.
void buildUnitSystem(Qin& definition) {
    // The present system stays only if neither the definition nor that system has user units. If
    // just the system has some, a new one without user units replaces it.
    if (definition.userUnits.empty() && definition.unitSystem->user().rows().empty()) return;
    quor::units::UnitsModel own;
    if (!definition.userUnits.empty()) quor::units::readUnitsXml(own, definition.userUnits);
    auto system = std::make_shared<quor::units::UnitSystem>();
    system->setUserUnits(std::move(own));
    definition.unitSystem = std::move(system);
}

void collectUnsecurePages(Qin& definition) {
    constexpr uint32_t pageSize = 256;
    definition.unsecurePages.clear();
    const quor::StringList* const list = definition.findNamedList("UNSECURE_PAGES");
    if (!list) return;
    // Skips the first entry and takes the others as page numbers: "18" gives the address 18 * 256
    // = 4608 and the size 256. Entries that aren't numbers, or whose address would exceed 32 bits,
    // are left out.
    for (const String& value : *list | std::views::drop(1))
        if (const auto page = quor::stringToUInt(value, quor::detectedBase);
            page && *page <= UINT32_MAX / pageSize)
            definition.unsecurePages.push_back({*page * pageSize, pageSize});
}

void markOptions(Qin& definition) {
    for (const QinItem* const item : definition.objects())
        if (Option* const option = definition.at<Option>(item->dynamicNameOption()))
            option->usedAsEnabler = true;
    definition.logCodeFlag = std::ranges::any_of(definition.items<Option>(), [](const Option& option) {
        return option.name().view().starts_with(L"log code ");
    });
}

} // namespace

void finishLoad(Qin& definition) {
    completeBuiltInTarget(definition);
    buildUnitSystem(definition);
    definition.updateIdentity();
    collectUnsecurePages(definition);
    definition.advanceCacheGeneration();
    for (Table& table : definition.items<Table>()) table.resetConversionCache();
    for (Map& map : definition.items<Map>()) map.resetConversionCache();
    markOptions(definition);
    definition.setCalibration(definition.calibration());
}

} // namespace quorcom
