/*
 * Pairs beginInsert and endInsert of a setup by means of a C++ scope, and joins this to an
 * optional undo step.
 */
#include "gauges/gauge_change_scope.h"

#include "framework/base/log.h"
#include "framework/base/translate.h"
#include "gauges/gauge.h"
#include "setup/model/setup.h"

GaugeUpdateScope::GaugeUpdateScope(Setup& setup) : setup(setup) {
    setup.beginInsert();
}

GaugeUpdateScope::~GaugeUpdateScope() {
    try {
        setup.endInsert();
    } catch (const std::exception& failure) {
        quor::logging::Log::writeError("GaugeUpdateScope: ", failure.what());
    }
}

GaugeChangeScope::GaugeChangeScope(Gauge& gauge) {
    if (gauge.mayWrite()) step.emplace(gauge.getSetup(), quor::translate("Gauge Property Change"));
    // Destroyed before the step, so the held events go out while the undo step is still open.
    update.emplace(gauge.getSetup());
    gauge.invalidate();
}
