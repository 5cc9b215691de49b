#pragma once

#include <cstdint>
#include <memory>

#include "framework/base/rc_object.h"
#include "framework/base/string.h"

class Gauge;
class GaugeModel;
class SetupItem;

/// A type of gauge, or of another element on a page. Its name in files is `gaugeTypeName(code)`.
struct GaugeType {
    using Maker = std::shared_ptr<Gauge> (*)(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t code);

    uint16_t code;        ///< the value of VID_GAUGE in items
    const char* classId;  ///< the key of its help texts
    const char* iconName; ///< the name for FindThemedPng
    Maker make = nullptr;

    /// The texts for users.
    quor::String title() const;
    quor::String tip() const;
};

/// Returns false for items that are stored among a page's gauges, but aren't gauges: monitors, events and the
/// sensor supply.
bool isGaugeCode(uint16_t code);
