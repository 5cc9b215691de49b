#pragma once

#include <string>

#include "gauges/gauge_group.h"
#include "gauges/gauge_model.h"
#include "gauges/gauge_page.h"
#include "gauges/types/gauge_types.h"
#include "setup/model/setup_pages.h"
#include "support/new_setup.h"
#include "widgets/properties/properties.h"

/// A page that has nothing but its gauges.
struct BarePage : GaugePage {
    BarePage(Setup& setup, uint16_t number) : setup(setup), page(getPageItem(setup, number)), id(number) {
        look.font = GaugeFont("Arial", 14);
    }

    Setup& getSetup() const override { return setup; }
    const quor::RCPtr<SetupItem>& item() const override { return page; }
    uint16_t number() const override { return id; }
    quor::String displayName() const override { return pageDisplayName(*page); }
    const GaugeDefaults& defaults() const override { return look; }
    const GaugeType& gaugeType(uint16_t code) const override { return ::gaugeType(code); }
    void onGaugeChanged(Gauge&) override { ++redraws; }

    Setup& setup;
    const quor::RCPtr<SetupItem> page;
    const uint16_t id;
    GaugeDefaults look;
    int redraws = 0;
};

/// Returns the property of a gauge with this key; null if there is none.
inline quor::Property* findProperty(Gauge& gauge, const char* key) {
    for (const FlatProperty& row : gauge.properties().list().rows())
        if (row.property->getName() == quor::String(key)) return row.property.get();
    return nullptr;
}

/// Returns the keys of all properties of the gauge in their order, without "gauge/" and with blanks between
/// them.
inline std::string propertyKeys(Gauge& gauge) {
    std::string keys;
    for (const FlatProperty& row : gauge.properties().list().rows())
        keys += (keys.empty() ? "" : " ") + row.property->getName().toUtf8().substr(6);
    return keys;
}

/// A new setup whose first screen has no gauges yet, with the model of that screen.
template <class Model>
struct BasicGaugeSetup : NewSetup {
    explicit BasicGaugeSetup(uint16_t displayType = DISPLAY_JW24, PlugIns plugIns = {})
        : NewSetup(displayType, plugIns) {
        const NoUndoScope unnoticed(*setup);
        page.page->deleteItems(TID_GAUGE);
        model.reload();
    }

    template <class Type = Gauge>
    std::shared_ptr<Type> addGauge(uint16_t code, const wxRect& rect = {10, 20, 30, 40}) {
        return std::dynamic_pointer_cast<Type>(model.createGauge(code, rect));
    }

    BarePage page{*setup, 1};
    Model model{page};
};

using GaugeSetup = BasicGaugeSetup<GaugeModel>;
