#pragma once

#include <cstdint>
#include <memory>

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

/// False for the items that stand among a page's gauges without being any: monitors, events and the supply.
bool isGaugeCode(uint16_t code);
