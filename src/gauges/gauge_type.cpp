/*
 * Fetches a type's texts from the help by `classId`, and tells the codes of gauges from those of
 * other items.
 */
#include "gauges/gauge_type.h"

#include "framework/base/translate.h"
#include "framework/services/help_ids.h"
#include "setup/store/ids.h"

quor::String GaugeType::title() const {
    const quor::String& text = quor::helpId(classId).title;
    // Only the title has a substitute for a missing text.
    return text.empty() ? quor::translate("Gauge") : text;
}

quor::String GaugeType::tip() const {
    return quor::helpId(classId).tip;
}

bool isGaugeCode(uint16_t code) {
    return code != GAUGE_HIDDEN && code != GAUGE_EVENT && code != GAUGE_SENSOR_SUPPLY;
}
