#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>

#include "framework/base/rc_object.h"
#include "framework/base/string.h"

class Gauge;
class GaugeModel;
class SetupItem;

/// One type of what can stand on a page. Its name in files is `gaugeTypeName(code)`.
struct GaugeType {
    using Maker = std::shared_ptr<Gauge> (*)(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t code);

    uint16_t code;        ///< as items hold it in VID_GAUGE
    const char* classId;  ///< the key of its help texts
    const char* iconName; ///< for FindThemedPng
    Maker make = nullptr;

    /// As users read them.
    quor::String title() const;
    quor::String tip() const;
};

std::span<const GaugeType> gaugeTypes();
/// For a code that the table lacks, the type of unknown gauges, which has no maker.
const GaugeType& gaugeType(uint16_t code);
/// False for the items that stand among a page's gauges without being any: monitors, events and the supply.
bool isGaugeCode(uint16_t code);
/// The code of a name in files, in any case of letters; 0 for what names no type.
uint16_t gaugeTypeFromName(std::string_view name);
